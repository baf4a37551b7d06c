/** Sign-in, passwords, the authenticator and step-up. The calls whose response has tokens store them. */
import {
  type AccessToken,
  mobileAuthApi as api,
  mobileMetaApi,
  type SignInStep,
  type StepUpAction,
} from "@quorvex/contracts/api/mobile/auth";
import type { BodyOf } from "@quorvex/contracts/api/route";
import { deviceInfo } from "../device/deviceInfo";
import { endSession } from "../session/endSession";
import { isAccessExpired, setAccessToken } from "../session/session";
import { markSignedIn, refreshToken } from "../session/store";
import { call, confirmed } from "./client";
import { getMe } from "./me";
import { refreshAccessToken } from "./refresh";

/** How long a sign-out waits for each of its two requests. */
const LOGOUT_STEP_TIMEOUT_MS = 5_000;

interface TokenCarrier {
  tokens?: (AccessToken & { refreshToken?: string }) | null;
}

async function storeTokens<Data extends TokenCarrier>(data: Data): Promise<Data> {
  const { tokens } = data;
  if (!tokens) return data;
  setAccessToken(tokens);
  if (tokens.refreshToken) await refreshToken.set(tokens.refreshToken);
  await markSignedIn();
  return data;
}

const storeIfDone = async (step: SignInStep): Promise<SignInStep> =>
  step.step === "done" ? storeTokens(step) : step;

/** Resolves when the work has ended, in whatever way, or has taken too long. */
function bestEffort(work: Promise<unknown>): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, LOGOUT_STEP_TIMEOUT_MS);
    void Promise.allSettled([work]).finally(() => {
      clearTimeout(timer);
      resolve();
    });
  });
}

export const meta = () => call(mobileMetaApi.meta, {});

export async function login(email: string, password: string): Promise<SignInStep> {
  const body = { email, password, device: await deviceInfo() };
  return storeIfDone(await call(api.login, { body, isPublic: true, ifLost: "leftToScreen" }));
}

export const verifyDeviceCode = (challengeId: string, code: string) =>
  call(api.verifyDeviceCode, { body: { challengeId, code }, ifLost: "leftToScreen" }).then(
    storeIfDone,
  );

/** Without a `challengeId` it opens the employer area for a device that is signed in. */
export const verifyTotp = (body: BodyOf<typeof api.verifyTotp>) =>
  call(api.verifyTotp, { body, ifLost: "leftToScreen" }).then(storeTokens);

export async function forgotPassword(email: string): Promise<void> {
  await call(api.forgotPassword, { body: { email }, ifLost: "sendAgain" });
}

export async function resetPassword(token: string, newPassword: string): Promise<void> {
  await call(api.resetPassword, {
    body: { token, newPassword },
    isPublic: true,
    ifLost: { advice: "auth.resetMaybeDone" },
  });
}

/** Never rejects and emits no event: the caller routes. The server forgets the device only for a live token. */
export async function logout(): Promise<void> {
  if (isAccessExpired()) await bestEffort(refreshAccessToken());
  await bestEffort(call(api.logout, { isPublic: true, ifLost: "changesNothing" }));
  await endSession();
}

export const changePassword = (currentPassword: string, newPassword: string) =>
  call(api.changePassword, {
    body: { currentPassword, newPassword },
    storeTokens,
    ifLost: { signsOut: "password" },
  });

const isAuthenticatorOn = async (): Promise<boolean> => (await getMe()).account.mfaEnabled;

/** Another key replaces this one until the authenticator is on. */
export const totpSetup = () => call(api.totpSetup, { ifLost: "changesNothing" });

/** Without backup codes if they got lost with the answer. */
export const totpEnable = (code: string) =>
  call(api.totpEnable, {
    body: { code },
    storeTokens,
    ifLost: {
      ask: async () => ((await isAuthenticatorOn()) ? { backupCodes: [], tokens: null } : null),
    },
  });

export const totpDisable = () =>
  confirmed("totp_disable", api.totpDisable, {
    ifLost: { ask: async () => ((await isAuthenticatorOn()) ? null : {}) },
  });
export const regenerateBackupCodes = () =>
  confirmed("backup_codes", api.regenerateBackupCodes, {
    ifLost: { advice: "auth.codesMaybeReplaced" },
  });
export const stepUpStart = (action: StepUpAction) =>
  call(api.stepUpStart, { body: { action }, ifLost: "changesNothing" });
export const stepUpVerify = (body: BodyOf<typeof api.stepUpVerify>) =>
  call(api.stepUpVerify, { body, ifLost: "changesNothing" });
