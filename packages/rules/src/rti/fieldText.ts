/** Reading a stored or typed value as text, and texts in two languages. */
import type { RecordId } from "@quorvex/contracts/employee";

/** Converts a string, number or boolean to text. Anything else gives "". */
export function textOf(value: unknown): string {
  if (typeof value === "string") return value;
  return typeof value === "number" || typeof value === "boolean" ? String(value) : "";
}

/** Trimmed text of a reference. The placeholder "unknown", stored by older registrations, gives "". */
export function refText(value: unknown): string {
  const text = textOf(value).trim();
  return text.toLowerCase() === "unknown" ? "" : text;
}

export function collapseSpaces(text: string): string {
  return text.replace(/\s+/gu, " ").trim();
}

export function withoutSpaces(text: string): string {
  return text.replace(/\s+/gu, "");
}

/** The first id that is set, as a string. Empty if there is none. */
export function idText(...ids: (RecordId | null | undefined)[]): string {
  const id = ids.find(Boolean);
  return typeof id === "object" && id !== null ? id.toHexString() : (id ?? "");
}

export interface Texts {
  tr: string;
  en: string;
}

/** Removes the spaces from " / " in quoted text, because clients split messages there into two languages. */
export function quotable(text: string): string {
  return text.replaceAll(" / ", "/");
}

/**
 * Begins a message with the name of the employee whom it is about. Where that name is shown already, pass "": the
 * message is then a sentence of its own.
 */
export function naming<Message extends Texts>(employeeName: string, message: Message): Message {
  const name = quotable(employeeName);
  const begun = (text: string, language: keyof Texts) =>
    name ? `${name}: ${text}` : text.charAt(0).toLocaleUpperCase(language) + text.slice(1);
  return { ...message, tr: begun(message.tr, "tr"), en: begun(message.en, "en") };
}

export function inBothLanguages(text: Texts): string {
  return `${text.tr} / ${text.en}`;
}
