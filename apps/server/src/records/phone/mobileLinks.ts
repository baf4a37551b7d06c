/**
 * Collection `mobile_links`: ties a phone account to one employee record, or to one company as its Owner or a
 * Viewer. Access follows from the company and the employee, never from the agent, so links survive a transfer.
 */
import {
  LINK_KINDS,
  LINK_ROLES,
  LINK_STATUSES,
  type LinkKind,
  type LinkRole,
  type LinkStatus,
  PERMISSION_KEYS,
  type PermissionKey,
} from "@quorvex/contracts/phoneAccess";
import mongoose, { type Types } from "mongoose";
import { optionalId, requiredId } from "./fields.ts";
import { recordSchema } from "../recordSchema.ts";

const PROOFS = [
  "invite_dob",
  "invite_dob_nino",
  "invite_company_no",
  "invite_utr",
  "invite_code",
  "owner_invite",
  "admin",
] as const;
const REVOKED_REASONS = ["agent", "owner", "self", "account_deleted", "admin"] as const;

export type LinkProof = (typeof PROOFS)[number];
export type LinkRevokedReason = (typeof REVOKED_REASONS)[number];

export interface MobileLink {
  _id: Types.ObjectId;
  accountId: Types.ObjectId;
  kind: LinkKind;
  companyId: Types.ObjectId;
  /** Employee links only. */
  employeeId?: Types.ObjectId;
  /** Employer links only. */
  role?: LinkRole;
  /** "revoked" is final: a person who comes back gets a new link. */
  status: LinkStatus;
  verifiedBy?: LinkProof;
  inviteId?: Types.ObjectId;
  linkedAt?: Date;
  revokedAt?: Date;
  /** A desktop user, a phone account or a platform administrator. */
  revokedBy?: Types.ObjectId;
  revokedReason?: LinkRevokedReason;
  /** The transfers whose one-time notice the employee has closed. */
  transferNoticeSeen?: Types.ObjectId[];
  /** Viewers only. */
  permissions?: PermissionKey[];
  permissionsUpdatedAt?: Date;
  permissionsUpdatedBy?: Types.ObjectId;
  permissionsVersion: number;
  /** Reserved; nothing writes it. */
  continuesFrom?: Types.ObjectId;
  createdAt: Date;
  updatedAt: Date;
}

const schema = recordSchema<MobileLink>(
  {
    accountId: requiredId,
    kind: { type: String, enum: LINK_KINDS, required: true },
    companyId: requiredId,
    employeeId: optionalId,
    role: { type: String, enum: LINK_ROLES },
    status: { type: String, enum: LINK_STATUSES, default: "active" },
    verifiedBy: { type: String, enum: PROOFS },
    inviteId: optionalId,
    linkedAt: Date,
    revokedAt: Date,
    revokedBy: optionalId,
    revokedReason: { type: String, enum: REVOKED_REASONS },
    transferNoticeSeen: { type: [optionalId], default: undefined },
    permissions: { type: [{ type: String, enum: PERMISSION_KEYS }], default: undefined },
    permissionsUpdatedAt: Date,
    permissionsUpdatedBy: optionalId,
    permissionsVersion: { type: Number, default: 0 },
    continuesFrom: optionalId,
  },
  { timestamps: true, collection: "mobile_links" },
);

schema.index({ accountId: 1, kind: 1, status: 1 });
schema.index({ companyId: 1, kind: 1, status: 1 });
schema.index(
  { employeeId: 1 },
  { unique: true, partialFilterExpression: { employeeId: { $exists: true }, status: "active" } },
);
schema.index(
  { accountId: 1, companyId: 1, kind: 1 },
  { unique: true, partialFilterExpression: { status: "active", kind: "employer" } },
);

export const MobileLinks = mongoose.model("MobileLink", schema);
