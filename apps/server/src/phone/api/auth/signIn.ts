/**
 * Signing in takes up to three requests: the password, a mailed code on a device that isn't trusted yet, and an
 * authenticator code if the account has one. No response tells whether an address has an account.
 */
import type {
  AccessToken,
  SignedIn,
  SignInStep,
  TokenTriple,
} from "@quorvex/contracts/api/mobile/auth";
import * as loginGuard from "../../../accounts/signIn/loginGuard.ts";
import { notifyMobile } from "../../../core/notifications/notifyMobile.ts";
import { logFor } from "../../../platform/log.ts";
import type { MobileDevice } from "../../../records/phone/mobileDevices.ts";
import { resolve } from "../access/mobileAuth.ts";
import { signChallenge, verifyChallenge } from "../access/tokens.ts";
import {
  type Account,
  findActiveByEmail,
  findById,
  hasAuthenticator,
  markEmailVerified,
  publicAccount,
  touchLastLogin,
  verifyPassword,
} from "../accounts/accounts.ts";
import {
  deviceInput,
  findDevice,
  getOrCreateDevice,
  isTrusted,
  refreshMfa,
  rotateRefresh,
  startSession,
} from "../accounts/devices.ts";
import { CODE_TTL_MIN, consume, issueCode, verifyCode } from "../accounts/otp.ts";
import { AUDIT, audit, sendMail } from "../accounts/sideEffects.ts";
import * as totp from "../accounts/totp.ts";
import { addressIn } from "../frame/input.ts";
import { refusal } from "../frame/refusals.ts";
import { textIn } from "../../../platform/requests/texts.ts";

/**
 * Used for passwords and authenticator codes alike, as both draw on the same count.
 */
const locked = () => refusal("loginLocked", { retryAfter: 900 });

function warnAccount(
  type: "security_new_device" | "security_token_reuse",
  { accountId }: MobileDevice,
): void {
  // Not awaited: a notification that fails is logged and doesn't fail the sign-in.
  notifyMobile({ type, accountIds: [accountId] }).catch((error: unknown) =>
    logFor("mobile auth").error(`${type}:`, error),
  );
}

/**
 * The common end of all ways to sign in. It clears the address's failures, so call it only when
 * every proof that the account needs has been given.
 */
async function finish(
  account: Account,
  device: MobileDevice,
  proof: { newDevice?: true; mfa?: true } = {},
): Promise<SignedIn> {
  await loginGuard.clear(account.email);
  const tokens = await startSession(account, device, { mfa: proof.mfa });
  // Changes the record, not the account object in hand. The check below therefore still sees the
  // previous sign-in, and a first one sends no warning.
  await touchLastLogin(account._id);
  audit(AUDIT.LOGIN, account._id, { device: String(device._id), ...proof });
  // The device on which the account was made is no news.
  if (account.lastLoginAt && !isTrusted(device)) warnAccount("security_new_device", device);
  return { tokens, account: await publicAccount(account) };
}

/**
 * The signed challenge carries the account and device ids, from which totpVerify finds both again.
 * The stage keeps it from being used for another step.
 */
async function askForAuthenticator(device: MobileDevice): Promise<SignInStep> {
  const challengeId = await signChallenge({
    sub: String(device.accountId),
    did: String(device._id),
    stage: "totp",
  });
  return { step: "totp", challengeId };
}

/**
 * Returns the code without mailing it, which is up to the caller. The device id is stored with the
 * code, so that deviceVerify knows which device it confirms.
 */
export function issueDeviceCode({ _id: accountId, email }: Account, device: MobileDevice) {
  return issueCode({ accountId, email, purpose: "device", deviceId: device._id });
}

async function askForDeviceCode(account: Account, device: MobileDevice): Promise<SignInStep> {
  // The count is shared with the desktop. A password alone must not reset it for an address that the account
  // hasn't proven, nor wipe the wrong authenticator codes.
  if (account.emailVerifiedAt && !hasAuthenticator(account)) await loginGuard.clear(account.email);
  // Can be refused when too many codes were asked for. Then no mail goes out.
  const { challengeId, code } = await issueDeviceCode(account, device);
  await sendMail(
    "mobile_device_code",
    account.email,
    { code, expiresMinutes: CODE_TTL_MIN },
    account._id,
  );
  return { step: "device_code", challengeId };
}

