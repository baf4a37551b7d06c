/** Settings that every server process has. */
import { z } from "zod";
import { atMost, count, optional } from "./fields.ts";

export const DATABASE_TIMEOUT_MS = 1_500;

export const processSettings = {
  /** Where child processes such as xmllint are found. */
  PATH: z.string().default("/usr/local/bin:/usr/bin:/bin"),
  NODE_ENV: optional,
  /** Overrides today's date for demonstrations and tests; refused when HMRC_ENV is live. */
  QUORVEX_TODAY: z.union([z.literal(""), z.iso.date()]).default(""),

  MONGODB_URI: optional,
  /** How long a request waits for a database that doesn't answer. */
  DATABASE_TIMEOUT_MS: count(DATABASE_TIMEOUT_MS),
  /** How long after its start a process lets requests wait for the database, before it refuses them. */
  STARTUP_WAIT_MS: count(5_000),
  /** How often the process looks for newly published tax years. */
  RATES_RELOAD_MS: atMost(60_000),
  REDIS_URL: z.string().default("redis://127.0.0.1:6379"),

  /** "1" loads each group of routes when it is first asked for. Only tests do that. */
  ROUTES_ON_DEMAND: optional,

  PORT: z.coerce.number().int().min(0).max(65_535).default(5001),
  SSL_KEY_PATH: optional,
  SSL_CERT_PATH: optional,
  TRUST_PROXY: optional,

  /** How long the body of a request may take to arrive. */
  BODY_TIMEOUT_MS: count(30_000),
  /** How long a client may take to receive an answer, or each part of a long one. */
  ANSWER_TIMEOUT_MS: count(30_000),

  /** How long a process may take to finish its requests after SIGTERM. */
  SHUTDOWN_TIMEOUT_MS: count(8_000),

  /** The key that seals stored secrets, its id, and earlier keys that are still needed for reading. */
  SECRETS_ENCRYPTION_KEY: optional,
  SECRETS_ENCRYPTION_KEY_ID: optional,
  SECRETS_ENCRYPTION_KEYS_OLD: optional,
};
