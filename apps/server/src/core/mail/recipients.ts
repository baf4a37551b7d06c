/** The recipient rules of every outgoing mail. They keep user input from injecting mail headers. */
import type { Recipient } from "@quorvex/contracts/mail";
import { CodedError } from "../../platform/codedError.ts";

/** Over To, Cc and Bcc together. */
export const MAX_RECIPIENTS = 50;
const MAX_ADDRESS_LENGTH = 254;
const MAX_NAME_LENGTH = 100;
/** The domain has a dot between other characters. */
const ADDRESS =
  /^[^\s@<>",;:()[\]\\]+@[^\s@<>",;:()[\]\\][^\s@<>",;:()[\]\\.]*\.[^\s@<>",;:()[\]\\]+$/u;

/** The three lists as a request gives them: in any shape. */
export interface RawRecipients {
  to?: unknown;
  cc?: unknown;
  bcc?: unknown;
}

export interface Recipients {
  to: Recipient[];
  cc: Recipient[];
  bcc: Recipient[];
}

export function oneLine(text: string | null | undefined): string {
  return (text ?? "").replaceAll(/[\r\n]+/gu, " ");
}

export function isEmail(text: string): boolean {
  return text.length <= MAX_ADDRESS_LENGTH && ADDRESS.test(text);
}

export function countRecipients({ to, cc, bcc }: Recipients): number {
  return to.length + cc.length + bcc.length;
}

function asList(value: unknown): readonly unknown[] {
  if (value === undefined || value === null || value === "") return [];
  if (Array.isArray(value)) return value;
  // Form parsers turn a list into { "0": ..., "1": ... }, whose values come in numeric order.
  const isIndexed =
    typeof value === "object" && Object.keys(value).every((key) => /^\d+$/u.test(key));
  return isIndexed ? Object.values(value) : [value];
}

function asRecipient(entry: unknown): Recipient[] {
  if (typeof entry === "string") return [{ email: entry.trim() }];
  const { email, name } = (entry ?? {}) as { email?: unknown; name?: unknown };
  if (!email) return [];
  // An address of another type is kept as text, so that the check refuses it.
  const address = typeof email === "string" ? email.trim() : JSON.stringify(email);
  const displayName = typeof name === "string" ? name.trim() : "";
  return [{ email: address, ...(displayName && { name: displayName }) }];
}

/** Accepts an address, a `{ email, name }` or a list of these; drops entries without an address. */
export function normalizeRecipients(value: unknown): Recipient[] {
  return asList(value).flatMap((entry) => asRecipient(entry));
}

function checked({ email, name = "" }: Recipient): Recipient {
  if (!isEmail(email)) {
    throw new CodedError(
      "EMAIL_RECIPIENT_INVALID",
      `Geçersiz e-posta adresi: ${oneLine(email).slice(0, 80)} / Invalid e-mail address`,
      400,
    );
  }
  const cleanName = name
    .replaceAll(/[\r\n"<>]/gu, " ")
    .trim()
    .slice(0, MAX_NAME_LENGTH);
  return cleanName ? { email, name: cleanName } : { email };
}

/** Returns the lists with cleaned display names. Throws for too many or an invalid address. */
export function checkRecipients(lists: Recipients): Recipients {
  if (countRecipients(lists) > MAX_RECIPIENTS) {
    throw new CodedError(
      "EMAIL_TOO_MANY_RECIPIENTS",
      `En fazla ${MAX_RECIPIENTS} alıcı / At most ${MAX_RECIPIENTS} recipients`,
      400,
    );
  }
  return { to: lists.to.map(checked), cc: lists.cc.map(checked), bcc: lists.bcc.map(checked) };
}

export function normalizeLists({ to, cc, bcc }: RawRecipients): Recipients {
  return {
    to: normalizeRecipients(to),
    cc: normalizeRecipients(cc),
    bcc: normalizeRecipients(bcc),
  };
}

/** The checks of a send, for a route that must refuse before it creates a link or a PDF. */
export function assertRecipients(raw: RawRecipients): Recipients {
  return checkRecipients(normalizeLists(raw));
}

/** Allows only the sender's own address, and uses it when To is empty. */
export function onlySender(ownAddress: string, lists: Recipients): Recipients {
  const own = ownAddress.toLowerCase();
  const everybody = [...lists.to, ...lists.cc, ...lists.bcc];
  if (!own || everybody.some(({ email }) => email.toLowerCase() !== own)) {
    throw new CodedError(
      "EMAIL_RECIPIENT_NOT_ALLOWED",
      "Bu gönderim yalnız kendi hesap adresinize yapılabilir / This send can only go to your own account address",
      403,
    );
  }
  return lists.to.length > 0 ? lists : { ...lists, to: [{ email: ownAddress }] };
}
