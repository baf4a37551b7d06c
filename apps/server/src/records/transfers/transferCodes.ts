/** Collection `transfercodes`: one-time codes with which a new agent claims a company. */
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface TransferCode {
  companyId: Types.ObjectId;
  /** A keyed HMAC. The code itself is never stored. */
  codeHash: string;
  /** Reserved: an HMAC needs no salt. */
  codeSalt: string;
  /** The agent's user id, or the director's phone account. */
  createdBy: Types.ObjectId;
  createdByType: "agent" | "director";
  expiresAt: Date;
  /** Set when a claim uses the code, or when the code is closed. */
  usedAt: Date | null;
  usedBy: Types.ObjectId | null;
  /** Reserved: a wrong code matches no record, so guesses are limited per claimant instead. */
  attempts: { failCount: number; lockedUntil: Date | null };
  createdAt: Date;
}

const { ObjectId } = Schema.Types;
const KEPT_FOR_AUDIT_SEC = 30 * 86_400;

const schema = recordSchema<TransferCode>(
  {
    companyId: { type: ObjectId, ref: "Companies", required: true },
    codeHash: { type: String, required: true, index: true },
    codeSalt: { type: String, default: "" },
    createdBy: { type: ObjectId, required: true },
    createdByType: { type: String, enum: ["agent", "director"], required: true },
    expiresAt: { type: Date, required: true },
    // The unique index covers only a stored null, not a missing field.
    usedAt: { type: Date, default: null },
    usedBy: { type: ObjectId, default: null },
    attempts: {
      failCount: { type: Number, default: 0 },
      lockedUntil: { type: Date, default: null },
    },
  },
  { timestamps: true, collection: "transfercodes" },
);

schema.index(
  { companyId: 1 },
  {
    name: "one_live_code_per_company",
    unique: true,
    partialFilterExpression: { usedAt: { $type: "null" } },
  },
);
schema.index({ companyId: 1, createdAt: -1 });
schema.index({ expiresAt: 1 }, { expireAfterSeconds: KEPT_FOR_AUDIT_SEC });

export const TransferCodes = mongoose.model("TransferCode", schema);
