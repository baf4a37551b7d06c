/** Proves SMTP settings by sending the owner a mail through them. Only settings that pass are saved. */
import type { SmtpErrorCode } from "@quorvex/contracts/mail";
import type { Request } from "express";
import type { Types } from "mongoose";
import type { Actor } from "../../../core/audit/actor.ts";
import { ACTIONS } from "../../../core/audit/auditLog.ts";
import { markFailed, markSent } from "../../../core/mail/deliver.ts";
import { accountOf } from "../../../core/mail/sender.ts";
import { render } from "../../../core/mail/templates/render.ts";
import { mapSmtpError, messageFor } from "../../../core/mail/transports/smtpErrors.ts";
import { verifyAndSend } from "../../../core/mail/transports/tenantTransport.ts";
import type { Payload } from "../../../core/mail/transports/transport.ts";
import { CodedError } from "../../../platform/codedError.ts";
import { EmailOutbox } from "../../../records/core/emailOutbox.ts";
import {
  storedPassword,
  TenantSmtp,
  type TenantSmtpRow,
} from "../../../records/core/tenantSmtp.ts";
import { normalizeDraft, type SmtpBody } from "./smtpDraft.ts";
import { auditSmtp, saveDraft } from "./smtpStore.ts";

/** The settings are at fault, not the server: answered with 400 instead of 502. */
const WRONG_SETTINGS: ReadonlySet<SmtpErrorCode> = new Set([
  "SMTP_DNS",
  "SMTP_PRIVATE_ADDRESS",
] as const);

/**
 * Renders the test mail and records it in the outbox before anything is sent. The row starts as
 * `sending` with one attempt counted, so the caller must close it through `rowId` with `markSent`
 * or `markFailed`.
 */
async function prepareTestMail(
  { agentId, ownerId, ownerType, ownerName, ownerEmail }: Actor,
  host: string,
  testedAt: Date,
): Promise<{ rowId: Types.ObjectId; payload: Payload }> {
  const account = await accountOf(agentId);
  const mail = render("smtp-test", { accountName: account.name, host, testedAt });
  const to = [{ email: ownerEmail }];
  // Shared by the outbox row and the payload, so both carry the same kind and template key.
  const identity = { kind: "system", templateKey: "smtp-test" } as const;
  const row = await EmailOutbox.create({
    ...identity,
    agentId,
    to,
    subject: mail.subject,
    transport: "tenant",
    contextSnapshot: { vars: { host } },
    status: "sending",
    provider: "tenant-smtp",
    attemptCount: 1,
    lastAttemptAt: testedAt,
    source: "mail.smtp-test",
    triggeredBy: { userId: ownerId, userType: ownerType, userName: ownerName },
  });
  return { rowId: row._id, payload: { ...identity, to, cc: [], bcc: [], ...mail } };
}

/**
 * Merges the body with the stored settings, mails the owner through the result and saves it only
 * after that worked. An empty body therefore tests what is stored. A failure is recorded first and
 * then thrown as a `CodedError`.
 */
export async function testTenantSmtp(
  req: Request,
  actor: Actor,
  body: SmtpBody,
): Promise<TenantSmtpRow> {
  const stored = await TenantSmtp.findOne({ agentId: actor.agentId }).lean();
  // Throws on an invalid draft before the outbox row is created, so such a request counts as no
  // attempt to send.
  const { fields, password: newPassword } = normalizeDraft(body, stored);
  // `normalizeDraft` has already refused a changed login without a new password, so a stored
  // password is used only with the login it was stored for.
  const password = newPassword ?? storedPassword(stored);
  const { host, port } = fields;
  const testedAt = new Date();
  const { rowId, payload } = await prepareTestMail(actor, host, testedAt);

  try {
    await markSent(rowId, await verifyAndSend(fields, password, payload));
  } catch (error) {
    const code = mapSmtpError(error);
    const message = messageFor(code);
    await markFailed(rowId, code);
    const lastTest = { at: testedAt, ok: false, code, message };
    // Sets `lastTest` alone, so the failed draft never replaces working settings. Without an
    // upsert, an account that has no record yet doesn't get one from a failed test.
    await TenantSmtp.updateOne({ agentId: actor.agentId }, { $set: { lastTest } });
    const meta = { ok: false, code, port };
    // Names the tested host, which can differ from the stored one. The id is undefined if nothing
    // is stored yet.
    await auditSmtp(req, ACTIONS.MAIL_SMTP_TESTED, { _id: stored?._id, host }, meta);
    // For example, `SMTP_DNS` answers 400, while `SMTP_AUTH` isn't in the set and answers 502.
    throw new CodedError(code, message, WRONG_SETTINGS.has(code) ? 400 : 502);
  }
  // Always with the tested password: another request may have stored a different one meanwhile.
  const { smtp } = await saveDraft(actor, () => ({ fields, password }), testedAt);
  await auditSmtp(req, ACTIONS.MAIL_SMTP_TESTED, smtp, { ok: true, port });
  return smtp;
}
