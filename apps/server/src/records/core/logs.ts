/** Collection `logs`: the audit log. Written by `auditLog` alone; a row is never changed. */
import { AUDIT_CATEGORIES, type AuditRow } from "@quorvex/contracts/auditLog";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { recordSchema } from "../recordSchema.ts";

export type Log = AuditRow<Types.ObjectId, Date>;

const { ObjectId, Mixed } = Schema.Types;

/**
 * In `entity`, the field called `type` is written as `{ type: String }` within its own braces. A
 * bare `type: String` could be read as the type of the whole record instead of one of its fields.
 */
const schema = recordSchema<Log>(
  {
    actorId: { type: ObjectId, required: true },
    actorType: { type: String, enum: ["agent", "employer", "team", "system"], required: true },
    actorName: String,
    actorEmail: String,
    agentId: { type: ObjectId, ref: "Users" },
    teamId: { type: ObjectId, ref: "Teams" },
    companyId: { type: ObjectId, ref: "Companies" },
    category: { type: String, enum: AUDIT_CATEGORIES, required: true },
    action: { type: String, required: true },
    title: String,
    entity: subRecord({ type: { type: String }, id: ObjectId, name: String }),
    before: { type: Mixed, default: null },
    after: { type: Mixed, default: null },
    diff: subRecord({ added: Mixed, removed: Mixed, changed: Mixed }),
    meta: { type: Mixed, default: {} },
    detailsOmitted: Boolean,
    reason: String,
    ip: String,
    userAgent: String,
    expiresAt: { type: Date, default: null },
  },
  // `minimize: false` keeps empty objects.
  { timestamps: true, collection: "logs", minimize: false },
);

schema.index({ action: 1 });
// Equal times are ordered by id, so paging through a team member's rows neither skips nor repeats
// one.
schema.index({ teamId: 1, createdAt: -1, _id: -1 });
schema.index({ companyId: 1, createdAt: -1 });
schema.index({ agentId: 1, createdAt: -1 });
// Reaches into the sub-record, to list the history of a single entity, newest first.
schema.index({ "entity.id": 1, createdAt: -1 });
schema.index({ category: 1, action: 1, createdAt: -1 });
schema.index({ actorId: 1, createdAt: -1 });
// For keyset pagination by time, then id.
schema.index({ agentId: 1, createdAt: -1, _id: -1 });
schema.index({ companyId: 1, createdAt: -1, _id: -1 });
// MongoDB deletes a row soon after the time in `expiresAt`, with no extra delay. A row with the
// default null has no date to pass and is kept.
schema.index({ expiresAt: 1 }, { expireAfterSeconds: 0 });

export const Logs = mongoose.model("Logs", schema);
