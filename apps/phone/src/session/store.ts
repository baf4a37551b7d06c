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

export const refreshToken = secret("qv.refreshToken");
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
