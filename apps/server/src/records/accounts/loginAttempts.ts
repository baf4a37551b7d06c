/**
 * Collection `loginattempts`: failed sign-ins by address, whether or not an account has it. Written by
 * `accounts/signIn/loginGuard`, for both the desktop and the phone app.
 */
import mongoose from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface LoginAttempt {
  /** The normalised address. */
  _id: string;
  fails: number;
  /** The first failure of the window. */
  firstAt: Date;
  lockedUntil: Date | null;
  /** The end of the window. */
  expiresAt: Date;
}

const schema = recordSchema<LoginAttempt>(
  {
    _id: String,
    fails: { type: Number, default: 0 },
    firstAt: { type: Date, required: true },
    lockedUntil: { type: Date, default: null },
    expiresAt: { type: Date, required: true, expires: 0 },
  },
  { collection: "loginattempts", versionKey: false },
);

export const LoginAttempts = mongoose.model("LoginAttempt", schema);