export async function login(body: {
  email?: unknown;
  password?: unknown;
  device?: unknown;
}): Promise<SignInStep> {
  const email = addressIn(body.email);
  const details = deviceInput(body.device);
  if (!email || typeof body.password !== "string" || !details.installId)
    throw refusal("credentialsMissing");
  // Read before the try is counted: a sign-in that fails because of the database is no wrong password.
  const account = await findActiveByEmail(email);
  // Counted before the password is checked, so parallel guesses can't all slip in under the limit.
  if (!(await loginGuard.takeTry(email))) throw locked();
  // Also runs for an unknown address, with no account, so that both cases take the same path to
  // the same refusal.
  const isRight = await loginGuard.checkTry(email, () => verifyPassword(account, body.password));
  if (!isRight || !account) {
    const reason = account ? "password" : "unknown";
    audit(AUDIT.LOGIN_FAILED, account?._id ?? null, { reason });
    throw refusal("badCredentials");
  }
  // Returns just this try. After nine wrong passwords and a right one the count is nine, not zero,
  // because further proof may still be due.
  await loginGuard.uncountTry(email);
  const device = await getOrCreateDevice(account._id, details);
  // The device comes first. On a new device, an account with an authenticator goes through all
  // three steps, as deviceVerify asks for the authenticator afterwards.
  if (!isTrusted(device)) return askForDeviceCode(account, device);
  if (hasAuthenticator(account)) return askForAuthenticator(device);
  return { step: "done", ...(await finish(account, device)) };
}

/** Also ends a registration: a code that reached the address proves it. */
export async function deviceVerify(answer: {
  challengeId?: unknown;
  code?: unknown;
}): Promise<SignInStep> {
  const otp = await verifyCode(answer, "device");
  const [account, device] = await Promise.all([findById(otp.accountId), findDevice(otp.deviceId)]);
  // consume stands last so that the code is spent only if the account is active and the device
  // exists. Of two parallel requests with the same code, one gets past it.
  if (account?.status !== "active" || !device || !(await consume(otp._id)))
    throw refusal("codeInvalid");
  await markEmailVerified(account._id);
  // The mailed code alone doesn't sign in here: no session is started until totpVerify.
  if (hasAuthenticator(account)) return askForAuthenticator(device);
  audit(AUDIT.DEVICE_ADDED, account._id, { device: String(device._id) });
  return { step: "done", ...(await finish(account, device, { newDevice: true })) };
}

/** Wrong codes count towards the address's lock, together with wrong passwords. */
async function proveAuthenticator(account: Account, code: unknown): Promise<void> {
  // As in login, the try is taken before the check.
  if (!(await loginGuard.takeTry(account.email))) throw locked();
  const isRight = await loginGuard.checkTry(account.email, () =>
    totp.verify(account, textIn(code)),
  );
  if (!isRight) throw refusal("totpWrong");
  // A right code also wipes the wrong passwords counted for the address.
  await loginGuard.clear(account.email);
}

export async function totpVerify(challengeId: unknown, code: unknown): Promise<SignedIn> {
  const ticket = await verifyChallenge(textIn(challengeId));
  // A string instead of a ticket means that the challenge couldn't be verified.
  if (typeof ticket === "string" || ticket.stage !== "totp") throw refusal("challengeInvalid");
  const [account, device] = await Promise.all([findById(ticket.sub), findDevice(ticket.did)]);
  // Checked again, as the account may have been closed or the device removed since the challenge
  // was issued.
  if (account?.status !== "active" || !device) throw refusal("challengeInvalid");
  await proveAuthenticator(account, code);
  await markEmailVerified(account._id);
  return finish(account, device, { mfa: true });
}

/** Opens the employer area for a device that is signed in already. */
export async function confirmEmployerArea(
  authorization: string | undefined,
  code: unknown,
): Promise<{ tokens: AccessToken }> {
  // The route has no mobileAuth in front, so the session is resolved here. A string is the reason
  // why there is none.
  const session = await resolve(authorization);
  if (typeof session === "string") throw refusal("unauthorized");
  const account = await findById(session.accountId);
  if (!account || !hasAuthenticator(account)) throw refusal("totpNotEnabled");
  await proveAuthenticator(account, code);
  const device = await findDevice(session.deviceId);
  if (!device) throw refusal("deviceGone");
  return { tokens: await refreshMfa(account, device) };
}

export async function refresh(body: {
  refreshToken?: unknown;
  installId?: unknown;
  renewalId?: unknown;
}): Promise<{ tokens: TokenTriple }> {
  // The renewal id lets a phone that missed the answer repeat the request and get the same tokens,
  // until it uses the new one.
  const rotation = await rotateRefresh({
    presented: textIn(body.refreshToken),
    installId: textIn(body.installId),
    renewalId: textIn(body.renewalId),
  });
  if (rotation.status === "ok") return { tokens: rotation.tokens };
  if (rotation.status === "invalid") throw refusal("refreshInvalid");
  // What remains is a token that was already replaced. It is logged with its family, and the
  // account is warned before the refusal.
  audit(AUDIT.TOKEN_REUSE, rotation.device.accountId, { family: rotation.device.familyId });
  warnAccount("security_token_reuse", rotation.device);
  throw refusal("refreshReused");
}
