/**
 * Failures of an account's SMTP server as fixed codes. The server's own reply can echo the user name
 * or the mail, so it is only inspected here and never stored or shown.
 */
import type { SmtpErrorCode } from "@quorvex/contracts/mail";
import { bothLanguages } from "../../../platform/requests/refused.ts";

export const SMTP_MESSAGES = {
  SMTP_DNS: { tr: "Sunucu adı bulunamadı", en: "The server name could not be found" },
  SMTP_PRIVATE_ADDRESS: {
    tr: "Sunucu adı özel / iç ağ adresine çıkıyor; izin verilmez",
    en: "The server name points to a private or internal address, which is not allowed",
  },
  SMTP_CONNECT: { tr: "Sunucuya bağlanılamadı", en: "Could not connect to the server" },
  SMTP_TLS: {
    tr: "Güvenli bağlantı (TLS) kurulamadı",
    en: "A secure (TLS) connection could not be made",
  },
  SMTP_AUTH: {
    tr: "Kullanıcı adı veya şifre sunucu tarafından reddedildi",
    en: "The server rejected the user name or password",
  },
  SMTP_FROM_REJECTED: {
    tr: "Sunucu gönderen adresini kabul etmedi",
    en: "The server did not accept the sender address",
  },
  SMTP_REJECTED: { tr: "Sunucu iletiyi kabul etmedi", en: "The server did not accept the message" },
  SMTP_TIMEOUT: { tr: "Sunucu zamanında yanıt vermedi", en: "The server did not answer in time" },
} as const satisfies Record<SmtpErrorCode, { tr: string; en: string }>;

/** Connection and credential failures, as opposed to the refusal of one sender or message. */
export const COUNTS_AS_BROKEN: ReadonlySet<SmtpErrorCode> = new Set([
  "SMTP_DNS",
  "SMTP_PRIVATE_ADDRESS",
  "SMTP_CONNECT",
  "SMTP_TLS",
  "SMTP_AUTH",
  "SMTP_TIMEOUT",
] as const);

export function messageFor(code: SmtpErrorCode): string {
  return bothLanguages(SMTP_MESSAGES[code]);
}

function isSmtpErrorCode(code: string): code is SmtpErrorCode {
  return Object.hasOwn(SMTP_MESSAGES, code);
}

interface ClientError {
  code?: string;
  /** The SMTP command during which the client failed. */
  command?: string;
  message?: string;
}

export function mapSmtpError(error: unknown): SmtpErrorCode {
  const { code = "", command: rawCommand = "", message = "" } = (error ?? {}) as ClientError;
  const command = rawCommand.toUpperCase();
  const refusal = command.startsWith("MAIL") ? "SMTP_FROM_REJECTED" : "SMTP_REJECTED";
  if (isSmtpErrorCode(code)) return code;
  if (code === "EAUTH" || command.startsWith("AUTH")) return "SMTP_AUTH";
  // Before the text is inspected: a refusal quotes the address, and "tassle@" contains "ssl".
  if (code === "EENVELOPE" || code === "EMESSAGE") return refusal;
  if (code === "ETIMEDOUT" || /timeout|timed out/iu.test(message)) return "SMTP_TIMEOUT";
  if (code === "ETLS" || /tls|ssl|certificate|handshake|wrong version/iu.test(message)) {
    return "SMTP_TLS";
  }
  if (code === "EDNS" || code === "ENOTFOUND") return "SMTP_DNS";
  return /^(?:MAIL|RCPT|DATA$)/u.test(command) ? refusal : "SMTP_CONNECT";
}
