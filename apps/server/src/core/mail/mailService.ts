/**
 * Sends the system's own mails; users' mails are in `tenantMail.ts`. Every mail gets an outbox row and
 * an audit entry. Neither holds a system mail's body, nor the link or code that the mail delivers.
 */
import type { ContextSnapshot, RecipientsInput, SendResult } from "@quorvex/contracts/mail";
import type { Request } from "express";
import { inBackground } from "../../platform/afterAnswer.ts";
import { CodedError } from "../../platform/codedError.ts";
import { codeOf } from "../../platform/log.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { EmailOutbox, type OutboxRow } from "../../records/core/emailOutbox.ts";
import { teamReadModel } from "../../records/readModels.ts";
import { ACTIONS } from "../audit/auditLog.ts";
import { auditMail, deliver, mailLog } from "./deliver.ts";
import { checkRecipients, normalizeLists } from "./recipients.ts";
import {
  render,
  secretVars,
  type SystemMailVars,
  type SystemTemplate,
} from "./templates/render.ts";
import type { Payload } from "./transports/transport.ts";

export type { SystemMailVars, SystemTemplate };

export interface MailAccount {
  model: "Users" | "Teams" | "MobileAccount";
  id: AnyId;
}

export interface SystemMail<Key extends SystemTemplate = SystemTemplate> {
  template: Key;
  to: RecipientsInput | undefined;
  vars: SystemMailVars[Key];
  /** The account that the outbox row and the audit entry belong to. */
  account: MailAccount;
  /** The feature that sends the mail, such as "auth.password-reset". */
  source?: string;
  /** For the audit log. */
  req?: Request;
}

const RETRY_DELAY_MS = 30_000;

async function ownerOf({ model, id }: MailAccount): Promise<AnyId> {
  if (model !== "Teams") return id;
  const member = await teamReadModel().findById(id, { agentId: 1 }).lean();
  return member?.agentId ?? id;
}

/** The variables that may be stored: single values that aren't secret. */
function snapshotVars(template: SystemTemplate, vars: object): ContextSnapshot<Date>["vars"] {
  const secret = secretVars(template);
  const isSingleValue = (value: unknown): boolean =>
    ["string", "number", "boolean"].includes(typeof value) || value instanceof Date;
  return Object.fromEntries(
    Object.entries(vars).filter(([name, value]) => !secret.includes(name) && isSingleValue(value)),
  );
}

async function attempt(row: OutboxRow, payload: Payload, req?: Request): Promise<SendResult> {
  const { agentId, templateKey, source } = row;
  const actor = { req, actorIdOverride: row.triggeredBy.userId, agentId };
  const meta = { templateKey, kind: "system" };
  const result = await deliver({ row, payload, smtp: null, failureAudit: { ...actor, meta } });
  await auditMail(ACTIONS.EMAIL_SENT, row, {
    ...actor,
    meta: { ...meta, recipientCount: row.to.length, source },
  });
  return result;
}

/** The retries that wait for their time. The mails' bodies exist only in memory. */
const waiting = new Map<NodeJS.Timeout, () => void>();

function scheduleRetry(row: OutboxRow, payload: Payload, req?: Request): void {
  const retry = (): void => {
    waiting.delete(timer);
    inBackground(
      () => attempt({ ...row, attemptCount: 1 }, payload, req),
      () => {
        const id = row._id.toHexString();
        mailLog.warn(`system mail ${row.templateKey} failed twice (outbox ${id})`);
      },
    );
  };
  const timer = setTimeout(retry, RETRY_DELAY_MS).unref();
  waiting.set(timer, retry);
}

/** For a process that stops: starts every waiting retry now. */
export function sendWaitingMails(): void {
  for (const [timer, retry] of waiting) {
    clearTimeout(timer);
    retry();
  }
}

/**
 * Resolves once the mail server has accepted the mail. A failure is thrown at once, and the same mail
 * is retried once, 30 seconds later.
 */
export async function sendSystem<Key extends SystemTemplate>({
  template,
  to,
  vars,
  account,
  source,
  req,
}: SystemMail<Key>): Promise<SendResult> {
  if (!account?.id) throw new CodedError("MAIL_ACCOUNT_REQUIRED", "sendSystem: account required");
  const mail = render(template, vars);
  const recipients = checkRecipients(normalizeLists({ to }));
  if (recipients.to.length === 0) {
    throw new CodedError("EMAIL_RECIPIENT_INVALID", "sendSystem: no recipient");
  }
  const created = await EmailOutbox.create({
    agentId: await ownerOf(account),
    to: recipients.to,
    subject: mail.subject,
    kind: "system",
    transport: "system",
    templateKey: template,
    contextSnapshot: {
      vars: snapshotVars(template, vars),
      account: { model: account.model, id: String(account.id) },
    },
    source: source || `system.${template}`,
    triggeredBy: { userId: account.id, userType: "system", userName: "Quorvex" },
  });
  const row = created.toObject();
  const payload: Payload = {
    kind: "system",
    templateKey: template,
    fromName: "Quorvex",
    ...recipients,
    ...mail,
  };
  try {
    return await attempt(row, payload, req);
  } catch (error) {
    scheduleRetry(row, payload, req);
    throw error;
  }
}

/** Sends the mail after the caller has gone on. A failure is only logged. */
export function sendSystemLater<Key extends SystemTemplate>(mail: SystemMail<Key>): void {
  inBackground(
    () => sendSystem(mail),
    (error) => mailLog.warn(`system mail ${mail.template} not sent: ${codeOf(error)}`),
  );
}
