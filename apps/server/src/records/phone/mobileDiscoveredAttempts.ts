/** Collection `mobile_discovered_attempts`: one account's wrong answers for one discovered employee record. */
import mongoose from "mongoose";
import { attemptFields, type Attempts } from "./fields.ts";
import { recordSchema } from "../recordSchema.ts";

export interface MobileDiscoveredAttempt extends Attempts {
  /** The account's id and the employee record's, joined by ":". */
  _id: string;
  expiresAt?: Date;
}

const schema = recordSchema<MobileDiscoveredAttempt>(
  { _id: String, ...attemptFields, expiresAt: Date },
  { versionKey: false, collection: "mobile_discovered_attempts" },
);

schema.index({ expiresAt: 1 }, { expireAfterSeconds: 0 });

export const MobileDiscoveredAttempts = mongoose.model("MobileDiscoveredAttempt", schema);
