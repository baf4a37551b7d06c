/** The steps that all six shares have in common: protect the item by link or by password, then mail it. */
import { stat } from "node:fs/promises";
import type { ShareResponse } from "@quorvex/contracts/api/emails";
import type { MailContext, OutboxMetadata } from "@quorvex/contracts/mail";
import { callerId } from "../../../core/access/signedInRequest.ts";
import type { DeliveryNote } from "../../../core/mail/templates/deliveryNote.ts";
import type { TenantTemplate } from "../../../core/mail/templates/render.ts";
import { sendTenant } from "../../../core/mail/tenantMail.ts";
import { cleanDraft } from "../../../core/mail/userContent.ts";
import type { Attachment } from "../../../core/mail/transports/transport.ts";
import { inPrivateFolder, writePrivate } from "../../../platform/privateFolder.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Refused } from "../../../platform/requests/refused.ts";
import { attachmentPassword, PW_LABEL } from "../../publicLinks/attachmentPassword.ts";
import { employeeMethods } from "../../publicLinks/factors.ts";
import {
  createLinkFor,
  type LinkTarget,
  type Protectable,
} from "../../publicLinks/shareTargets.ts";
import { encryptAttachment } from "./encryptAttachment.ts";
import { contextWithoutSecrets, type Parties } from "./shareContext.ts";
import { type ShareRequest, thrown } from "./shareRequest.ts";

/** A stored file is a stream, as it can be large. */
type SharedPdf = { filename: string } & (
  | { buffer: Buffer }
  | { stream: AsyncIterable<Uint8Array> }
);

export interface Share {
  target: LinkTarget & Protectable;
  parties: Parties;
  /** The values of `{{documentTitle}}` and `{{documentType}}`. */
  document: { title: string; type: string };
  template: TenantTemplate;
  source: string;
  metadata: OutboxMetadata;
  /** Stores what a link will show. Called before the link is made. */
  storeForLink?(): Promise<unknown>;
  /** The unencrypted PDF. Called only for an attachment, once its password is known, with the account that prints. */
  makePdf(account: AnyId): Promise<SharedPdf>;
}

interface PreparedDelivery {
  deliveryNote: DeliveryNote;
  link?: { id: string; url: string };
  attachments?: Attachment[];
}

async function prepareLink(request: ShareRequest, share: Share): Promise<PreparedDelivery> {
  const { req, protection, body } = request;
  const { target } = share;
  await share.storeForLink?.();
  const choices = { channel: "email", protection, createdBy: callerId(req) } as const;
  const { url, link } = await createLinkFor(target, choices);
  const factor = link.factor.type;
  return {
    link: { id: String(link._id), url },
    deliveryNote: {
      delivery: "link",
      url,
      includeUrl: !body.includes("{{documentLink}}"),
      ...(factor === "employee"
        ? { isEmployee: true, methods: employeeMethods(target.employee) }
        : { factorLabel: PW_LABEL[factor].en }),
    },
  };
}

/** Both PDFs are in `folder`, which must exist until the mail has left. */
async function prepareAttachment(
  request: ShareRequest,
  share: Share,
  folder: string,
): Promise<PreparedDelivery> {
  const { passwordMethod: method, protection } = request;
  const secret = attachmentPassword(share.target, { method, protection });
  if (secret instanceof Refused) throw thrown(secret);
  const account = accountOf(request, share);
  const { filename, ...pdf } = await share.makePdf(account);
  const content = "stream" in pdf ? pdf.stream : pdf.buffer;
  const path = await encryptAttachment(
    await writePrivate(folder, "original.pdf", content),
    secret.password,
    account,
  );
  const { size } = await stat(path);
  return {
    attachments: [{ filename, path, size, contentType: "application/pdf" }],
    deliveryNote: { delivery: "attachment", passwordLabel: secret.label.en },
  };
}

const accountOf = ({ req }: ShareRequest, { target }: Share): AnyId =>
  target.agentId ?? callerId(req);

function contextOf({ parties, document }: Share, link = ""): MailContext {
  return { ...contextWithoutSecrets(parties), document: { ...document, link } };
}

async function sendPrepared(
  request: ShareRequest,
  share: Share,
  { link, attachments, deliveryNote }: PreparedDelivery,
): Promise<ShareResponse> {
  const { req, delivery, subject, templateId, templateTitle, transportOverride } = request;
  const result = await sendTenant({
    req,
    ...request.recipients,
    template: share.template,
    subject,
    bodyHtml: request.body,
    context: contextOf(share, link?.url),
    deliveryNote,
    attachments,
    source: share.source,
    metadata: { ...share.metadata, delivery, linkId: link?.id ?? null },
    templateId,
    templateTitle,
    transportOverride,
  });
  return { success: true, delivery, ...result };
}

/** A link stays valid when the send then fails, so that the mail can be retried from the outbox. */
export async function sendShare(request: ShareRequest, share: Share): Promise<ShareResponse> {
  // A text that can't be sent is refused before there is a link.
  const filling = { account: accountOf(request, share), context: contextOf(share) };
  await cleanDraft(request.body, { ...filling, now: new Date() });
  if (request.delivery === "link") {
    return sendPrepared(request, share, await prepareLink(request, share));
  }
  return inPrivateFolder(async (folder) =>
    sendPrepared(request, share, await prepareAttachment(request, share, folder)),
  );
}
