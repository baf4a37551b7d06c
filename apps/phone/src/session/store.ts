/** What a session keeps on the device. No value of this file may be logged. */
import AsyncStorage from "@react-native-async-storage/async-storage";
import { CryptoDigestAlgorithm, digestStringAsync, randomUUID } from "expo-crypto";
import { secrets } from "../device/secrets";

const SIGNED_IN_KEY = "qv.signedIn";
const BIOMETRIC_KEY = "qv.biometric";

function secret(key: string) {
  return {
    /** Rejects if the store can't be read, so null means that the item is absent. */
    read: () => secrets.read(key),
    /** Null also if the store can't be read. */
    get: () => secrets.read(key).catch(() => null),
    set: (value: string) => secrets.write(key, value),
    clear: () => secrets.remove(key).catch(() => {}),
  };
}

export interface Renewal {
  refreshToken: string;
  renewalId: string;
}

const tokenItem = secret("qv.refreshToken");
let lastTokenChange: Promise<unknown> = Promise.resolve();

/** One change at a time, so that a renewal can't write its token over that of a new sign-in. */
function changeToken<Result>(change: () => Promise<Result>): Promise<Result> {
  const changed = lastTokenChange.then(change);
  lastTokenChange = changed.catch(() => {});
  return changed;
}

/** Neither part of the item has a dot. */
const itemOf = ({ refreshToken: token, renewalId }: Renewal): string => `${token}.${renewalId}`;

/** The item is the token, and while a renewal has no answer also the renewal's id. */
export const refreshToken = {
  get: tokenItem.get,
  set: (token: string) => changeToken(() => tokenItem.set(token)),
  clear: () => changeToken(tokenItem.clear),
  /**
   * The renewal to ask for; null without a token. A renewal whose answer was lost keeps its id, because the server
   * takes the old token again only with that id. Rejects if the id can't be stored.
   */
  beginRenewal: (): Promise<Renewal | null> =>
    changeToken(async () => {
      const [token, renewalId] = (await tokenItem.read())?.split(".") ?? [];
      if (!token) return null;
      if (renewalId) return { refreshToken: token, renewalId };
      const renewal = { refreshToken: token, renewalId: randomUUID() };
      await tokenItem.set(itemOf(renewal));
      return renewal;
    }),
  /** False if the item has changed since the renewal began. */
  endRenewal: (renewal: Renewal, newToken: string): Promise<boolean> =>
    changeToken(async () => {
      const item = await tokenItem.get();
      if (item !== null && item !== itemOf(renewal)) return false;
      // If this fails, the same renewal gets the same token again.
      await tokenItem.set(newToken).catch(() => {});
      return true;
    }),
};
const installId = secret("qv.installId");
const pinDigest = secret("qv.pinHash");

const digestOf = (pin: string) => digestStringAsync(CryptoDigestAlgorithm.SHA256, pin);

export const pinHash = {
  ...pinDigest,
  set: async (pin: string) => pinDigest.set(await digestOf(pin)),
  /** Rejects if the store can't be read: that is not a wrong PIN. */
  async verify(pin: string): Promise<boolean> {
    const stored = await pinDigest.read();
    return stored !== null && stored === (await digestOf(pin));
  },
};

/** A store that can't be read counts as having a PIN. Otherwise whoever holds the phone could set a new one. */
export const hasPin = (): Promise<boolean> =>
  pinDigest.read().then(
    (digest) => digest !== null,
    () => true,
  );

async function loadInstallId(): Promise<string> {
  // A failed read rejects: a new id would no longer match the stored refresh token.
  const stored = await installId.read();
  if (stored) return stored;
  const id = randomUUID();
  await installId.set(id);
  return id;
}

let loadedInstallId: Promise<string> | null = null;

/** Made on first use, once even if several requests ask together. It survives a sign-out. */
export function getInstallId(): Promise<string> {
  loadedInstallId ??= loadInstallId().catch((error: unknown) => {
    loadedInstallId = null;
    throw error;
  });
  return loadedInstallId;
}

const readPlain = (key: string) => AsyncStorage.getItem(key).catch(() => null);
const writePlain = (key: string, value: string) => AsyncStorage.setItem(key, value).catch(() => {});

export const markSignedIn = () => writePlain(SIGNED_IN_KEY, "1");
export const isMarkedSignedIn = async () => (await readPlain(SIGNED_IN_KEY)) === "1";

/** The marker comes first, because the secure store can fail right after a cold start. */
export async function hasLocalSession(): Promise<boolean> {
  return (await isMarkedSignedIn()) || (await refreshToken.get()) !== null;
}

export async function clearSession(): Promise<void> {
  await Promise.allSettled([
    refreshToken.clear(),
    pinDigest.clear(),
    AsyncStorage.removeItem(SIGNED_IN_KEY),
  ]);
}

/** Whether the lock offers Face ID or the fingerprint. On unless it was switched off. */
export const biometricUnlock = {
  get: async () => (await readPlain(BIOMETRIC_KEY)) !== "0",
  set: (isOn: boolean) => writePlain(BIOMETRIC_KEY, isOn ? "1" : "0"),
};
