/** The admin API and its seed. The variables that they check at start are in `admin/config.ts`. */
import { z } from "zod";
import { optional } from "./fields.ts";

/** Lenient: the leading digits count, and a value without any falls back to the default. */
export const leadingInteger = (byDefault: number) =>
  optional.transform((text) => Number(/^\s*(\d+)/u.exec(text)?.[1] ?? byDefault));

const timeSpan = (byDefault: string) =>
  z
    .string()
    .regex(/^[1-9]\d*[smhd]$/u)
    .default(byDefault);

export const adminSettings = {
  JWT_ACCESS_SECRET: optional,
  JWT_REFRESH_SECRET: optional,
  JWT_ACCESS_TTL: timeSpan("15m"),
  JWT_REFRESH_TTL: timeSpan("7d"),
  /** The panel's origin. It must be on the admin API's site, or the refresh cookie never travels. */
  ADMIN_FRONTEND_ORIGIN: z.string().default("http://127.0.0.1:5174"),
  /** The limit for requests without a valid access token. */
  RATE_LIMIT_WINDOW_MS: leadingInteger(900_000),
  RATE_LIMIT_MAX: leadingInteger(300),
  /** bcrypt's work factor for administrators' passwords. */
  BCRYPT_ROUNDS: leadingInteger(12),
  MAX_FAILED_LOGINS: leadingInteger(5),
  ACCOUNT_LOCK_MINUTES: leadingInteger(15),
  /** Where the main API's internal routes are. */
  MAIN_API_INTERNAL_URL: optional,

  /** The first super admin. There is no default password. */
  SEED_ADMIN_EMAIL: z.string().default("admin@quorvex.example"),
  SEED_ADMIN_PASSWORD: optional,
  SEED_ADMIN_NAME: z.string().default("Super Admin"),
};
