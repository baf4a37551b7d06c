/** Collection `mobile_otps`: the one-time codes and tokens of the phone's sign-in. */
import mongoose, { type Types } from "mongoose";
import { optionalId } from "./fields.ts";
import { recordSchema } from "../recordSchema.ts";

const PURPOSES = ["device", "stepup", "reset", "email_change"] as const;

export type OtpPurpose = (typeof PURPOSES)[number];

export interface MobileOtp {
  _id: Types.ObjectId;
  accountId?: Types.ObjectId;
  /** The address that the code went to. */
  email?: string;
  purpose: OtpPurpose;
  /** Step-up codes only: the action that the code allows. */
  action?: string;
  /** HMAC-SHA256 of a six-digit code, or SHA-256 of a token. */
  codeHash: string;
  deviceId?: Types.ObjectId;
  attempts: number;
  expiresAt: Date;
  usedAt?: Date | null;
  createdAt: Date;
  updatedAt: Date;
}

const schema = recordSchema<MobileOtp>(
  {
    accountId: optionalId,
    email: { type: String, lowercase: true },
    purpose: { type: String, enum: PURPOSES, required: true },
    action: String,
    codeHash: { type: String, required: true },
    deviceId: optionalId,
    attempts: { type: Number, default: 0 },
    expiresAt: { type: Date, required: true },
    usedAt: Date,
  },
  { timestamps: true, collection: "mobile_otps" },
);

schema.index({ expiresAt: 1 }, { expireAfterSeconds: 0 });

export const MobileOtps = mongoose.model("MobileOtp", schema);
