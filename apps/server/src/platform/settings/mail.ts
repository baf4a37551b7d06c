/** The system's own mail server. */
import { z } from "zod";
import { count, optional } from "./fields.ts";

export const mailSettings = {
  SMTP_HOST: optional,
  SMTP_PORT: z.coerce.number().int().min(1).max(65_535).default(587),
  /** "true" for implicit TLS. */
  SMTP_SECURE: optional,
  SMTP_USER: optional,
  SMTP_PASS: optional,
  /** How long one mail may take. */
  SMTP_TIMEOUT_MS: count(20_000),
  EMAIL_FROM: optional,
  EMAIL_FROM_NAME: z.string().default("Quorvex"),
  EMAIL_REPLY_TO: optional,
};
