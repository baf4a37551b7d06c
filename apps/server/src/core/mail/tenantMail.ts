/** Sends users' mails: shares and saved drafts. From and Reply-To never come from the request. */
import type { MailContext, OutboxMetadata, SendResult } from "@quorvex/contracts/mail";
import type { Request } from "express";
import { CodedError } from "../../platform/codedError.ts";
import { type AnyId, isRecordId } from "../../platform/database/recordId.ts";
import { EmailOutbox, type OutboxRow } from "../../records/core/emailOutbox.ts";
import { EmailTemplates } from "../../records/documents/emailTemplates.ts";
import type { Actor } from "../audit/actor.ts";
import { ACTIONS } from "../audit/auditLog.ts";
import { assertDailyLimit } from "./dailyLimit.ts";
import { auditMail } from "./deliver.ts";
import {
  checkRecipients,
  countRecipients,
  normalizeLists,
  onlySender,
  type RawRecipients,
  type Recipients,
} from "./recipients.ts";
import { accountOf, mailActorOf, viaName } from "./sender.ts";
import type { DeliveryNote } from "./templates/deliveryNote.ts";
import { type RenderedMail, renderTenant, type TenantTemplate } from "./templates/render.ts";
import { deliverTenantMail, resolveTransport } from "./tenantServer.ts";
import type { Attachment } from "./transports/transport.ts";
import { resolveBody, resolveSubject, snapshotOf } from "./userContent.ts";

/**
 * Everything one send needs; the three inherited recipient lists are raw until `recipientsOf` has
 * normalised and checked them.
 */
export interface TenantMail extends RawRecipients {
  req: Request;
  template: TenantTemplate;
  /** Both as the user wrote them, with `{{variables}}`. */
  subject: string;
  bodyHtml: string;
  /**
   * Values for the `{{variables}}` in subject and body. `sendTenant` fills in `sender` from the
   * signed-in actor when the caller gives none.
   */
  context?: MailContext;
  deliveryNote?: DeliveryNote;
  attachments?: Attachment[];
  /** The feature that sends the mail, such as "documents.share". */
  source: string;
  metadata?: OutboxMetadata;
  /**
   * Sends through the system's server even when the account's own one is usable; the outbox row
   * then records that in `fallbackFrom`.
   */
  transportOverride?: "system";
  /** The saved draft that the user started from. */
  templateId?: AnyId;
  templateTitle?: string;
  /** Allow only the sender's own address. */
  senderOnly?: boolean;
}

/**
 * Narrows the lists before testing them, so the checks see the recipients that will really be
 * used. A mail with only Cc or Bcc is refused too, because `to` must hold at least one address.
 */
function recipientsOf(mail: TenantMail, actor: Actor): Recipients {
  const given = normalizeLists(mail);
  const lists = mail.senderOnly ? onlySender(actor.ownerEmail, given) : given;
  if (lists.to.length === 0) {
    throw new CodedError(
      "EMAIL_RECIPIENT_INVALID",
      "En az bir alıcı gerekli / At least one recipient is required",
      400,
    );
  }
  return checkRecipients(lists);
}

async function compose(
  mail: TenantMail,
  account: AnyId,
  context: MailContext,
  names: { accountName: string; senderName: string },
): Promise<RenderedMail> {
  // Subject and body share one instant, so a variable that depends on the time can't differ
  // between them.
  const now = new Date();
  return renderTenant(mail.template, {
    subject: resolveSubject(mail.subject, context, now),
    bodyHtml: (await resolveBody(mail.bodyHtml, { account, context, now })) || "&nbsp;",
    bodyHtmlClean: true,
    deliveryNote: mail.deliveryNote,
    ...names,
  });
}

/**
 * Reads the template, source and fallback from the stored row, so the audit entry agrees with the
 * outbox. Only the attachment count comes from the mail itself.
 */
function auditSent({ req, attachments = [] }: TenantMail, row: OutboxRow, result: SendResult) {
  return auditMail(ACTIONS.EMAIL_SENT, row, {
    req,
    meta: {
      templateId: row.templateId ?? null,
      templateKey: row.templateKey,
      recipientCount: countRecipients(row),
      source: row.source,
      transport: result.transport,
      fallbackFrom: row.fallbackFrom ?? null,
      providerMessageId: result.providerMessageId,
      attachmentCount: attachments.length,
    },
  });
}

