/** Collection `admin_refresh_tokens`: a digest of each refresh token, so that it can be revoked. */
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface RefreshToken {
  userId: Types.ObjectId;
  /** SHA-256 of the token. */
  tokenHash: string;
  expiresAt: Date;
  revoked: boolean;
  /** Set only when a refresh swapped this token for a new one. */
  rotatedAt: Date | null;
  ip: string | null;
  userAgent: string | null;
  createdAt: Date;
}

const schema = recordSchema<RefreshToken>(
  {
    userId: { type: Schema.Types.ObjectId, ref: "AdminUser", required: true, index: true },
    tokenHash: { type: String, required: true, index: true },
    expiresAt: { type: Date, required: true },
    revoked: { type: Boolean, default: false },
    rotatedAt: { type: Date, default: null },
    ip: { type: String, default: null },
    userAgent: { type: String, default: null },
  },
  { timestamps: { updatedAt: false }, collection: "admin_refresh_tokens" },
);
schema.index({ expiresAt: 1 }, { expireAfterSeconds: 0 });

export const AdminRefreshTokens = mongoose.model("AdminRefreshToken", schema);
