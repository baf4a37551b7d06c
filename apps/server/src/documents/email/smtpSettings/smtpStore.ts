/** Saves an account's SMTP settings, and shows them without the password. */
import type { SmtpSettings, SmtpStatus } from "@quorvex/contracts/mail";
import type { Request } from "express";
import type { Types } from "mongoose";
import type { Actor } from "../../../core/audit/actor.ts";
import { type AuditEntry, auditLog } from "../../../core/audit/auditLog.ts";
import { drop } from "../../../core/mail/transports/tenantTransport.ts";
import { retryDuplicate, retryOvertaken } from "../../../platform/database/connection.ts";
import {
  sealPassword,
  storedPassword,
  TenantSmtp,
  type TenantSmtpRow,
} from "../../../records/core/tenantSmtp.ts";
import { LOGIN_FIELDS, type SmtpDraft } from "./smtpDraft.ts";

/** A change of one of these, or of the password, needs a new connection test. */
const CORE = [...LOGIN_FIELDS, "fromEmail"] as const;

/**
 * The order of the checks decides: a row with both needsAttention set and enabled off shows
 * "attention", and verified matters only once the other two have passed.
 */
function statusLabel({ needsAttention, enabled, verified }: TenantSmtpRow): SmtpStatus {
  if (needsAttention) return "attention";
  if (!enabled) return "off";
  return verified ? "active" : "pending";
}

/**
 * Names its fields one by one instead of spreading the row, so the sealed password stays on the
 * server and appears only as hasPassword. A field added to the row reaches the client only when it
 * is added here too.
 */
export function toClient(smtp: TenantSmtpRow): SmtpSettings<Date> {
  return {
    enabled: smtp.enabled,
    verified: smtp.verified,
    needsAttention: smtp.needsAttention,
    status: statusLabel(smtp),
    host: smtp.host,
    port: smtp.port,
    security: smtp.security,
    username: smtp.username,
    hasPassword: Boolean(smtp.passwordEnc),
    fromEmail: smtp.fromEmail,
    fromName: smtp.fromName,
    replyTo: smtp.replyTo,
    lastTest: smtp.lastTest?.at ? smtp.lastTest : null,
  };
}

export interface SavedSmtp {
  smtp: TenantSmtpRow;
  coreChanged: boolean;
  /**
   * True whenever the draft brought a password, even the one already stored. Saving the same
   * password again therefore gives passwordChanged true and leaves coreChanged to the other
   * fields.
   */
  passwordChanged: boolean;
  enabledChanged: boolean;
}

/**
 * `draftFor` gets the stored record, and is asked again if another request saved in between.
 * `passedTestAt` marks the draft as verified by a connection test.
 */
export function saveDraft(
  { agentId, ownerId }: Actor,
  draftFor: (stored: TenantSmtpRow | null) => SmtpDraft,
  passedTestAt?: Date,
): Promise<SavedSmtp> {
  async function save(): Promise<SavedSmtp> {
    const stored = await TenantSmtp.findOne({ agentId });
    const { fields, password } = draftFor(stored);
    const record = stored ?? new TenantSmtp({ agentId });
    // Both comparisons have to run before record.set, which overwrites the old values they compare
    // with. On a first save they compare with a fresh, unsaved document.
    const enabledChanged = fields.enabled !== record.enabled;
    const coreChanged =
      CORE.some((name) => fields[name] !== record[name]) ||
      (password !== null && password !== storedPassword(record));

    record.set({ ...fields, updatedBy: { userId: ownerId, at: new Date() } });
    // A null password means "keep the stored one", so the sealed value is left untouched.
    if (password !== null) record.passwordEnc = sealPassword(record, password);
    // A passed test outranks coreChanged: a draft with a new host that has just been tested is
    // stored as verified. With neither a test nor a core change, verified keeps its stored value.
    if (passedTestAt) {
      const lastTest = { at: passedTestAt, ok: true, code: "", message: "" };
      record.set({ verified: true, failCount: 0, needsAttention: false, lastTest });
    } else if (coreChanged) {
      record.verified = false;
    }
    const smtp = (await record.save()).toObject();
    // Runs only after the save has succeeded, since a save that throws leaves the function before
    // this line.
    drop(agentId);
    return { smtp, coreChanged, enabledChanged, passwordChanged: password !== null };
  }
  // save can be run again from its start because it reads the record anew and keeps nothing
  // between runs.
  return retryDuplicate(() => retryOvertaken(save));
}

export function auditSmtp(
  req: Request,
  action: AuditEntry["action"],
  { _id, host }: { _id?: Types.ObjectId; host: string },
  meta?: AuditEntry["meta"],
): Promise<void> {
  // The caller's meta is spread last, so a host given there replaces the one taken from the
  // settings.
  const entity = { type: "TenantSmtp", id: _id, name: host };
  return auditLog({ req, action, entity, meta: { host, ...meta } });
}
