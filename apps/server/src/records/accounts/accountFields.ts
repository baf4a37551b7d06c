/** Fields shared by the records of all desktop users. */
import { Schema, type Types } from "mongoose";
import { hashPassword, passwordMatches } from "../../platform/passwordHash.ts";

export type Id = Types.ObjectId;

/** Server-only fields, never sent to a client. */
export interface Credentials {
  /** A bcrypt hash; plain only between an assignment and the save that follows. */
  password?: string;
  /** Raised with every new password: tokens that carry an older one are refused. */
  tokenVersion: number;
  passwordChangedAt: Date | null;
}

export interface PasswordMethods {
  comparePassword(candidate: string): Promise<boolean>;
}

export const credentials = {
  password: String,
  tokenVersion: { type: Number, default: 0 },
  passwordChangedAt: { type: Date, default: null },
};

export const modulePreferences = {
  type: [
    new Schema(
      {
        moduleId: { type: Schema.Types.ObjectId, ref: "Module", required: true },
        isActive: { type: Boolean, default: false },
        activatedAt: Date,
        deactivatedAt: Date,
      },
      { _id: false },
    ),
  ],
  default: [],
};

export const timestamps = {
  createdAt: { type: Date, default: Date.now, required: true },
  updatedAt: { type: Date, default: Date.now, required: true },
};

/** The sign-in address is unique among the records that have one. */
export const ADDRESS_INDEX = {
  unique: true,
  partialFilterExpression: { email: { $type: "string" } },
};

/**
 * Equality for a field with a partial index of texts, such as a sign-in address. MongoDB uses such an index only
 * if the query repeats its `$type`, and otherwise reads the whole collection.
 */
export function sameText(text: string): { $eq: string; $type: "string" } {
  return { $eq: text, $type: "string" };
}

type Account = { password?: string; isModified(path: string): boolean };

/** Hashes a changed password on save. Updates bypass this hook and must hash it themselves. */
export async function hashChangedPassword(this: Account): Promise<void> {
  if (this.isModified("password") && this.password) {
    this.password = await hashPassword(this.password);
  }
}

export function comparePassword(this: { password?: string }, candidate: string): Promise<boolean> {
  return passwordMatches(candidate, this.password);
}
