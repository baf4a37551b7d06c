/**
 * Every environment variable of the server processes, read and checked once at start.
 * Nothing else reads the environment; the keys keep the variables' own names.
 */
import { z } from "zod";

const optional = z.string().default("");
const address = z.union([z.literal(""), z.url({ protocol: /^https?$/u })]).default("");
const count = (byDefault: number) => z.coerce.number().int().positive().default(byDefault);
/** A limit that may only be shorter. */
const atMost = (most: number) => z.coerce.number().int().positive().max(most).default(most);
/** Never stops a start: what can't be read or is 0 gives the default, what is too small the least. */
const atLeast = (least: number, byDefault: number) =>
  optional.transform((text) => Math.max(Number.parseInt(text, 10) || byDefault, least));
/** Never stops a start: only a number above zero, which may be a fraction, replaces the default. */
const aboveZero = (byDefault: number) =>
  optional.transform((text) => {
    const value = Number(text);
    return Number.isFinite(value) && value > 0 ? value : byDefault;
  });
/**
 * How long something may seem dead and only be slow. Whoever takes it over sooner does it twice, so that these are
 * never shorter but in tests, which can't wait.
 */
const PATIENCE = {
  /** Between two looks at what ended processes have left undone. */
  RECONCILE_MS: 3 * 60_000,
  /** A message to HMRC that was claimed so long ago isn't being sent any more: half of it is for its preparation. */
  SENDING_MS: 10 * 60_000,
  /** A lock on employees that is this old was left behind by a process that ended. */
  RUN_LOCK_MS: 5 * 60_000,
} as const;
/** Seconds, or a number with its unit: "3600", "90m", "12h", "7 days". */
const TIME_SPAN = /^[1-9]\d*( ?(s|m|h|d|w|seconds?|minutes?|hours?|days?|weeks?))?$/iu;

