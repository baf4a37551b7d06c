/**
 * Collection `users`: the account owners, agents and employers. Written by `accounts`; presence writes
 * `lastSeenAt`, payroll numbering `payrollIdDefaults`, company transfers `agentCode` and
 * `transferClaimBanUntil`.
 */
import type { User as UserFields } from "@quorvex/contracts/account";
import type { OwnerProfile } from "@quorvex/contracts/api/auth";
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
 * Adds the server's secrets to the shared contract's fields, so this type must not be used for a
 * reply; `userToClient` makes that form.
 */
export interface User extends UserFields<Id, Date>, Credentials {
  /** A sealed secret. Loaded only if the query selects it. */
  agentGatewayPassword?: string;
}
export type UserRecord = HydratedDocument<User, PasswordMethods>;

const text = { type: String, trim: true };
const address = { type: String, trim: true, lowercase: true };
const noDate = { type: Date, default: null };
/**
 * 5 GiB, or 5 × 1,073,741,824 = 5,368,709,120 bytes, as `**` binds before `*`. A new account gets
 * this together with the "free" tier.
 */
const FREE_QUOTA_BYTES = 5 * 1024 ** 3;

const schema = recordSchema<User, Model<User, object, PasswordMethods>, PasswordMethods>(
  {
    firstName: text,
    lastName: text,
    email: address,
    ...credentials,
    agentCode: String,
    transferClaimBanUntil: Date,
    // No default: a missing field and an explicit null mean different things.
    emailVerifiedAt: Date,
    gender: { type: String, enum: ["male", "female", "other"] },
    title: { ...text, enum: ["Mr", "Mrs", "Miss"] },
    type: { type: String, enum: ["agent", "employer"] },
    payrollIdDefaults: Schema.Types.Mixed,
    agentName: text,
    payeAgentIdCode: text,
    agentGatewayIdentifier: text,
    agentGatewayPassword: { type: String, select: false },
    companyName: text,
    companyRegistrationNumber: text,
    utrNumber: text,
    taxYear: text,
    taxNumber: text,
    establishmentDate: Date,
    payeReference1: text,
    payeReference2: text,
    accountOfficeReference: text,
    companyTelephone: text,
    companyEmail: address,
    companyCity: text,
    companyPostcode: text,
    companyFullAddress: text,
    status: { type: String, enum: ["active", "inactive", "pending"], default: "active" },
    lastLoginAt: noDate,
    lastSeenAt: noDate,
    modulePreferences,
    ...timestamps,
    storageQuota: {
      bytes: { type: Number, default: FREE_QUOTA_BYTES },
      tier: { type: String, enum: ["free", "starter", "pro", "enterprise"], default: "free" },
      validUntil: noDate,
      paidUntil: noDate,
    },
  },
  { timestamps: true, collection: "users", methods: { comparePassword } },
);

schema.index({ email: 1 }, ADDRESS_INDEX);
schema.index({ type: 1 });
// Accounts without a code stay out of this index, so many can lack one, while a second account
// with the same text fails with a duplicate key error.
schema.index(
  { agentCode: 1 },
  { unique: true, partialFilterExpression: { agentCode: { $type: "string" } } },
);
// Must come before the model is compiled below, or saves would store plain passwords.
schema.pre("save", hashChangedPassword);

schema.plugin(guardRawAccess, { collection: "users" });

export const Users = mongoose.model("Users", schema);

/** The only form in which an owner's record leaves the server. Read it with "+agentGatewayPassword". */
export function userToClient(account: UserRecord): OwnerProfile {
  // Removes the secrets by name and passes on whatever remains. A new server-only field must
  // therefore be listed here too, or it would be sent to clients.
  const {
    password: _hash,
    tokenVersion: _version,
    passwordChangedAt: _changed,
    agentGatewayPassword,
    ...client
  } = account.toObject();
  // Tells the client whether a gateway password is stored, not what it is. If the query didn't
  // select the field, it is undefined here and the answer is false even for an account that has
  // one.
  return { ...client, agentGatewayPasswordSet: Boolean(agentGatewayPassword) };
}