/** Every refusal is thrown before a row is written; only a `DeliveryError` leaves one behind. */
export async function sendTenant(mail: TenantMail): Promise<SendResult> {
  const { req, template: templateKey, source, attachments = [] } = mail;
  // A plain `Error`, not a `CodedError`: a missing source is a mistake in the calling code, not
  // something the user can correct.
  if (!source) throw new Error("sendTenant: source required");
  const actor = await mailActorOf(req);
  const { agentId, ownerName: name, ownerEmail: email } = actor;
  const recipients = recipientsOf(mail, actor);
  // Affects only the variables in the text. The reply address and the sender's name below still
  // come from the actor and the account, even if the caller passes another `sender`.
  const context = { ...mail.context, sender: mail.context?.sender ?? { name, email } };
  const account = await accountOf(agentId);
  const names = { accountName: account.name, senderName: name };
  const rendered = await compose(mail, agentId, context, names);

  // `natural` differs from `transport` only when the override passes over a usable server: then
  // they are "tenant" and "system", and `fallbackFrom` becomes "tenant". Without a usable server
  // both are "system" and it stays undefined.
  const { transport, natural, smtp } = await resolveTransport(agentId, mail.transportOverride);
  // Needs the chosen transport, so it can't move above `resolveTransport`.
  await assertDailyLimit(agentId, transport, countRecipients(recipients));
  // The row is created before delivery, which takes it as input. In its metadata, the real
  // attachment count replaces a caller's value of the same name, but is left out when there are no
  // attachments.
  const created = await EmailOutbox.create({
    agentId,
    ...recipients,
    replyTo: email,
    subject: rendered.subject,
    body: rendered.html,
    bodyText: rendered.text,
    templateId: mail.templateId,
    templateTitle: mail.templateTitle,
    kind: "tenant",
    transport,
    templateKey,
    fallbackFrom: natural === transport ? undefined : "tenant",
    contextSnapshot: snapshotOf(context),
    source,
    triggeredBy: { userId: actor.ownerId, userType: actor.ownerType, userName: name },
    metadata: {
      ...mail.metadata,
      ...(attachments.length > 0 && { attachmentCount: attachments.length }),
    },
  });
  const row = created.toObject();

  const sender = { fromName: viaName(account.name), replyTo: email };
  // `smtp` is null for the system transport, so `deliverTenantMail` then leaves the failure count
  // of the account's server alone.
  const result = await deliverTenantMail({
    row,
    smtp,
    payload: { kind: "tenant", templateKey, ...sender, ...recipients, ...rendered, attachments },
    failureAudit: { req, meta: { source, templateKey } },
  });
  // Reached only after a successful delivery; a failure throws above, with `failureAudit` holding
  // the details for its own entry.
  await auditSent(mail, row, result);
  return result;
}

export interface DraftMail extends RawRecipients, Pick<TenantMail, "req" | "context" | "metadata"> {
  templateId: string;
  source?: string;
}

/** Sends a saved draft to the sender's own address. Any member may use any draft of the account. */
export async function sendFromDraft({ templateId, ...mail }: DraftMail): Promise<SendResult> {
  const { agentId } = await mailActorOf(mail.req);
  // The id is checked first, so malformed text never reaches the query. The filter includes the
  // account, so another account's draft gives the same 404 as one that doesn't exist.
  const draft =
    isRecordId(templateId) && (await EmailTemplates.findOne({ _id: templateId, agentId }).lean());
  if (!draft) {
    throw new CodedError(
      "EMAIL_TEMPLATE_NOT_FOUND",
      "E-posta şablonu bulunamadı / Email template not found or not accessible",
      404,
    );
  }
  // The fixed fields come after the spread, so nothing in `mail` can replace the draft's content
  // or lift `senderOnly`. An empty `source` also gets the default, which `sendTenant` would
  // otherwise refuse.
  return sendTenant({
    ...mail,
    template: "compose",
    subject: draft.subject,
    bodyHtml: draft.body,
    source: mail.source || "manual.compose",
    templateId: draft._id,
    templateTitle: draft.title,
    senderOnly: true,
  });
}
