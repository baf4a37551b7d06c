/** Resetting and changing a password. A reset signs out every device, a change every other one. */
import type { TokenTriple } from "@quorvex/contracts/api/mobile/auth";
import * as loginGuard from "../../../accounts/signIn/loginGuard.ts";
import { afterAnswer } from "../../../platform/afterAnswer.ts";
import { logFor } from "../../../platform/log.ts";
import { hashPassword } from "../../../platform/passwordHash.ts";
import { revokeAllForAccount } from "../../services/devices/revokeDevices.ts";
import { linkBase } from "../../services/invitations/inviteUrl.ts";
import type { Session } from "../access/session.ts";
import {
  acceptablePassword,
  type Account,
  findActiveByEmail,
  findById,
  hasAuthenticator,
  requireAccount,
  setPassword,
  verifyPassword,
} from "../accounts/accounts.ts";
import { findDevice, isTrusted, startSession } from "../accounts/devices.ts";
import { consume, findResetToken, issueResetToken, RESET_TTL_MIN } from "../accounts/otp.ts";
import { AUDIT, audit, sendMail } from "../accounts/sideEffects.ts";
import { addressIn } from "../frame/input.ts";
import { forgetTries, limitGuesses } from "../frame/rateLimits.ts";
import { refusal } from "../frame/refusals.ts";
import { textIn } from "../../../platform/requests/texts.ts";

async function mailResetLink(email: string): Promise<void> {
  const account = await findActiveByEmail(email);
  const token = account && (await issueResetToken(account._id, email));
  if (!token) return;
  const resetUrl = `${linkBase()}/reset-password#t=${token}`;
  await sendMail(
    "password-reset",
    email,
    { firstName: "", resetUrl, expiresMinutes: RESET_TTL_MIN },
    account._id,
  );
}

/** The work is done after the response, so that its time doesn't tell whether the address has an account. */
export function passwordForgot(email: unknown): void {
  afterAnswer(logFor("mobile auth"), "password/forgot tamamlanmadı:", () =>
    mailResetLink(addressIn(email)),
  );
}

/** Whoever has forgotten the old password has used up the tries. */
async function savePassword(account: Account, hash: string): Promise<number> {
  const tokenVersion = await setPassword(account, hash);
  await forgetTries(account);
  // Wrong codes of an authenticator count towards the lock, and a new password must not bring new ones.
  if (!hasAuthenticator(account)) await loginGuard.clear(account.email);
  return tokenVersion;
}

/** A refused password leaves the link usable. */
export async function passwordReset(body: {
  token?: unknown;
  newPassword?: unknown;
}): Promise<void> {
  const otp = await findResetToken(textIn(body.token));
  if (!otp) throw refusal("resetExpired");
  const account = await findById(otp.accountId);
  if (!account) throw refusal("resetInvalid");
  if (await verifyPassword(account, body.newPassword)) throw refusal("passwordReused");
  // Before the link is spent: a busy server can refuse it.
  const hash = await hashPassword(acceptablePassword(body.newPassword, account.email));
  if (!(await consume(otp._id))) throw refusal("resetInvalid");
  await savePassword(account, hash);
  await revokeAllForAccount(account._id, { reason: "password" });
  audit(AUDIT.PASSWORD_CHANGED, account._id, { via: "reset" });
}

export async function passwordChange(
  { accountId, deviceId }: Session,
  body: { currentPassword?: unknown; newPassword?: unknown },
): Promise<{ tokens?: TokenTriple }> {
  const account = await requireAccount(accountId);
  const isOwn = await limitGuesses(accountId, () => verifyPassword(account, body.currentPassword));
  if (!isOwn) throw refusal("currentPasswordWrong");
  if (body.newPassword === body.currentPassword) throw refusal("passwordReused");
  const tokenVersion = await savePassword(
    account,
    await hashPassword(acceptablePassword(body.newPassword, account.email)),
  );
  await revokeAllForAccount(accountId, { reason: "password", exceptDeviceId: deviceId });
  audit(AUDIT.PASSWORD_CHANGED, accountId, { via: "settings" });
  const device = await findDevice(deviceId);
  // A revoked device's token can pass the cache for 30 s more. A new session would trust that device again.
  return device && isTrusted(device)
    ? { tokens: await startSession({ ...account, tokenVersion }, device) }
    : {};
}
