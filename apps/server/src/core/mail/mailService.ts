/**
 * The one way in which mail leaves the server. Every mail has its row in the outbox and in the audit log;
 * neither has the text, nor the links and codes that the mail exists to bring.
 */
import type { Request } from "express";
import type { Types } from "mongoose";
import { ACTIONS, auditLog } from "../audit/auditLog.ts";
import { CodedError } from "../../platform/codedError.ts";
import { codeOf, logFor, messageOf } from "../../platform/log.ts";
import { EmailOutbox, type OutboxMail } from "../../records/core/emailOutbox.ts";
import { teamReadModel } from "../../records/readModels.ts";
import {
  publicVars,
  render,
  type RenderedMail,
  type SystemMailVars,
  type SystemTemplate,
} from "./systemTemplates.ts";
import { sendThroughSystem } from "./systemTransport.ts";

export interface MailAccount {
  model: "Users" | "Teams";
  id: Types.ObjectId | string;
}

export interface SystemMail<Key extends SystemTemplate = SystemTemplate> {
  template: Key;
  /** One address. */
  to: string | undefined;
  vars: SystemMailVars[Key];
  /** Whose mail it is. */
  account: MailAccount;
  /** The feature that sends it, such as "auth.password-reset". */
  source: string;
  /** For the audit log. */
  req?: Request;
}

export interface Delivery {
  outboxId: string;
  status: "sent";
  transport: "system";
  providerMessageId: string;
}

/** A mail with its outbox row, for as long as it takes to send it. */
interface Parcel {
  row: OutboxMail;
  mail: RenderedMail;
  req?: Request;
}

const RETRY_MS = 30_000;
const log = logFor("MailService");

async function ownerOf({ model, id }: MailAccount): Promise<Types.ObjectId | string> {
  if (model === "Users") return id;
  const member = await teamReadModel().findById(id, { agentId: 1 }).lean();
  return member?.agentId ?? id;
}

/** A server's answer may quote the mail and a link with it: only its codes are kept. */
function describeFailure(error: unknown): string {
  const { code, responseCode } = error as { code?: string; responseCode?: number };
  return responseCode ? `${code} ${responseCode}` : messageOf(error).slice(0, 300);
}

async function audit({ row, req }: Parcel, action: string, errorMessage?: string): Promise<void> {
  await auditLog({
    req,
    action,
    actorIdOverride: row.triggeredBy.userId,
    agentId: row.agentId,
    entity: { type: "Email", id: row._id, name: row.subject },
    meta: {
      outboxId: row._id,
      templateKey: row.templateKey,
      kind: row.kind,
      source: row.source,
      recipientCount: row.to.length,
      ...(errorMessage !== undefined && { errorMessage }),
    },
  });
}

/** The row only tells what happened to the mail; a row that can't be changed must not change that. */
async function note(row: OutboxMail, change: Partial<OutboxMail>): Promise<void> {
  try {
    await EmailOutbox.updateOne({ _id: row._id }, { $set: change });
  } catch (error) {
    log.error(`outbox ${row._id.toHexString()} not updated:`, error);
  }
}

async function deliver(parcel: Parcel, attemptCount: number): Promise<Delivery> {
  const { row, mail } = parcel;
  await note(row, { status: "sending", attemptCount, lastAttemptAt: new Date(), errorMessage: "" });
  let providerMessageId: string;
  try {
    providerMessageId = await sendThroughSystem(row.to[0]?.email ?? "", mail);
  } catch (error) {
    const errorMessage = describeFailure(error);
    await note(row, { status: "failed", failedAt: new Date(), errorMessage });
    await audit(parcel, ACTIONS.EMAIL_FAILED, errorMessage);
    throw new CodedError(
      "EMAIL_SEND_FAILED",
      "E-posta gönderilemedi / The e-mail could not be sent",
      502,
    );
  }
  await note(row, { status: "sent", sentAt: new Date(), providerMessageId });
  await audit(parcel, ACTIONS.EMAIL_SENT);
  return {
    outboxId: row._id.toHexString(),
    status: "sent",
    transport: "system",
    providerMessageId,
  };
}

/** The text is in memory only, so a process that ends sooner takes the second attempt with it. */
function deliverOnceMore(parcel: Parcel): void {
  const { templateKey, _id } = parcel.row;
  const retry = async (): Promise<void> => {
    try {
      await deliver(parcel, 2);
    } catch {
      log.warn(`system mail ${templateKey} failed twice (outbox ${_id.toHexString()})`);
    }
  };
  setTimeout(() => void retry(), RETRY_MS).unref();
}

/**
 * Sends a mail whose words come from the program alone, and resolves once the mail server has taken it.
 * When that fails, the caller learns it at once and the same mail is tried once more by itself.
 */
export async function sendSystem<Key extends SystemTemplate>({
  template,
  to,
  vars,
  account,
  source,
  req,
}: SystemMail<Key>): Promise<Delivery> {
  if (!account?.id) throw new CodedError("MAIL_ACCOUNT_REQUIRED", "sendSystem: account required");
  const mail = render(template, vars);
  const email = to?.trim();
  if (!email) throw new CodedError("EMAIL_RECIPIENT_INVALID", "sendSystem: no recipient");
  const row = await EmailOutbox.create({
    agentId: await ownerOf(account),
    to: [{ email }],
    subject: mail.subject,
    kind: "system",
    transport: "system",
    templateKey: template,
    contextSnapshot: { vars: publicVars(template, vars), account },
    source,
    triggeredBy: { userId: account.id, userType: "system", userName: "Quorvex" },
  });
  const parcel = { row: row.toObject(), mail, req };
  try {
    return await deliver(parcel, 1);
  } catch (error) {
    deliverOnceMore(parcel);
    throw error;
  }
}

/** Sends it after the current answer, whose request never fails for a mail. */
export function sendSystemLater<Key extends SystemTemplate>(mail: SystemMail<Key>): void {
  setImmediate(() => {
    sendSystem(mail).catch((error: unknown) => {
      log.warn(`system mail ${mail.template} not sent: ${codeOf(error)}`);
    });
  });
}
