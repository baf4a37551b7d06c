/** Collection `tenantsmtp`: an account's own SMTP server, at most one for each account. */
import type { SmtpFields, SmtpTestOutcome } from "@quorvex/contracts/mail";
import mongoose, { Schema, type Types } from "mongoose";
import { readField, sealField } from "../../platform/secretBox.ts";
import { subRecord } from "../subRecord.ts";
import { recordSchema } from "../recordSchema.ts";

export interface TenantSmtpRow extends SmtpFields {
  _id: Types.ObjectId;
  agentId: Types.ObjectId;
  /** Reserved for a server per company; never set. */
  companyId: Types.ObjectId | null;
  /** The last test passed, and the server, credentials and sender address haven't changed since. */
  verified: boolean;
  /** Set after three consecutive connection or credential failures; the server is then not used. */
  needsAttention: boolean;
  /** Sealed, and never sent to a client. */
  passwordEnc: string;
  lastTest?: SmtpTestOutcome<Date>;
  failCount: number;
  updatedBy?: { userId: Types.ObjectId; at: Date };
  createdAt: Date;
  updatedAt: Date;
}

const COLLECTION = "tenantsmtp";
const { ObjectId } = Schema.Types;
const text = { type: String, default: "" };
const flag = { type: Boolean, default: false };

const schema = recordSchema<TenantSmtpRow>(
  {
    agentId: { type: ObjectId, ref: "Users", required: true, unique: true },
    companyId: { type: ObjectId, ref: "Companies", default: null },
    enabled: flag,
    verified: flag,
    needsAttention: flag,
    host: text,
    port: { type: Number, default: 587 },
    security: { type: String, enum: ["ssl", "starttls"], default: "starttls" },
    username: text,
    passwordEnc: text,
    fromEmail: text,
    fromName: text,
    replyTo: text,
    lastTest: subRecord({ at: Date, ok: Boolean, code: text, message: text }),
    failCount: { type: Number, default: 0 },
    updatedBy: subRecord({ userId: ObjectId, at: Date }),
  },
  // Two concurrent saves must not pair the host of one with the password of the other.
  { timestamps: true, collection: COLLECTION, optimisticConcurrency: true },
);

export const TenantSmtp = mongoose.model("TenantSmtp", schema);

/** The plain password; empty when there is none or it can't be decrypted. */
export function storedPassword(smtp: TenantSmtpRow | null): string {
  return smtp ? readField(COLLECTION, "passwordEnc", smtp._id, smtp.passwordEnc) : "";
}

export function sealPassword({ _id }: TenantSmtpRow, password: string): string {
  return password && sealField(COLLECTION, "passwordEnc", _id, password);
}
