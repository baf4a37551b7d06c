/** One delivery attempt of one outbox row: pending or failed, then sending, then sent or failed. */
import type { SendResult } from "@quorvex/contracts/mail";
import type { Types, UpdateQuery } from "mongoose";
import { CodedError } from "../../platform/codedError.ts";
import { wasTurnedAway } from "../../platform/limits/accountTaskLimit.ts";
import { logFor, messageOf } from "../../platform/log.ts";
import { EmailOutbox, type OutboxRow } from "../../records/core/emailOutbox.ts";
import type { TenantSmtpRow } from "../../records/core/tenantSmtp.ts";
import { ACTIONS, type AuditEntry, auditLog } from "../audit/auditLog.ts";
import { DeliveryError } from "./mailError.ts";
import { mapSmtpError } from "./transports/smtpErrors.ts";
import { getSystemTransport } from "./transports/systemTransport.ts";
import { tenantTransport } from "./transports/tenantTransport.ts";
import type { Payload, Receipt, Transport } from "./transports/transport.ts";

export const mailLog = logFor("MailService");

/** Who acted, and the meta that the entry adds to `outboxId`. */
export type MailAudit = Pick<AuditEntry, "req" | "actorIdOverride" | "agentId" | "meta">;

export interface Attempt {
  /** The row as it was inserted or read: its `attemptCount` is the number of earlier attempts. */
  row: OutboxRow;
  payload: Payload;
  /** The account's own server, or null for the system transport. */
  smtp: TenantSmtpRow | null;
  failureAudit: MailAudit;
}

export function auditMail(
  action: AuditEntry["action"],
  row: OutboxRow,
  audit: MailAudit,
): Promise<void> {
  return auditLog({
    ...audit,
    action,
    entity: { type: "Email", id: row._id, name: row.subject },
    meta: { outboxId: row._id, ...audit.meta },
  });
}

export function sendInProgress(): CodedError {
  return new CodedError(
    "EMAIL_SEND_IN_PROGRESS",
    "Bu e-posta şu anda gönderiliyor / This e-mail is being sent right now",
    409,
  );
}

/** A failed write must not change the result of a send, so it is only logged. */
async function updateRow(
  _id: Types.ObjectId,
  change: UpdateQuery<OutboxRow>,
  only: { attemptCount?: number } = {},
): Promise<void> {
  try {
    await EmailOutbox.updateOne({ _id, ...only }, change);
  } catch (error) {
    mailLog.error(`outbox ${_id.toHexString()} not updated:`, error);
  }
}

export function markSent(rowId: Types.ObjectId, { messageId, rejected }: Receipt): Promise<void> {
  return updateRow(rowId, {
    $set: {
      status: "sent",
      sentAt: new Date(),
      providerMessageId: messageId,
      // The row is "sent" all the same: a retry would repeat the mail for the other recipients.
      ...(rejected.length > 0 && { "metadata.rejected": rejected }),
    },
  });
}

export function markFailed(
  rowId: Types.ObjectId,
  errorMessage: string,
  only: { attemptCount?: number } = {},
): Promise<void> {
  const change = { $set: { status: "failed" as const, failedAt: new Date(), errorMessage } };
  return updateRow(rowId, change, only);
}

/** Never reads the row: the phone's processes may only insert and update the outbox. */
async function markSending({ row, smtp }: Attempt, transport: Transport): Promise<void> {
  const { _id, attemptCount, fallbackFrom } = row;
  const change: UpdateQuery<OutboxRow> = {
    $set: {
      status: "sending",
      transport: smtp ? "tenant" : "system",
      provider: transport.name,
      attemptCount: attemptCount + 1,
      lastAttemptAt: new Date(),
      errorMessage: "",
      ...(smtp && { tenantSmtpId: smtp._id }),
      ...(fallbackFrom && { fallbackFrom }),
    },
    ...(!smtp && { $unset: { tenantSmtpId: 1 } }),
  };
  if (row.kind === "system") return updateRow(_id, change);
  // Users can retry their mails. Compare-and-set lets only one of two concurrent attempts go on.
  const claim = await EmailOutbox.updateOne({ _id, attemptCount, status: { $ne: "sent" } }, change);
  if (claim.matchedCount === 0) throw sendInProgress();
}

/** A server's reply can quote the mail, and a reset link with it, so only its codes are kept. */
function describeFailure(error: unknown): string {
  const { code, responseCode } = error as { code?: string; responseCode?: number };
  return responseCode ? `${code} ${responseCode}` : messageOf(error).slice(0, 300);
}

async function recordFailure(attempt: Attempt, error: unknown): Promise<DeliveryError> {
  const { row, smtp, failureAudit } = attempt;
  const isTurnedAway = wasTurnedAway(error);
  // A full queue says nothing about the account's server.
  const smtpCode = smtp && !isTurnedAway ? mapSmtpError(error) : undefined;
  const errorMessage = smtpCode ?? describeFailure(error);
  // Somebody may have sent the same mail again while this attempt waited.
  const only = isTurnedAway ? { attemptCount: row.attemptCount } : {};
  await markFailed(row._id, errorMessage, only);
  await auditMail(ACTIONS.EMAIL_FAILED, row, {
    ...failureAudit,
    meta: {
      errorMessage,
      attemptCount: row.attemptCount + 1,
      transport: smtp ? "tenant" : "system",
      ...failureAudit.meta,
    },
  });
  return new DeliveryError(row._id.toHexString(), smtpCode);
}

/**
 * Who waits for a turn. The system's own mails have turns of their own: an office's reset link doesn't wait for its
 * payslips.
 */
const senderOf = ({ kind, agentId, triggeredBy }: OutboxRow): string =>
  kind === "system" ? `system:${String(triggeredBy.userId)}` : String(agentId);

/** Throws a `DeliveryError` when the mail server didn't accept the mail, or too many wait for it. */
export async function deliver(attempt: Attempt): Promise<SendResult> {
  const { row, payload, smtp } = attempt;
  const transport = smtp ? tenantTransport(smtp) : getSystemTransport();
  // The row is claimed when its turn comes, so `lastAttemptAt` doesn't include time in the queue.
  const sending = transport.queue.run(senderOf(row), async () => {
    await markSending(attempt, transport);
    try {
      return await transport.send(payload);
    } catch (error) {
      throw await recordFailure(attempt, error);
    }
  });
  const receipt = await sending.catch(async (error: unknown) => {
    throw wasTurnedAway(error) ? await recordFailure(attempt, error) : error;
  });
  await markSent(row._id, receipt);
  return {
    outboxId: row._id.toHexString(),
    status: "sent",
    transport: smtp ? "tenant" : "system",
    providerMessageId: receipt.messageId,
    ...(receipt.rejected.length > 0 && { rejected: receipt.rejected }),
  };
}
