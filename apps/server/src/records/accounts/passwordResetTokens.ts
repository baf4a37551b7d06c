/** Collection `passwordresettokens`: one row for each password reset link. Written by `accounts`. */
import mongoose, { Schema, type Types } from "mongoose";
import { type OneTimeLink, oneTimeLinkFields } from "./oneTimeLink.ts";
import { recordSchema } from "../recordSchema.ts";

/**
 * The pair names the account: owners and team members live in separate collections, so an id alone
 * doesn't say which one to search.
 */
export interface PasswordResetToken extends OneTimeLink {
  accountModel: "Users" | "Teams";
  accountId: Types.ObjectId;
}

const schema = recordSchema<PasswordResetToken>(
  {
    accountModel: { type: String, enum: ["Users", "Teams"], required: true },
    accountId: { type: Schema.Types.ObjectId, required: true },
    ...oneTimeLinkFields,
  },
  { collection: "passwordresettokens" },
);

// Lets one account's links be read newest first without a separate sort.
schema.index({ accountModel: 1, accountId: 1, createdAt: -1 });

export const PasswordResetTokens = mongoose.model("PasswordResetToken", schema);
