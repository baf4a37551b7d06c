/** When an account's own SMTP server is used, and how a failing one is parked. */
import type { MailOrigin, SendResult, SmtpErrorCode } from "@quorvex/contracts/mail";
import type { Types } from "mongoose";
import { TenantSmtp, type TenantSmtpRow } from "../../records/core/tenantSmtp.ts";
import { ACTIONS, auditLog } from "../audit/auditLog.ts";
import { type Attempt, deliver, mailLog } from "./deliver.ts";
import { DeliveryError } from "./mailError.ts";
import { sendSystemLater } from "./mailService.ts";
import { accountOf } from "./sender.ts";
import { COUNTS_AS_BROKEN, SMTP_MESSAGES } from "./transports/smtpErrors.ts";
import { drop } from "./transports/tenantTransport.ts";

const FAILURES_TO_PARK = 3;

/** The transport of a user's mail. A failed send never falls back by itself: the user decides. */
function decideTransport(smtp: TenantSmtpRow | null, override?: "system"): MailOrigin {
  const isUsable = smtp?.enabled && smtp.verified && !smtp.needsAttention;
  return isUsable && override !== "system" ? "tenant" : "system";
}

export interface TransportChoice {
  transport: MailOrigin;
  /** The transport that would be used without the override. */
  natural: MailOrigin;
  /** The account's server when `transport` is "tenant". */
  smtp: TenantSmtpRow | null;
}

export async function resolveTransport(
  agentId: Types.ObjectId,
  override?: "system",
): Promise<TransportChoice> {
  const smtp = await TenantSmtp.findOne({ agentId }).lean();
  const transport = decideTransport(smtp, override);
  return { transport, natural: decideTransport(smtp), smtp: transport === "tenant" ? smtp : null };
}

async function announceParking(smtp: TenantSmtpRow, code: SmtpErrorCode): Promise<void> {
  const { _id, agentId, host, failCount } = smtp;
  const account = await accountOf(agentId);
  if (account.email) {
    sendSystemLater({
      template: "smtp-disabled-notice",
      to: account.email,
      vars: { accountName: account.name, lastError: SMTP_MESSAGES[code].en },
      account: { model: "Users", id: agentId },
      source: "mail.smtp-disabled",
    });
  }
  await auditLog({
    action: ACTIONS.MAIL_SMTP_DISABLED,
    actorIdOverride: agentId,
    agentId,
    entity: { type: "TenantSmtp", id: _id, name: host },
    meta: { reason: code, failCount },
  });
}

/** Both writes are atomic, so processes that fail together park the server and notify only once. */
async function noteTenantFailure({ _id }: TenantSmtpRow, code: SmtpErrorCode): Promise<void> {
  if (!COUNTS_AS_BROKEN.has(code)) return;
  const smtp = await TenantSmtp.findOneAndUpdate(
    { _id },
    { $inc: { failCount: 1 } },
    { returnDocument: "after" },
  ).lean();
  if (!smtp || smtp.failCount < FAILURES_TO_PARK) return;
  const parked = await TenantSmtp.updateOne(
    { _id, needsAttention: false },
    { $set: { needsAttention: true, verified: false } },
  );
  if (parked.matchedCount === 0) return;
  drop(smtp.agentId);
  await announceParking(smtp, code);
}

function logCounterError(error: unknown): void {
  mailLog.error("the failure count of an account's server was not updated:", error);
}

/** `deliver`, plus the count of consecutive failures of the account's server. */
export async function deliverTenantMail(attempt: Attempt): Promise<SendResult> {
  const { smtp } = attempt;
  try {
    const result = await deliver(attempt);
    if (smtp?.failCount) {
      await TenantSmtp.updateOne({ _id: smtp._id }, { failCount: 0 }).catch(logCounterError);
    }
    return result;
  } catch (error) {
    if (smtp && error instanceof DeliveryError && error.smtpCode) {
      await noteTenantFailure(smtp, error.smtpCode).catch(logCounterError);
    }
    throw error;
  }
}
