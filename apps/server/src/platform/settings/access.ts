/** Sign-in, rate limits, and the shared secrets of our other processes. */
import { z } from "zod";
import { aboveZero, optional } from "./fields.ts";

/** Seconds, or a number with its unit: "3600", "90m", "12h", "7 days". */
const TIME_SPAN = /^[1-9]\d*( ?(s|m|h|d|w|seconds?|minutes?|hours?|days?|weeks?))?$/iu;

export const accessSettings = {
  JWT_SECRET: optional,
  JWT_EXPIRES_IN: z.union([z.literal(""), z.string().regex(TIME_SPAN)]).default(""),
  MIN_CLIENT_REV: optional,
  GENERAL_RATE_MAX: optional,
  AUTH_RATE_MAX: optional,
  PAYROLL_RATE_MAX: optional,
  API_RATE_MAX: optional,
  /** bcrypt's work factor, as a power of two; only tests go below 12. */
  BCRYPT_COST: z.coerce.number().int().min(4).max(16).default(12),
  /** How long a request waits for the state of its account while the database is busy. */
  AUTH_STATE_TIMEOUT_MS: aboveZero(10_000),
  LOGIN_MAX_FAILS: optional,
  LOGIN_LOCK_MINUTES: optional,

  PUBLIC_VIEWER_SECRET: optional,
  ADMIN_INTERNAL_SECRET: optional,
  MOBILE_INTERNAL_SECRET: optional,
  /** The calls a minute that the admin API may make to each internal router. */
  ADMIN_INTERNAL_RATE_MAX: aboveZero(120),

  UNVERIFIED_CLEANUP: optional,
};
