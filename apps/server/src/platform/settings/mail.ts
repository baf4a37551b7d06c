/** Outgoing mail: the system's own server, and the limits on users' mails. */
import { z } from "zod";
import { count, optional } from "./fields.ts";

/** Lenient: an invalid or negative value falls back to the default. 0 refuses every mail. */
const dailyLimit = (byDefault: number) =>
  optional.transform((text) => {
    const limit = Number.parseInt(text, 10);
    return limit >= 0 ? limit : byDefault;
  });

export const SYSTEM_MAILS_A_DAY = 500;

export const mailSettings = {
  /** "smtp" in any letter case; anything else selects the mock, which only prints a summary. */
  EMAIL_PROVIDER: optional.transform((name) => (name.toLowerCase() === "smtp" ? "smtp" : "mock")),
  SMTP_HOST: optional,
  SMTP_PORT: z.coerce.number().int().min(1).max(65_535).default(587),
  /** "true" for implicit TLS. */
  SMTP_SECURE: optional,
  /**
   * "require" refuses a server without TLS, "try" accepts any certificate, and "skip" never asks for STARTTLS.
   * When empty, TLS is used if the server offers it, and its certificate must be valid.
   */
  SMTP_TLS: z.enum(["", "require", "try", "skip"]).default(""),
  SMTP_USER: optional,
  SMTP_PASS: optional,
  /** How long one mail may take, on the system's server and on an account's. */
  SMTP_TIMEOUT_MS: count(20_000),
  EMAIL_FROM: optional,
  EMAIL_FROM_NAME: z.string().default("Quorvex"),
  EMAIL_REPLY_TO: optional,
  /** The domain announced to accounts' servers. Defaults to the domain of EMAIL_FROM. */
  MAIL_EHLO_DOMAIN: optional,

  /**
   * Recipients per account in 24 hours, through its own server and through the system's. Invitations to the phone app
   * and to the team always leave through the system's. They have a count of their own, with the same limit; 0 gives them
   * the default.
   */
  MAIL_TENANT_DAILY_TENANT: dailyLimit(2_000),
  MAIL_TENANT_DAILY_SYSTEM: dailyLimit(SYSTEM_MAILS_A_DAY),
  /** Sending requests per user in a minute. Invitations to the phone app are counted apart. */
  MAIL_USER_PER_MINUTE: count(30),

  /** Only with NODE_ENV=test: "1" lets an account's server be localhost, on these extra ports. */
  MAIL_SMTP_ALLOW_LOOPBACK_FOR_TESTS: optional,
  MAIL_SMTP_TEST_PORTS: optional,
};
