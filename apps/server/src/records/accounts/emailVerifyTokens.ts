/** Collection `emailverifytokens`: one row for each link that confirms an address. Written by `accounts`. */
import mongoose, { Schema, type Types } from "mongoose";
import { type OneTimeLink, oneTimeLinkFields } from "./oneTimeLink.ts";
import { recordSchema } from "../recordSchema.ts";

export interface EmailVerifyToken extends OneTimeLink {
  userId: Types.ObjectId;
  /** The link's mail was not sent, so it doesn't count towards the hourly limit. */
  mailFailed?: true;
}

const schema = recordSchema<EmailVerifyToken>(
  {
    userId: { type: Schema.Types.ObjectId, required: true },
    ...oneTimeLinkFields,
    mailFailed: Boolean,
  },
  { collection: "emailverifytokens" },
);

schema.index({ userId: 1, createdAt: -1 });

export const EmailVerifyTokens = mongoose.model("EmailVerifyToken", schema);
