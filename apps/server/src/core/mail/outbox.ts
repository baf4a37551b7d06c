/** The outbox as a signed-in user sees it: listing, reading and retrying mails. */
import type { OutboxStatus, OutboxSummary, SendResult } from "@quorvex/contracts/mail";
import type { Request } from "express";
import type { QueryFilter, Types } from "mongoose";
import { CodedError } from "../../platform/codedError.ts";
import { readRows } from "../../platform/requests/readRows.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { settings } from "../../platform/settings.ts";
import { EmailOutbox, type OutboxRow } from "../../records/core/emailOutbox.ts";
import { mayEditFromList } from "../access/clientRevision.ts";
import { ACTIONS } from "../audit/auditLog.ts";
import { assertDailyLimit } from "./dailyLimit.ts";
import { auditMail, sendInProgress } from "./deliver.ts";
import { countRecipients } from "./recipients.ts";
import { accountOf, mailActorOf, viaName } from "./sender.ts";
import { htmlToText } from "./templates/htmlToText.ts";
import { deliverTenantMail, resolveTransport } from "./tenantServer.ts";
import { LOOKUP_TIMEOUT_MS } from "./transports/smtpGuard.ts";
import type { Payload } from "./transports/transport.ts";

/**
 * Used when a request gives no limit or gives 0, since `||` treats both alike.
 */
const DEFAULT_PAGE_SIZE = 50;
const MAX_PAGE_SIZE = 200;
/**
 * Caps the offset that reaches MongoDB, however large the number in the request is.
 */
const MAX_SKIP = 1e9;
/** What the desktop's list shows. */
const SUMMARY = { body: 0, bodyText: 0, contextSnapshot: 0, metadata: 0 };

/**
 * The keys are the error codes that the caller receives, and `conflict` accepts no other code, so
 * a new refusal needs its message here first.
 */
const CONFLICTS = {
  EMAIL_ALREADY_SENT: "E-posta zaten gönderildi / Email already sent, cannot retry",
  RETRY_NOT_AVAILABLE: "Sistem e-postaları yeniden denenemez / System e-mails cannot be retried",
  RETRY_NEEDS_ATTACHMENT:
    "Bu e-postanın eki saklanmaz; yeniden denemek eki olmadan gönderirdi. Belgeden yeniden gönderin. / This e-mail's attachment is not stored; a retry would send it without the attachment. Send it again from the document.",
  RETRY_TRANSPORT_CHANGED:
    "E-posta sunucunuz artık kullanılmıyor; Quorvex üzerinden gönderebilirsiniz / Your e-mail server is no longer in use; you can send it via Quorvex",
};

function conflict(code: keyof typeof CONFLICTS): CodedError {
  return new CodedError(code, CONFLICTS[code], 409);
}

/** An owner sees all of the account's rows; a team member only their own. */
async function outboxFilterFor(req: Request): Promise<QueryFilter<OutboxRow>> {
  const { agentId, ownerId, ownerType } = await mailActorOf(req);
  // A team member's filter also matches on who triggered the mail. Both filters carry `agentId`,
  // so no query built on them leaves the account.
  return ownerType === "team" ? { agentId, "triggeredBy.userId": ownerId } : { agentId };
}

/**
 * Gives null for a malformed id, an unknown id and a row outside the user's scope alike, so a
 * caller can't tell which of them it was. The scope is resolved first, so a request without a
 * signed-in user throws even when the id is malformed.
 */
export async function findOutboxRow(req: Request, id: string): Promise<OutboxRow | null> {
  const scope = await outboxFilterFor(req);
  return isRecordId(id) ? EmailOutbox.findOne({ ...scope, _id: id }).lean() : null;
}

export interface OutboxQuery {
  status?: string;
  source?: string;
  templateId?: string;
  limit?: number;
  skip?: number;
}

