/** One-time secrets that prove access to a mailbox: six-digit codes and password-reset tokens. Only hashes are stored. */
import { createHmac, randomInt, timingSafeEqual } from "node:crypto";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { keepingTry } from "../../../platform/limits/accountTaskLimit.ts";
import { type MobileOtp, MobileOtps, type OtpPurpose } from "../../../records/phone/mobileOtps.ts";
import { newOpaqueToken, sha256 } from "../access/tokens.ts";
import { mobileConfig } from "../config.ts";
import { limitsAreOff } from "../frame/rateLimits.ts";
import { refusal, type RefusalName } from "../frame/refusals.ts";

export const MAX_VERIFY_ATTEMPTS = 5;
export const CODE_TTL_MIN = 10;
export const RESET_TTL_MIN = 30;

const SEND_LIMIT = { max: 3, minutes: 15 };
const RESET_LIMIT = { max: 3, minutes: 60 };

const minutesFromNow = (minutes: number): Date => new Date(Date.now() + minutes * 60_000);
const stillOpen = () => ({ usedAt: null, expiresAt: { $gt: new Date() } });

/** Keyed, so that stolen hashes can't be reversed by trying all million codes. */
function hashOf(code: string): string {
  return createHmac("sha256", mobileConfig().hmacKey).update(code).digest("hex");
}

export function matchCode(code: unknown, { codeHash }: MobileOtp): boolean {
  if (typeof code !== "string") return false;
  const [given, stored] = [Buffer.from(hashOf(code)), Buffer.from(codeHash)];
  return given.length === stored.length && timingSafeEqual(given, stored);
}

async function hasReached(
  limit: typeof SEND_LIMIT,
  filter: { accountId: AnyId; purpose?: OtpPurpose; _id?: { $ne: AnyId } },
): Promise<boolean> {
  return (
    (await MobileOtps.countDocuments({
      ...filter,
      createdAt: { $gte: minutesFromNow(-limit.minutes) },
    })) >= limit.max
  );
}

/** Codes of every purpose, and reset tokens, count together. */
async function mayOpenAnother(accountId: AnyId, besides?: AnyId): Promise<boolean> {
  const others = { accountId, ...(besides && { _id: { $ne: besides } }) };
  return limitsAreOff() || !(await hasReached(SEND_LIMIT, others));
}

const tooManyCodes = () => refusal("tooManyCodes", { retryAfter: SEND_LIMIT.minutes * 60 });

export type Challenge = Pick<MobileOtp, "email" | "purpose" | "action" | "deviceId"> & {
  accountId: AnyId;
};

/** Returns the challenge's id. Without `code`, no mailed code can answer it. */
export async function openChallenge(
  challenge: Challenge,
  code = newOpaqueToken().token,
): Promise<string> {
  const { accountId } = challenge;
  if (!(await mayOpenAnother(accountId))) throw tooManyCodes();
  const { _id } = await MobileOtps.create({
    ...challenge,
    codeHash: hashOf(code),
    expiresAt: minutesFromNow(CODE_TTL_MIN),
  });
  // Simultaneous requests can all pass the first count, but the second count sees them together.
  if (!(await mayOpenAnother(accountId, _id))) {
    await MobileOtps.deleteOne({ _id });
    throw tooManyCodes();
  }
  return String(_id);
}

/** The caller mails the code. */
export async function issueCode(
  challenge: Challenge,
): Promise<{ challengeId: string; code: string }> {
  const code = String(randomInt(1_000_000)).padStart(6, "0");
  return { challengeId: await openChallenge(challenge, code), code };
}

/** The account's newest code of that purpose, while it can still be entered. */
export const findOpenCode = (accountId: AnyId, purpose: OtpPurpose): Promise<MobileOtp | null> =>
  MobileOtps.findOne({
    accountId,
    purpose,
    ...stillOpen(),
    attempts: { $lt: MAX_VERIFY_ATTEMPTS },
  })
    .sort({ createdAt: -1 })
    .lean();

export interface ChallengeCheck {
  challengeId: unknown;
  purpose: OtpPurpose;
  accountId?: AnyId;
  isRight: (otp: MobileOtp) => Promise<boolean> | boolean;
  refusals: Record<"invalid" | "locked" | "wrong", RefusalName>;
}

/**
 * Returns the challenge, still unconsumed, if the answer is right. The try is counted before the answer is
 * compared and given back afterwards, so that parallel guesses can't exceed the limit.
 */
export async function checkChallenge({
  challengeId,
  purpose,
  accountId,
  isRight,
  refusals,
}: ChallengeCheck): Promise<MobileOtp> {
  if (!isRecordId(challengeId)) throw refusal(refusals.invalid);
  const open = { _id: challengeId, purpose, ...(accountId && { accountId }), ...stillOpen() };
  const otp = await MobileOtps.findOneAndUpdate(
    { ...open, attempts: { $lt: MAX_VERIFY_ATTEMPTS } },
    { $inc: { attempts: 1 } },
    { returnDocument: "after" },
  ).lean();
  if (!otp) throw refusal((await MobileOtps.exists(open)) ? refusals.locked : refusals.invalid);
  const giveBack = () => MobileOtps.updateOne({ _id: otp._id }, { $inc: { attempts: -1 } });
  if (await keepingTry(async () => isRight(otp), giveBack)) {
    await giveBack();
    return otp;
  }
  const remaining = MAX_VERIFY_ATTEMPTS - otp.attempts;
  throw remaining > 0 ? refusal(refusals.wrong, { remaining }) : refusal(refusals.locked);
}

export function verifyCode(
  answer: { challengeId?: unknown; code?: unknown },
  purpose: OtpPurpose,
  accountId?: AnyId,
): Promise<MobileOtp> {
  return checkChallenge({
    challengeId: answer.challengeId,
    purpose,
    accountId,
    isRight: (otp) => matchCode(answer.code, otp),
    refusals: { invalid: "codeExpired", locked: "codeLocked", wrong: "codeWrong" },
  });
}

/** Of two concurrent callers exactly one gets true. */
export async function consume(_id: AnyId, only: Partial<Challenge> = {}): Promise<boolean> {
  const { matchedCount } = await MobileOtps.updateOne(
    { _id, ...only, ...stillOpen() },
    { usedAt: new Date() },
  );
  return matchedCount > 0;
}

export async function consumeStepUp({
  jti,
  accountId,
  action,
}: {
  jti: string;
  accountId: AnyId;
  action: string;
}): Promise<boolean> {
  return isRecordId(jti) && consume(jti, { purpose: "stepup", accountId, action });
}

/** Only the newest token of an account works. Null when the account has asked too often. */
export async function issueResetToken(accountId: AnyId, email: string): Promise<string | null> {
  const resets = { accountId, purpose: "reset" } as const;
  if (await hasReached(RESET_LIMIT, resets)) return null;
  await MobileOtps.updateMany({ ...resets, usedAt: null }, { usedAt: new Date() });
  const { token, hash } = newOpaqueToken();
  await MobileOtps.create({
    ...resets,
    email,
    codeHash: hash,
    expiresAt: minutesFromNow(RESET_TTL_MIN),
  });
  return token;
}

export async function findResetToken(token: string): Promise<MobileOtp | null> {
  if (token.length < 20 || token.length > 200) return null;
  return MobileOtps.findOne({ purpose: "reset", codeHash: sha256(token), ...stillOpen() }).lean();
}
