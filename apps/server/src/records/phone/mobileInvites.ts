/** Collection `mobile_invites`: one company of an invitation. Each row is confirmed and locked on its own. */
import {
  LINK_KINDS,
  LINK_ROLES,
  type LinkKind,
  type LinkRole,
  type PermissionKey,
} from "@quorvex/contracts/phoneAccess";
import mongoose, { type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { attemptFields, type Attempts, optionalId, requiredId } from "./fields.ts";
import { CREATOR_TYPES, type CreatorType, KEPT_AFTER_EXPIRY_S } from "./mobileInviteGroups.ts";
import { recordSchema } from "../recordSchema.ts";

export interface MobileInvite {
  _id: Types.ObjectId;
  /** Sending an invitation again moves its open rows to the new group. */
  groupId: Types.ObjectId;
  kind: LinkKind;
  companyId: Types.ObjectId;
  employeeId?: Types.ObjectId;
  role?: LinkRole;
  /** A Viewer's keys; absent when there are none. */
  permissions?: PermissionKey[];
  email?: string;
  createdBy?: Types.ObjectId;
  createdByType?: CreatorType;
  expiresAt: Date;
  usedAt?: Date;
  usedByAccount?: Types.ObjectId;
  linkId?: Types.ObjectId;
  attempts: Attempts;
  revokedAt?: Date;
  createdAt: Date;
  updatedAt: Date;
}

const schema = recordSchema<MobileInvite>(
  {
    groupId: { ...requiredId, index: true },
    kind: { type: String, enum: LINK_KINDS },
    companyId: optionalId,
    employeeId: optionalId,
    role: { type: String, enum: LINK_ROLES },
    permissions: { type: [String], default: undefined },
    email: String,
    createdBy: optionalId,
    createdByType: { type: String, enum: CREATOR_TYPES },
    expiresAt: { type: Date, required: true },
    usedAt: Date,
    usedByAccount: optionalId,
    linkId: optionalId,
    attempts: { type: subRecord(attemptFields), default: {} },
    revokedAt: Date,
  },
  { timestamps: true, collection: "mobile_invites" },
);

schema.index({ employeeId: 1, usedAt: 1 });
schema.index({ companyId: 1, kind: 1 });
schema.index({ expiresAt: 1 }, { expireAfterSeconds: KEPT_AFTER_EXPIRY_S });

export const MobileInvites = mongoose.model("MobileInvite", schema);

/** The filter for rows that can still be accepted. */
export function openInvites() {
  return { usedAt: null, revokedAt: null, expiresAt: { $gt: new Date() } };
}
