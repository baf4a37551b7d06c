/** Validates a request's SMTP settings against the stored ones. A missing field keeps its value. */
import type { SmtpInput } from "@quorvex/contracts/api/mailSettings";
import type { SmtpFields, SmtpSettingsErrorCode } from "@quorvex/contracts/mail";
import { isEmail } from "../../../core/mail/recipients.ts";
import { allowedPorts, checkHost } from "../../../core/mail/transports/smtpGuard.ts";
import { CodedError } from "../../../platform/codedError.ts";
import type { Untrusted } from "../../../platform/requests/routes.ts";
import type { TenantSmtpRow } from "../../../records/core/tenantSmtp.ts";

/**
 * `satisfies` makes the compiler demand a message for every code, so `invalid` can't look up a
 * missing one.
 */
const SETTINGS_MESSAGES = {
  SMTP_HOST_INVALID:
    "Geçersiz sunucu adı (IP adresi değil, alan adı girin) / Invalid server name (enter a domain name, not an IP address)",
  SMTP_PORT_INVALID: "Port 465, 587, 2525 ya da 25 olmalı / The port must be 465, 587, 2525 or 25",
  SMTP_SECURITY_INVALID: "Güvenlik SSL ya da STARTTLS olmalı / Security must be SSL or STARTTLS",
  SMTP_FROM_INVALID: "Geçersiz gönderen adresi / Invalid sender address",
  SMTP_REPLY_TO_INVALID: "Geçersiz yanıt adresi / Invalid reply-to address",
  SMTP_FIELD_INVALID: "Geçersiz alan / Invalid field",
  SMTP_PASSWORD_REQUIRED:
    "Sunucu, port ya da kullanıcı adı değişti; şifreyi yeniden girin / The server, port or user name changed; enter the password again",
} satisfies Record<SmtpSettingsErrorCode, string>;

/**
 * Longer texts are cut to these lengths, not refused.
 */
const MAX_LENGTHS = { host: 253, username: 254, fromEmail: 254, fromName: 60, replyTo: 254 };
/**
 * A longer password is refused, since a cut one would be a different password and fail at login.
 */
const MAX_PASSWORD_LENGTH = 512;

/** The fields that say where the password is sent. */
export const LOGIN_FIELDS = ["host", "port", "security", "username"] as const;

export type SmtpBody = Untrusted<SmtpInput>;

export interface SmtpDraft {
  /**
   * Complete settings, with the stored values already merged in.
   */
  fields: SmtpFields;
  /** Null keeps the stored password. */
  password: string | null;
}

function invalid(code: SmtpSettingsErrorCode): CodedError {
  return new CodedError(code, SETTINGS_MESSAGES[code], 400);
}

function readText(
  name: keyof typeof MAX_LENGTHS,
  body: SmtpBody,
  stored: SmtpFields | null,
): string {
  // Only undefined keeps the stored value. An explicit null becomes an empty text, which is how a
  // client can clear `replyTo`.
  const value = (body[name] === undefined ? stored?.[name] : body[name]) ?? "";
  // Numbers are let through and turned into text, so a user name of 1234 is read as "1234".
  // Objects, arrays and booleans are refused.
  if (typeof value !== "string" && typeof value !== "number") throw invalid("SMTP_FIELD_INVALID");
  // Line breaks go because a sender name ends up in a mail header, where a break would begin a new
  // header. Trimming precedes the cut so that outer spaces don't use up the length.
  return String(value)
    .replaceAll(/[\r\n]/gu, "")
    .trim()
    .slice(0, MAX_LENGTHS[name]);
}

function readServer(body: SmtpBody, stored: SmtpFields | null) {
  const verdict = checkHost(readText("host", body, stored));
  if (!verdict.ok) throw invalid(verdict.code);
  // Here null counts as missing, unlike in `readText`.
  const givenPort = body.port ?? stored?.port ?? 587;
  // Compares as numbers, so "465" from a form matches 465. The result comes from the list, so it
  // is a number in either case; text that isn't a number becomes NaN and matches nothing.
  const port = allowedPorts().find((allowed) => allowed === Number(givenPort));
  if (!port) throw invalid("SMTP_PORT_INVALID");
  // The port decides only if neither the body nor the record names a security: 465 gives `ssl`,
  // 587 gives `starttls`.
  const security = body.security ?? stored?.security ?? (port === 465 ? "ssl" : "starttls");
  if (security !== "ssl" && security !== "starttls") throw invalid("SMTP_SECURITY_INVALID");
  return {
    host: verdict.host,
    port,
    security,
    username: readText("username", body, stored),
  } as const;
}

function readSender(body: SmtpBody, stored: SmtpFields | null) {
  const fromEmail = readText("fromEmail", body, stored).toLowerCase();
  if (!isEmail(fromEmail)) throw invalid("SMTP_FROM_INVALID");
  // These characters have a meaning of their own in an address header. `New "<Name>"` becomes `New
  // Name`.
  const fromName = readText("fromName", body, stored).replaceAll(/["<>\\]/gu, "");
  const replyTo = readText("replyTo", body, stored).toLowerCase();
  // An empty reply address is valid and means there is none.
  if (replyTo && !isEmail(replyTo)) throw invalid("SMTP_REPLY_TO_INVALID");
  return { fromEmail, fromName, replyTo };
}

function readPassword({ password }: SmtpBody): string | null {
  // An empty password field means "unchanged", not "remove the password". A given one is returned
  // untrimmed, since spaces may belong to it.
  if (password === undefined || password === null || password === "") return null;
  if (typeof password === "string" && password.length <= MAX_PASSWORD_LENGTH) return password;
  throw invalid("SMTP_FIELD_INVALID");
}

export function normalizeDraft(body: SmtpBody, stored: TenantSmtpRow | null): SmtpDraft {
  const { enabled = stored?.enabled } = body;
  // Only true or "true" switches the server on; "no" or null switches it off. A missing value
  // falls back to the stored one, and to off for a new record.
  const fields: SmtpFields = {
    ...readServer(body, stored),
    ...readSender(body, stored),
    enabled: enabled === true || enabled === "true",
  };
  const password = readPassword(body);
  // Otherwise a stolen session could have the stored password sent to a server of its choice.
  const isOtherLogin = LOGIN_FIELDS.some((name) => fields[name] !== stored?.[name]);
  // The comparison uses normalized fields, so retyping the same host in capitals isn't a change.
  // Without a stored password there is nothing to protect, and a first draft may come without one.
  if (password === null && stored?.passwordEnc && isOtherLogin) {
    throw invalid("SMTP_PASSWORD_REQUIRED");
  }
  return { fields, password };
}
