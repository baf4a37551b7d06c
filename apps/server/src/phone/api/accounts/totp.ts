/** An account's authenticator and its backup codes. Each single-use rule is one conditional update. */
import { randomBytes } from "node:crypto";
import { hashPassword, passwordMatches } from "../../../platform/passwordHash.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { readField, sealField } from "../../../platform/secretBox.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import { refusal } from "../frame/refusals.ts";
import { type Account, hasAuthenticator } from "./accounts.ts";
import { forgetAccount } from "./accountState.ts";
import { checkCode, DIGITS, fromBase32, normaliseBase32, PERIOD, toBase32 } from "./totpCodes.ts";

const ISSUER = "Quorvex";
const BACKUP_COUNT = 10;
const BACKUP_LENGTH = 10;
/**
 * Sealing and opening must pass the same pair together with the account's id, so both take it from
 * here.
 */
const SECRET_FIELD = ["mobile_accounts", "totp.secretSealed"] as const;
/**
 * In MongoDB a null filter also matches a missing field, so an account that never set up an
 * authenticator, or whose totp was emptied, counts as off.
 */
const IS_OFF = { "totp.enabledAt": null };

/** Empty if the secret can't be opened; backup codes then still work. */
function secretOf({ _id, totp }: Account): Buffer {
  return fromBase32(readField(...SECRET_FIELD, _id, totp?.secretSealed));
}

async function newBackupCodes(): Promise<{ codes: string[]; hashes: string[] }> {
  // Seven bytes are 56 bits, which give 12 letters, the last of them padded. The cut to 10 keeps
  // 50 random bits and drops the padded letter.
  const codes = Array.from({ length: BACKUP_COUNT }, () =>
    toBase32(randomBytes(7)).slice(0, BACKUP_LENGTH),
  );
  return { codes, hashes: await Promise.all(codes.map((code) => hashPassword(code))) };
}

/** Stores a new secret, which counts for nothing until `enable`. */
export async function setup({
  _id,
  email,
}: Account): Promise<{ otpauthUrl: string; secretMasked: string }> {
  const secret = toBase32(randomBytes(20));
  // Replaces the whole totp, so a set-up that was never enabled loses its earlier secret. An
  // enabled authenticator doesn't match the filter and stays untouched.
  const { matchedCount } = await MobileAccounts.updateOne(
    { _id, ...IS_OFF },
    { totp: { secretSealed: sealField(...SECRET_FIELD, _id, secret) } },
  );
  if (matchedCount === 0) throw refusal("totpAlready");
  const label = encodeURIComponent(`${ISSUER}:${email}`);
  return {
    otpauthUrl: `otpauth://totp/${label}?secret=${secret}&issuer=${ISSUER}&algorithm=SHA1&digits=${DIGITS}&period=${PERIOD}`,
    secretMasked: `${secret.slice(0, 4)}••••${secret.slice(-4)}`,
  };
}

/** Returns the backup codes. They are shown this once. */
export async function enable(account: Account, code: string): Promise<string[]> {
  const secretSealed = account.totp?.secretSealed;
  if (!secretSealed) throw refusal("totpNoSetup");
  if (hasAuthenticator(account)) throw refusal("totpAlready");
  const step = checkCode(secretOf(account), code);
  if (step === null) throw refusal("totpWrong");
  const { codes, hashes } = await newBackupCodes();
  // Writes the proven secret again: a second set-up may have replaced it meanwhile.
  const totp = { secretSealed, enabledAt: new Date(), lastStep: step, backupHashes: hashes };
  // The account was read before the codes were hashed, so the filter asks again. Of two
  // simultaneous calls one matches, and the other must not hand out codes whose hashes were never
  // stored.
  const { matchedCount } = await MobileAccounts.updateOne(
    { _id: account._id, ...IS_OFF },
    { totp },
  );
  if (matchedCount === 0) throw refusal("totpAlready");
  forgetAccount(account._id);
  return codes;
}

/**
 * After step 100 is spent, 100 and 99 no longer match, but 101 does. $not also matches an account
 * without a lastStep. Two requests with the same code can both pass checkCode, but only one of
 * them matches here.
 */
async function spendStep(_id: AnyId, step: number): Promise<boolean> {
  const { matchedCount } = await MobileAccounts.updateOne(
    { _id, "totp.lastStep": { $not: { $gte: step } } },
    { "totp.lastStep": step },
  );
  return matchedCount > 0;
}

async function spendBackupCode({ _id, totp }: Account, code: string): Promise<boolean> {
  if (code.length !== BACKUP_LENGTH) return false;
  for (const hash of totp?.backupHashes ?? []) {
    if (!(await passwordMatches(code, hash))) continue;
    // The hash must still be in the list, so of two requests with the same backup code only one
    // removes it and gets true.
    const { matchedCount } = await MobileAccounts.updateOne(
      { _id, "totp.backupHashes": hash },
      { $pull: { "totp.backupHashes": hash } },
    );
    return matchedCount > 0;
  }
  return false;
}

/** Accepts an authenticator code or a backup code, and spends it. */
export async function verify(account: Account, code: string): Promise<boolean> {
  if (!hasAuthenticator(account)) return false;
  const step = checkCode(secretOf(account), code, account.totp?.lastStep);
  // A wrong or already spent six-digit code also arrives here. Normalising only removes
  // characters, so it is too short for a backup code and costs no password hashing.
  return step === null
    ? spendBackupCode(account, normaliseBase32(code))
    : spendStep(account._id, step);
}

export async function disable(_id: AnyId): Promise<void> {
  // Drops the secret, the last step and the backup hashes together, after which setup is possible
  // again.
  await MobileAccounts.updateOne({ _id }, { totp: {} });
  forgetAccount(_id);
}

/** The earlier codes stop working at once. */
export async function regenerateBackupCodes(account: Account): Promise<string[]> {
  if (!hasAuthenticator(account)) throw refusal("totpNotEnabled");
  const { codes, hashes } = await newBackupCodes();
  await MobileAccounts.updateOne({ _id: account._id }, { "totp.backupHashes": hashes });
  return codes;
}
