/** Limits the recipients of an account's mails in any 24 hours, separately for each transport. */
import type { MailOrigin } from "@quorvex/contracts/mail";
import type { Types } from "mongoose";
import { CodedError } from "../../platform/codedError.ts";
import { settings } from "../../platform/settings.ts";
import { EmailOutbox } from "../../records/core/emailOutbox.ts";

const DAY_MS = 86_400_000;

/**
 * Adds up the outbox rows themselves, so there is no counter to reset: a mail stops counting 24
 * hours after its row was created. Pending mails count, failed ones don't.
 */
async function recipientsUsed(agentId: Types.ObjectId, transport: MailOrigin): Promise<number> {
  const createdAt = { $gte: new Date(Date.now() - DAY_MS) };
  // `$size` fails on a missing list, so that counts as empty.
  const sizes = ["$to", "$cc", "$bcc"].map((list) => ({ $size: { $ifNull: [list, []] } }));
  // Mongoose doesn't cast values in a pipeline, so `agentId` must be an ObjectId, not its string.
  const [sum] = await EmailOutbox.aggregate<{ used: number }>([
    { $match: { agentId, kind: "tenant", transport, createdAt, status: { $ne: "failed" } } },
    { $group: { _id: null, used: { $sum: { $add: sizes } } } },
  ]);
  // Without a matching row there is no group at all.
  return sum?.used ?? 0;
}

/** Not atomic: concurrent sends can exceed the limit by their own recipients. */
export async function assertDailyLimit(
  agentId: Types.ObjectId,
  transport: MailOrigin,
  adding: number,
): Promise<void> {
  const { MAIL_TENANT_DAILY_TENANT, MAIL_TENANT_DAILY_SYSTEM } = settings();
  const limit = transport === "tenant" ? MAIL_TENANT_DAILY_TENANT : MAIL_TENANT_DAILY_SYSTEM;
  // With a limit of 100 and 95 used, 5 more recipients pass and 6 are refused together.
  if ((await recipientsUsed(agentId, transport)) + adding <= limit) return;
  throw new CodedError(
    "MAIL_DAILY_LIMIT",
    `Günlük e-posta sınırına ulaşıldı (${limit} alıcı / 24 saat) / The daily e-mail limit was reached (${limit} recipients per 24 hours)`,
    429,
  );
}