const variables = z.object({
  /** Where the tools are that a process starts. */
  PATH: z.string().default("/usr/local/bin:/usr/bin:/bin"),
  NODE_ENV: optional,
  /** Moves "today" for rehearsals and tests; refused when HMRC_ENV is live. */
  QUORVEX_TODAY: z.union([z.literal(""), z.iso.date()]).default(""),

  /** "1" in the phone's processes, which read accounts and companies through views only. */
  QV_MOBILE_PROCESS: optional,

  MONGODB_URI: optional,
  REDIS_URL: z.string().default("redis://127.0.0.1:6379"),

  PORT: z.coerce.number().int().min(0).max(65_535).default(5001),
  SSL_KEY_PATH: optional,
  SSL_CERT_PATH: optional,
  TRUST_PROXY: optional,

  JWT_SECRET: optional,
  JWT_EXPIRES_IN: z.union([z.literal(""), z.string().regex(TIME_SPAN)]).default(""),
  MIN_CLIENT_REV: optional,
  GENERAL_RATE_MAX: optional,
  PAYROLL_RATE_MAX: optional,
  API_RATE_MAX: optional,
  /** bcrypt's work factor, as a power of two; only tests go below 12. */
  BCRYPT_COST: z.coerce.number().int().min(4).max(16).default(12),
  LOGIN_MAX_FAILS: optional,
  LOGIN_LOCK_MINUTES: optional,

  PUBLIC_VIEWER_SECRET: optional,
  ADMIN_INTERNAL_SECRET: optional,
  MOBILE_INTERNAL_SECRET: optional,

  SECRETS_ENCRYPTION_KEY: optional,
  SECRETS_ENCRYPTION_KEY_ID: optional,
  SECRETS_ENCRYPTION_KEYS_OLD: optional,
  MOBILE_HMAC_KEY: optional,

  /** The system's own mail server; encrypted from the first byte when SMTP_SECURE is "true". */
  SMTP_HOST: optional,
  SMTP_PORT: z.coerce.number().int().min(1).max(65_535).default(587),
  SMTP_SECURE: optional,
  SMTP_USER: optional,
  SMTP_PASS: optional,
  /** How long one mail may take. */
  SMTP_TIMEOUT_MS: count(20_000),
  EMAIL_FROM: optional,
  EMAIL_FROM_NAME: z.string().default("Quorvex"),
  EMAIL_REPLY_TO: optional,

  /** Only "live" reaches HMRC's live service; anything else is its test service. */
  HMRC_ENV: optional,
  /** The system's own Government Gateway account at each of the two, never an agent's. */
  HMRC_SENDER_ID: optional,
  HMRC_PASSWORD: optional,
  HMRC_TEST_SENDER_ID: optional,
  HMRC_TEST_PASSWORD: optional,
  HMRC_MESSAGE_CLASS: z.string().default("HMRC-PAYE-RTI-FPS"),
  HMRC_TEST_MESSAGE_CLASS: z.string().default("HMRC-PAYE-RTI-FPS-TIL"),
  HMRC_EPS_MESSAGE_CLASS: z.string().default("HMRC-PAYE-RTI-EPS"),
  HMRC_TEST_EPS_MESSAGE_CLASS: z.string().default("HMRC-PAYE-RTI-EPS-TIL"),
  /** The client credentials and the addresses of HMRC's API platform and of its transaction engine. */
  HMRC_TOKEN_URL: address,
  HMRC_CLIENT_ID: optional,
  HMRC_CLIENT_SECRET: optional,
  HMRC_API_URL: address,
  HMRC_POLL_URL: address,
  HMRC_TEST_TOKEN_URL: address,
  HMRC_TEST_CLIENT_ID: optional,
  HMRC_TEST_CLIENT_SECRET: optional,
  HMRC_TEST_API_URL: address,
  HMRC_TEST_POLL_URL: address,
  /** How long a token, a submission and a poll may each take in all. Locks and the end of the worker rest on it. */
  HMRC_TOKEN_TIMEOUT_MS: atMost(30_000),
  HMRC_SUBMIT_TIMEOUT_MS: atMost(60_000),
  HMRC_POLL_TIMEOUT_MS: atMost(30_000),
  /** The least wait before a poll, and before the next one when HMRC was away. HMRC slows down who asks more often. */
  HMRC_POLL_WAIT_MS: count(10_000),
  HMRC_RETRY_WAIT_MS: count(30_000),
  RECONCILE_MS: count(PATIENCE.RECONCILE_MS),
  SENDING_MS: count(PATIENCE.SENDING_MS),
  RUN_LOCK_MS: count(PATIENCE.RUN_LOCK_MS),
  /** How this software names itself to HMRC, which gave it its vendor ID. */
  HMRC_VENDOR_ID: optional,
  HMRC_PRODUCT_NAME: z.string().default("Quorvex"),
  HMRC_PRODUCT_VERSION: z.string().default("1.0"),

  HTML_SANITIZE_WORKERS: atLeast(1, 2),
  HTML_SANITIZE_MAX_QUEUE: atLeast(1, 32),
  HTML_SANITIZE_TIMEOUT_MS: atLeast(100, 3_000),

  /** The employees that one pay run may pay. */
  MAX_MULTI_EMPLOYEES: aboveZero(1_000),

  /** An hours file, and what one of its workbook's parts and all of them together may unpack to. */
  TIMESHEET_MAX_BYTES: aboveZero(30 * 1024 ** 2),
  TIMESHEET_XLSX_MAX_ENTRY: aboveZero(128 * 1024 ** 2),
  TIMESHEET_XLSX_MAX_UNPACKED: aboveZero(160 * 1024 ** 2),
  TIMESHEET_PARSE_TIMEOUT_MS: aboveZero(20_000),
  TIMESHEET_WORKER_HEAP_MB: aboveZero(512),

  PUBLIC_DOCUMENT_VIEWER_URL: optional,
  UNVERIFIED_CLEANUP: optional,

  /** How long a process may take to finish its requests after SIGTERM. */
  SHUTDOWN_TIMEOUT_MS: count(8_000),
});

const environment = variables
  .refine((env) => env.HMRC_ENV !== "live" || env.QUORVEX_TODAY === "", {
    path: ["QUORVEX_TODAY"],
    error: "today can't be moved in live mode",
  })
  .superRefine((env, context) => {
    for (const [name, leastMs] of Object.entries(PATIENCE)) {
      if (env.NODE_ENV === "test" || env[name as keyof typeof PATIENCE] >= leastMs) continue;
      context.addIssue({
        code: "custom",
        path: [name],
        message: `only tests have less than ${leastMs}`,
      });
    }
  });

export type Settings = Readonly<z.infer<typeof environment>>;
type Variable = keyof Settings;

let current: Settings | undefined;

/** The settings of this process. */
export function settings(): Settings {
  if (!current) throw new Error("the settings are read before the process has started");
  return current;
}

/** Reads the environment; throws one line that names every variable that is missing or wrong. */
export function loadSettings(
  env: Readonly<Record<string, string | undefined>>,
  required: readonly Variable[] = [],
): Settings {
  const missing = required.filter((name) => !env[name]);
  if (missing.length > 0) throw new Error(`missing environment variables: ${missing.join(", ")}`);
  const read = environment.safeParse(env);
  if (!read.success) {
    const wrong = read.error.issues.map((issue) => `${issue.path.join(".")}: ${issue.message}`);
    throw new Error(`wrong environment variables: ${wrong.join("; ")}`);
  }
  if (Intl.DateTimeFormat().resolvedOptions().timeZone !== "Europe/London") {
    throw new Error("the process must run with TZ=Europe/London");
  }
  current = Object.freeze(read.data);
  return current;
}
