/**
 * Collection `emailoutbox`: one row for each outgoing mail. Only the mail service writes it; the
 * clean-up of unconfirmed accounts deletes the rows of the accounts that it removes.
 */
import { type OutboxMail, OUTBOX_STATUSES } from "@quorvex/contracts/mail";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { holdsPage } from "../holdsPage.ts";
import { recordSchema } from "../recordSchema.ts";

/**
 * The contract's mail with database ids and dates in place of its type parameters.
 */
export type OutboxRow = OutboxMail<Types.ObjectId, Date>;

const { ObjectId, Mixed } = Schema.Types;
const text = { type: String, default: "" };
/**
 * Used for both `kind` and `transport`. It has no default, so a row that sets neither lacks both
 * fields.
 */
const origin = { type: String, enum: ["system", "tenant"] } as const;
/**
 * One entry of `to`, `cc` or `bcc`. The name may be empty, but an entry without an address fails
 * validation.
 */
const recipient = subRecord({
  name: text,
  email: { type: String, required: true, lowercase: true, trim: true },
});

/**
 * `required` alone would accept an empty `to` list, so the validator also asks for at least one
 * recipient. Validators run on saves; updates skip them unless the query turns them on. `minimize:
 * false` keeps an empty `contextSnapshot` or `metadata` in the stored row.
 */
const schema = recordSchema<OutboxRow>(
  {
    agentId: { type: ObjectId, ref: "Users", required: true, index: true },
    to: { type: [recipient], required: true, validate: (list: unknown[]) => list.length > 0 },
    cc: [recipient],
    bcc: [recipient],
    from: text,
    replyTo: text,
    subject: { type: String, required: true },
    body: text,
    bodyText: text,
    templateId: { type: ObjectId, ref: "EmailTemplate", index: true },
    templateTitle: text,
    contextSnapshot: { type: Mixed, default: {} },
    lang: { type: String, enum: ["tr", "en"], default: "en" },
    kind: origin,
    transport: origin,
    tenantSmtpId: { type: ObjectId, ref: "TenantSmtp" },
    templateKey: text,
    fallbackFrom: { type: String, enum: ["tenant"] },
    status: { type: String, enum: OUTBOX_STATUSES, default: "pending", index: true },
    provider: text,
    providerMessageId: { ...text, index: true, sparse: true },
    attemptCount: { type: Number, default: 0 },
    lastAttemptAt: Date,
    sentAt: Date,
    failedAt: Date,
    bouncedAt: Date,
    errorMessage: text,
    source: { type: String, required: true, index: true },
    triggeredBy: subRecord({
      userId: ObjectId,
      userType: { type: String, enum: ["agent", "employer", "team", "system"] },
      userName: text,
    }),
    metadata: { type: Mixed, default: {} },
  },
  { timestamps: true, collection: "emailoutbox", minimize: false },
);

schema.index({ agentId: 1, createdAt: -1 });
// The id settles the order of mails created in the same millisecond, so a page can continue
// exactly after the last row of the one before.
schema.index({ agentId: 1, createdAt: -1, _id: -1 });
// Finds the rows of one status by the time of their last attempt; those never tried have no such
// time and sort first.
schema.index({ status: 1, lastAttemptAt: 1 });
schema.index({ source: 1, agentId: 1 });
// For the daily limit.
schema.index({ agentId: 1, kind: 1, transport: 1, createdAt: -1 });

// Registered before the model is compiled, as later plugins have no effect on it.
schema.plugin(holdsPage, { path: "body" });

export const EmailOutbox = mongoose.model("EmailOutbox", schema);
