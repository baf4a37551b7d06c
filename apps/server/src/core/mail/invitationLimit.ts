/**
 * Limits the invitations that an account mails in 24 hours: anybody can register, and invite any address in Quorvex's
 * name. Counted apart from payslips and documents, so that neither stops the other.
 */
import type { Refusal } from "@quorvex/contracts/refusal";
import { retryDuplicate } from "../../platform/database/connection.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { settings } from "../../platform/settings.ts";
import { SYSTEM_MAILS_A_DAY } from "../../platform/settings/mail.ts";
import { RateLimitHits } from "../../records/core/rateLimitHits.ts";

const HOUR_MS = 60 * 60_000;
const DAY_MS = 24 * HOUR_MS;

/**
 * Call it before the first invitation of a request is created. All are refused if they don't all fit. `accountId` is the
 * office's account, or the phone account of an Owner who invites.
 */
export async function reserveInvitations(accountId: AnyId, count: number): Promise<Refusal | null> {
  // An office can be kept from mailing payslips through Quorvex, but invitations have no other way.
  const limit = settings().MAIL_TENANT_DAILY_SYSTEM || SYSTEM_MAILS_A_DAY;
  const _id = `invitations-a-day:${String(accountId)}`;
  const resetAt = new Date(Date.now() + DAY_MS);
  await RateLimitHits.deleteOne({ _id, resetAt: { $lte: new Date() } });
  await retryDuplicate(() =>
    RateLimitHits.updateOne({ _id }, { $setOnInsert: { hits: 0, resetAt } }, { upsert: true }),
  );
  const { matchedCount } = await RateLimitHits.updateOne(
    { _id, hits: { $lte: limit - count } },
    { $inc: { hits: count } },
  );
  if (matchedCount > 0) return null;
  const counted = (await RateLimitHits.findById(_id).lean()) ?? { hits: 0, resetAt };
  const left = limit - counted.hits;
  const hours = Math.max(Math.ceil((counted.resetAt.getTime() - Date.now()) / HOUR_MS), 1);
  return {
    code: "MAIL_DAILY_LIMIT",
    tr: `24 saatte e-postayla en çok ${limit} davet gönderilebilir; kalan: ${left}. Diğerlerini ${hours} saat sonra gönderin`,
    en: `At most ${limit} invitations can be emailed in 24 hours; left: ${left}. Send the others in ${hours} ${hours === 1 ? "hour" : "hours"}`,
  };
}
