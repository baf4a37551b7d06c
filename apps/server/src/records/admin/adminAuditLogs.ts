/** Collection `admin_audit_logs`: one row for each change made through the admin API. Never edited. */
import { AUDIT_ACTIONS, type AuditEntry } from "@quorvex/contracts/api/admin/auditLogs";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

/**
 * Swaps the contract's id and time for database types. The actor may be null, so readers can't
 * count on finding an administrator.
 */
export interface AuditLog extends Omit<AuditEntry, "_id" | "actorId" | "createdAt"> {
  actorId: Types.ObjectId | null;
  createdAt: Date;
}

/**
 * `minimize: false` keeps an empty object in `before` or `after`, which Mongoose would otherwise
 * drop. Rows get a `createdAt` but no `updatedAt`, since they aren't edited.
 */
const schema = recordSchema<AuditLog>(
  {
    actorId: { type: Schema.Types.ObjectId, ref: "AdminUser", default: null, index: true },
    actorEmail: { type: String, default: null },
    action: { type: String, enum: Object.values(AUDIT_ACTIONS), required: true, index: true },
    entity: { type: String, required: true, index: true },
    entityId: { type: String, default: null },
    before: { type: Schema.Types.Mixed, default: null },
    after: { type: Schema.Types.Mixed, default: null },
    detailsOmitted: Boolean,
    ip: { type: String, default: null },
    userAgent: { type: String, default: null },
  },
  { timestamps: { updatedAt: false }, minimize: false, collection: "admin_audit_logs" },
);
// For reading the newest entries first, whoever made them.
schema.index({ createdAt: -1 });

export const AdminAuditLogs = mongoose.model("AdminAuditLog", schema);
