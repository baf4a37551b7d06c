/** Collection `admin_users`: the platform's administrators. The admin API writes it; the main API only reads. */
import {
  type AdminRole,
  type AdminStatus,
  ROLE_VALUES,
  USER_STATUS,
} from "@quorvex/contracts/api/admin/shared";
import mongoose, { type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { recordSchema } from "../recordSchema.ts";

export interface AdminUser {
  _id: Types.ObjectId;
  email: string;
  /** Loaded only if the query selects it. */
  passwordHash: string;
  name: string;
  role: AdminRole;
  status: AdminStatus;
  /**
   * The secret has `select: false` in the schema, so a query must ask for "+twoFactor.secret" to
   * get it; `enabled` is loaded as usual.
   */
  twoFactor: { enabled: boolean; secret?: string };
  lastLoginAt: Date | null;
  failedLoginCount: number;
  /**
   * Null while no lock has been set.
   */
  lockedUntil: Date | null;
  createdAt: Date;
  updatedAt: Date;
}

/**
 * Addresses are lowercased before they are stored, so two spellings that differ in case count as
 * one under the unique index. A record created without a role is a "viewer", and the empty default
 * of `twoFactor` is filled in with `enabled: false`.
 */
const schema = recordSchema<AdminUser>(
  {
    email: { type: String, required: true, unique: true, lowercase: true, trim: true },
    passwordHash: { type: String, required: true, select: false },
    name: { type: String, required: true, trim: true },
    role: { type: String, enum: ROLE_VALUES, default: "viewer", index: true },
    status: { type: String, enum: Object.values(USER_STATUS), default: "active", index: true },
    twoFactor: {
      type: subRecord({
        enabled: { type: Boolean, default: false },
        secret: { type: String, select: false },
      }),
      default: {},
    },
    lastLoginAt: { type: Date, default: null },
    failedLoginCount: { type: Number, default: 0 },
    lockedUntil: { type: Date, default: null },
  },
  { timestamps: true, collection: "admin_users" },
);

export const AdminUsers = mongoose.model("AdminUser", schema);
