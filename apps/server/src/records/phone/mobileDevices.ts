/** Collection `mobile_devices`: one installation of the app for one account, with its refresh chain. */
import mongoose, { type Types } from "mongoose";
import { DAY_S, hiddenText, requiredId } from "./fields.ts";
import { recordSchema } from "../recordSchema.ts";

const REVOKE_REASONS = ["logout", "user", "reuse", "password", "admin", "deleted"] as const;
export const PUSH_PROVIDERS = ["apns", "fcm"] as const;

export type RevokeReason = (typeof REVOKE_REASONS)[number];
export type PushProvider = (typeof PUSH_PROVIDERS)[number];

export interface MobileDevice {
  _id: Types.ObjectId;
  accountId: Types.ObjectId;
  installId: string;
  platform?: "ios" | "android";
  model?: string;
  osVersion?: string;
  appVersion?: string;
  trustedAt?: Date;
  familyId?: string;
  /** Hidden: SHA-256 of the current refresh token. Unset it, never null it: nulls collide in its index. */
  refreshHash?: string;
  /** Hidden: SHA-256 of the previous refresh token. Seeing that token again reveals a stolen copy. */
  prevRefreshHash?: string | null;
  refreshIssuedAt?: Date;
  lastUsedAt?: Date;
  /** When the authenticator was last proven on this device. */
  mfaAt?: Date;
  pushProvider?: PushProvider;
  /** Hidden. */
  pushTokenSealed?: string;
  pushTokenInvalidAt?: Date | null;
  locale?: string;
  revokedAt?: Date | null;
  revokeReason?: RevokeReason;
  createdAt: Date;
  updatedAt: Date;
}

const schema = recordSchema<MobileDevice>(
  {
    accountId: requiredId,
    installId: { type: String, required: true },
    platform: { type: String, enum: ["ios", "android"] },
    model: String,
    osVersion: String,
    appVersion: String,
    trustedAt: Date,
    familyId: { type: String, index: true },
    refreshHash: hiddenText,
    prevRefreshHash: hiddenText,
    refreshIssuedAt: Date,
    lastUsedAt: Date,
    mfaAt: Date,
    pushProvider: { type: String, enum: PUSH_PROVIDERS },
    pushTokenSealed: hiddenText,
    pushTokenInvalidAt: Date,
    locale: String,
    revokedAt: Date,
    revokeReason: { type: String, enum: REVOKE_REASONS },
  },
  { timestamps: true, collection: "mobile_devices" },
);

schema.index({ accountId: 1, installId: 1 }, { unique: true });
schema.index({ refreshHash: 1 }, { unique: true, sparse: true });
schema.index({ prevRefreshHash: 1 }, { sparse: true });
schema.index({ revokedAt: 1 }, { expireAfterSeconds: 90 * DAY_S });

export const MobileDevices = mongoose.model("MobileDevice", schema);
