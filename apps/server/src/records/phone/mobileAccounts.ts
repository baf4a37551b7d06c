/** Collection `mobile_accounts`: a person in the phone app. Roles are on the links, never here. */
import { ACCOUNT_STATUSES, type PhoneAccountStatus } from "@quorvex/contracts/phoneAccess";
import type { PhoneNotificationPrefs } from "@quorvex/contracts/phoneEvents";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { hiddenText } from "./fields.ts";
import { recordSchema } from "../recordSchema.ts";

export interface MobileAccount {
  _id: Types.ObjectId;
  /** Removed when the account is deleted, so that the address can register again. */
  email?: string;
  emailVerifiedAt?: Date;
  phone?: string;
  phoneVerifiedAt?: Date;
  /** Hidden. */
  passwordHash?: string;
  /** Raising it invalidates every access token of the account. */
  tokenVersion: number;
  passwordChangedAt?: Date;
  totp?: {
    /** Hidden. */
    secretSealed?: string;
    enabledAt?: Date;
    /** The last accepted 30-second step, so that no code is accepted twice. */
    lastStep?: number;
    /** Hidden: bcrypt hashes of the unused backup codes. */
    backupHashes?: string[];
  };
  /** Keyed hashes of the NI numbers of the linked employee records. */
  ninoHmac?: string[];
  locale: "en" | "tr";
  status: PhoneAccountStatus;
  lockedReason?: string;
  lastLoginAt?: Date;
  deletedAt?: Date;
  notificationPrefs?: PhoneNotificationPrefs;
  createdAt: Date;
  updatedAt: Date;
}

const schema = recordSchema<MobileAccount>(
  {
    email: { type: String, required: true, lowercase: true, trim: true },
    emailVerifiedAt: Date,
    phone: String,
    phoneVerifiedAt: Date,
    passwordHash: hiddenText,
    tokenVersion: { type: Number, default: 0 },
    passwordChangedAt: Date,
    totp: {
      type: subRecord({
        secretSealed: hiddenText,
        enabledAt: Date,
        lastStep: Number,
        backupHashes: { type: [String], select: false, default: undefined },
      }),
      default: {},
    },
    ninoHmac: { type: [String], default: undefined, index: true },
    locale: { type: String, enum: ["en", "tr"], default: "en" },
    status: { type: String, enum: ACCOUNT_STATUSES, default: "active" },
    lockedReason: String,
    lastLoginAt: Date,
    deletedAt: Date,
    notificationPrefs: Schema.Types.Mixed,
  },
  { timestamps: true, collection: "mobile_accounts" },
);

schema.index(
  { email: 1 },
  {
    name: "mobile_account_email_unique",
    unique: true,
    partialFilterExpression: { email: { $type: "string", $gt: "" } },
  },
);

export const MobileAccounts = mongoose.model("MobileAccount", schema);
