/**
 * Collection `emailoutbox`: one row for each mail that was to leave. Written by the mail room;
 * the clean-up of unconfirmed accounts deletes the rows of the accounts that it deletes.
 */
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";

export interface OutboxMail {
  _id: Types.ObjectId;
  /** The account owner that the mail belongs to; of a team member's mail, the member's owner. */
  agentId: Types.ObjectId;
  to: { name: string; email: string }[];
  subject: string;
  /** A system mail is written by the program alone, and its body is never stored. */
  kind: "system" | "tenant";
  /** Whose mail server sends it. */
  transport: "system" | "tenant";
  templateKey: string;
  /** What the text was made of, without links and codes. */
  contextSnapshot: Record<string, unknown>;
  status: "pending" | "sending" | "sent" | "failed";
  /** The mail server's own id of the message. */
  providerMessageId: string;
  attemptCount: number;
  lastAttemptAt?: Date;
  sentAt?: Date;
  failedAt?: Date;
  errorMessage: string;
  /** The feature that sent it, such as "auth.password-reset". */
  source: string;
  triggeredBy: { userId: Types.ObjectId; userType: string; userName: string };
  createdAt: Date;
  updatedAt: Date;
}

const { ObjectId, Mixed } = Schema.Types;
const text = { type: String, default: "" };
const address = { type: String, required: true, lowercase: true, trim: true };

const schema = new Schema<OutboxMail>(
  {
    agentId: { type: ObjectId, ref: "Users", required: true },
    to: { type: [subRecord({ name: text, email: address })], required: true },
    subject: { type: String, required: true },
    kind: { type: String, enum: ["system", "tenant"] },
    transport: { type: String, enum: ["system", "tenant"] },
    templateKey: text,
    contextSnapshot: { type: Mixed, default: {} },
    status: {
      type: String,
      enum: ["pending", "sending", "sent", "failed"],
      default: "pending",
      index: true,
    },
    providerMessageId: text,
    attemptCount: { type: Number, default: 0 },
    lastAttemptAt: Date,
    sentAt: Date,
    failedAt: Date,
    errorMessage: text,
    source: { type: String, required: true },
    triggeredBy: subRecord({ userId: ObjectId, userType: String, userName: text }),
  },
  { timestamps: true, collection: "emailoutbox" },
);

schema.index({ agentId: 1, createdAt: -1 });

export const EmailOutbox = mongoose.model("EmailOutbox", schema);