export async function listOutbox(req: Request, query: OutboxQuery) {
  const { status, source, templateId } = query;
  // Clamps to 1–200: a limit of 500 becomes 200, -5 becomes 1, and 0 or NaN becomes 50.
  const limit = Math.min(Math.max(query.limit || DEFAULT_PAGE_SIZE, 1), MAX_PAGE_SIZE);
  const skip = Math.min(Math.max(query.skip || 0, 0), MAX_SKIP);
  const filter = {
    ...(await outboxFilterFor(req)),
    ...(status && { status: status as OutboxStatus }),
    ...(source && { source }),
    ...(templateId && { templateId }),
  };
  // An id that can't be a record id matches no row, so the answer is an empty page and the
  // database isn't asked to cast it.
  if (templateId && !isRecordId(templateId)) return { items: [], total: 0, limit, skip };
  // `_id` breaks ties between rows created in the same millisecond. Without it their order could
  // change between two pages, and a row could show up twice or be skipped.
  const found = EmailOutbox.find(filter)
    .sort({ createdAt: -1, _id: -1 })
    .allowDiskUse(true)
    .skip(skip)
    .limit(limit);
  // The total ignores skip and limit, so a client can work out the number of pages. The two
  // queries run side by side, and a row inserted meanwhile may be in one result and not in the
  // other.
  const [items, total] = await Promise.all([
    readRows(found, {
      fields: mayEditFromList(req) ? undefined : SUMMARY,
      show: (rows: OutboxSummary<Types.ObjectId, Date>[]) => rows,
    }),
    EmailOutbox.countDocuments(filter),
  ]);
  return { items, total, limit, skip };
}

/** After the time limit of an attempt, a "sending" row was left by a process that ended. */
function isInFlight({ status, lastAttemptAt }: OutboxRow): boolean {
  // A row without `lastAttemptAt` counts from 1970, so its age exceeds the time limit and it isn't
  // taken for in flight.
  const ageMs = Date.now() - (lastAttemptAt?.getTime() ?? 0);
  return status === "sending" && ageMs <= LOOKUP_TIMEOUT_MS + settings().SMTP_TIMEOUT_MS;
}

/**
 * The order decides which reason the user gets: a system mail that was sent reports
 * EMAIL_ALREADY_SENT, not RETRY_NOT_AVAILABLE. The check for a running attempt comes last, because
 * it is the only refusal that waiting resolves.
 */
function assertRetryable(row: OutboxRow): void {
  if (row.status === "sent") throw conflict("EMAIL_ALREADY_SENT");
  if (row.kind === "system") throw conflict("RETRY_NOT_AVAILABLE");
  if (row.metadata.attachmentCount || row.metadata.delivery === "attachment") {
    throw conflict("RETRY_NEEDS_ATTACHMENT");
  }
  if (isInFlight(row)) throw sendInProgress();
}

/**
 * Rebuilds the mail from the stored row, except for the sender name, which comes from the account
 * as it is now. A row without `bodyText` gets its plain text from the HTML.
 */
async function payloadOf(row: OutboxRow): Promise<Payload> {
  const { templateKey, replyTo, to, cc, bcc, subject, body: html } = row;
  const fromName = viaName((await accountOf(row.agentId)).name);
  const text = row.bodyText || htmlToText(html);
  return { kind: "tenant", templateKey, fromName, replyTo, to, cc, bcc, subject, html, text };
}

/** Sends a stored mail again. It moves from the account's server to ours only when the user asks. */
export async function retry(
  req: Request,
  outboxId: string,
  transportOverride?: "system",
): Promise<SendResult> {
  const row = await findOutboxRow(req, outboxId);
  if (!row) {
    const message = "Kayıt bulunamadı / Outbox record not found or not accessible";
    throw new CodedError("OUTBOX_NOT_FOUND", message, 404);
  }
  assertRetryable(row);
  // A row that went through our server stays there, whatever the caller passes. For a row of the
  // account's own server the override counts, and without one it is undefined.
  const override = row.transport === "tenant" ? transportOverride : "system";
  const { transport, smtp } = await resolveTransport(row.agentId, override);
  // Only a "tenant" row can arrive here without an override. If its server is no longer the one
  // resolved, the user has to choose our server explicitly; the mail doesn't switch silently.
  if (transport === "system" && !override) throw conflict("RETRY_TRANSPORT_CHANGED");
  await assertDailyLimit(row.agentId, transport, countRecipients(row));

  // Records that the mail left the account's own server: a "tenant" row that now goes out by
  // "system" gets "tenant". If the transport is unchanged, the earlier value is kept.
  const fallbackFrom = transport === row.transport ? row.fallbackFrom : "tenant";
  const result = await deliverTenantMail({
    row: { ...row, fallbackFrom },
    smtp,
    payload: await payloadOf(row),
    failureAudit: { req, meta: { retry: true } },
  });
  // Reached only when the delivery didn't throw; for a failure, the `failureAudit` above is handed
  // to the delivery. `row` was read before this attempt, so a stored count of 1 is logged as 2.
  await auditMail(ACTIONS.EMAIL_RETRIED, row, {
    req,
    meta: { attemptCount: row.attemptCount + 1, transport, fallbackFrom: fallbackFrom ?? null },
  });
  return result;
}
