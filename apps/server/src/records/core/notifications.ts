/**
 * Collection `notifications`: the accounts' inboxes. Written by `core/notifications`; read marks by the
 * inbox.
 */
import type { Notification as NotificationFields } from "@quorvex/contracts/notification";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { recordSchema } from "../recordSchema.ts";

export type Notification = NotificationFields<Types.ObjectId, Date>;

const { ObjectId, Mixed } = Schema.Types;
const noId = { type: ObjectId, default: null };
const noText = { type: String, default: null };
const noDate = { type: Date, default: null };
/**
 * One entry says who marked the notice and when. `readBy` and `dismissedBy` share this definition
 * but are separate lists, so reading a notice doesn't dismiss it.
 */
const marks = {
  type: [
    subRecord({
      userId: { type: ObjectId, required: true },
      at: { type: Date, default: Date.now },
    }),
  ],
  default: [],
};

/**
 * `recipientType` lists null among its values so that its own default is valid. `dueDate` is text,
 * not a date, so it is stored without conversion.
 */
const schema = recordSchema<Notification>(
  {
    agentId: { type: ObjectId, required: true },
    audience: { type: String, enum: ["company", "user"], required: true },
    recipientId: noId,
    recipientType: { type: String, enum: ["agent", "employer", "team", null], default: null },
    companyId: noId,
    channel: { type: String, required: true },
    severity: { type: String, enum: ["info", "warning", "critical"], default: "info" },
    stage: { type: Number, default: 1 },
    code: { type: String, required: true },
    params: { type: Mixed, default: {} },
    link: noText,
    dueDate: noText,
    dedupeKey: { type: String, required: true },
    raisedAt: { type: Date, default: Date.now },
    seq: { type: Number, default: 1 },
    resolvedAt: noDate,
    actorId: noId,
    readBy: marks,
    dismissedBy: marks,
    expiresAt: noDate,
  },
  { timestamps: true, collection: "notifications", minimize: false },
);

// An account holds one row for a key. Raising the same condition again must update that row, as a
// second insert fails with a duplicate key error; another account may use the same key.
schema.index({ agentId: 1, dedupeKey: 1 }, { unique: true });
// For an account's inbox, newest first, with the id to order notices raised at the same moment.
schema.index({ agentId: 1, raisedAt: -1, _id: -1 });
schema.index({ companyId: 1, raisedAt: -1 });
schema.index({ recipientId: 1, raisedAt: -1 });
// The counts of open notices, for an account and for each of its companies.
schema.index({ agentId: 1, resolvedAt: 1, channel: 1, severity: 1, companyId: 1 });
// The worker's sweeps look for one kind of condition in every account.
schema.index({ dedupeKey: 1 });
// A notice goes soon after its `expiresAt`; one with null there stays.
schema.index({ expiresAt: 1 }, { expireAfterSeconds: 0 });

export const Notifications = mongoose.model("Notification", schema);
