/*
 * Answers the outbox routes and the sending of a saved draft to oneself. The handlers reduce
 * request values to plain texts, numbers and records, then leave the work to the mail services,
 * which get the request itself to know the caller. Errors thrown on the way are answered by
 * `mailHandler`.
 */
import type { emailsApi } from "@quorvex/contracts/api/emails";
import { findOutboxRow, listOutbox, retry } from "../../core/mail/outbox.ts";
import { sendFromDraft } from "../../core/mail/tenantMail.ts";
import { refusedInWords } from "../../platform/requests/refused.ts";
import { refuseLargeValue } from "../../platform/limits/textLimits.ts";
import { mailHandler } from "./mailHandler.ts";
import { transportOverrideOf } from "./requestFields.ts";
import { textIn } from "../../platform/requests/texts.ts";

const MAX_SOURCE_LENGTH = 60;

export const listEmails = mailHandler<typeof emailsApi.list>("/emails list", async (req, res) => {
  const { status, source, templateId, limit, skip } = req.query;
  // A missing or unreadable `limit` or `skip` becomes NaN here, and the outbox settles the range:
  // without a limit it uses 50, and 1000 becomes 200.
  const page = await listOutbox(req, {
    status: textIn(status),
    source: textIn(source),
    templateId: textIn(templateId),
    limit: Number.parseInt(textIn(limit), 10),
    skip: Number.parseInt(textIn(skip), 10),
  });
  return res.json({ success: true, ...page });
});

export const getEmail = mailHandler<typeof emailsApi.get>("/emails get", async (req, res) => {
  const item = await findOutboxRow(req, req.params.id);
  if (!item) return refusedInWords(404, "Outbox kayıt bulunamadı");
  return res.json({ success: true, item });
});

export const retryEmail = mailHandler<typeof emailsApi.retry>("/emails retry", async (req, res) => {
  // Anything but "system" arrives as undefined, so a mail changes its transport only on an
  // explicit request.
  const result = await retry(req, req.params.id, transportOverrideOf(req.body.transportOverride));
  return res.json({ success: true, ...result });
});

/** The mail service checks the type of each value that it reads from such a record. */
function recordField(value: unknown): Record<string, never> {
  // `typeof null` is "object" too, but spreading null gives an empty record, so it needs no check
  // of its own.
  return typeof value === "object" && !Array.isArray(value) ? { ...value } : {};
}

export const sendDraftToSelf = mailHandler<typeof emailsApi.sendFromTemplate>(
  "/emails template",
  async (req, res) => {
    const { to, cc, bcc, context, metadata, source } = req.body;
    // Checked before the send, so metadata that is too large is refused without creating an outbox
    // row.
    const tooLarge = refuseLargeValue("metadata", metadata);
    if (tooLarge) return tooLarge;
    const result = await sendFromDraft({
      req,
      templateId: req.params.templateId,
      to,
      cc,
      bcc,
      context: recordField(context),
      metadata: recordField(metadata),
      source: textIn(source).slice(0, MAX_SOURCE_LENGTH),
    });
    return res.json({ success: true, ...result });
  },
);
