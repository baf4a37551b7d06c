/**
 * Collection `teams`: the team members of account owners. Written by `accounts`; presence writes
 * `lastSeenAt`.
 */
import type { TeamMember as TeamMemberFields } from "@quorvex/contracts/account";
import mongoose, { type HydratedDocument, type Model, Schema } from "mongoose";
import {
  ADDRESS_INDEX,
  comparePassword,
  type Credentials,
  credentials,
  hashChangedPassword,
  type Id,
  modulePreferences,
  type PasswordMethods,
  timestamps,
} from "./accountFields.ts";
import { guardRawAccess } from "../rawMobileGuard.ts";
import { recordSchema } from "../recordSchema.ts";

/**
 * The shared contract's fields with database ids and dates, plus the credentials that stay on the
 * server.
 */
export interface TeamMember extends TeamMemberFields<Id, Date>, Credentials {}
export type TeamMemberRecord = HydratedDocument<TeamMember, PasswordMethods>;

const { ObjectId } = Schema.Types;
/**
 * Stores null until there is a date. `removedAt` has no such default and stays missing until it is
 * set.
 */
const noDate = { type: Date, default: null };

/**
 * The third type argument puts `comparePassword` on the type of the documents, while the `methods`
 * option supplies its code. Both are needed.
 */
const schema = recordSchema<
  TeamMember,
  Model<TeamMember, object, PasswordMethods>,
  PasswordMethods
>(
  {
    agentId: { type: ObjectId, ref: "Users" },
    employeeId: { type: ObjectId, ref: "Employee" },
    email: { type: String, trim: true, lowercase: true },
    ...credentials,
    mustChangePassword: { type: Boolean, default: false },
    tempPasswordExpiresAt: noDate,
    status: {
      type: String,
      enum: ["active", "inactive", "pending", "removed"],
      default: "active",
    },
    lastLoginAt: noDate,
    lastSeenAt: noDate,
    removedAt: Date,
    removedBy: { type: ObjectId, ref: "Users" },
    removedReason: { type: String, enum: ["transferred", "unassigned"] },
    type: { type: String, enum: ["team"], default: "team" },
    modulePreferences,
    ...timestamps,
  },
  { timestamps: true, collection: "teams", methods: { comparePassword } },
);

schema.index({ email: 1 }, ADDRESS_INDEX);
schema.index({ agentId: 1 });
// The hook and the plugin below must be added before `mongoose.model` compiles the schema; a hook
// added later would not run, and passwords would be stored as plain text.
schema.pre("save", hashChangedPassword);

schema.plugin(guardRawAccess, { collection: "teams" });

export const Teams = mongoose.model("Teams", schema);
