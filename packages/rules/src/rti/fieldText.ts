/** Reading a stored or typed value as text, and texts in two languages. */
import type { RecordId } from "@quorvex/contracts/employee";

/** What is missing, or is no text, number or yes and no, has no text. */
export function textOf(value: unknown): string {
  if (typeof value === "string") return value;
  return typeof value === "number" || typeof value === "boolean" ? String(value) : "";
}

/** A reference or number: older registrations wrote "unknown" where there is none. */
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

/** A record's id as text, from the first of its names that is given; empty for none. */
export function idText(...ids: (RecordId | null | undefined)[]): string {
  const id = ids.find(Boolean);
  return typeof id === "object" && id !== null ? id.toHexString() : (id ?? "");
}

export interface Texts {
  tr: string;
  en: string;
}

/** Readers split a message at " / " into its two languages, so nothing that it quotes may hold that. */
export function quotable(text: string): string {
  return text.replaceAll(" / ", "/");
}

export function inBothLanguages(text: Texts): string {
  return `${text.tr} / ${text.en}`;
}
