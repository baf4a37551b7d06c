/** Bodies and queries are not sanitised: every value passes one of these before it reaches a filter. */
import { isRecordId } from "../../../platform/database/recordId.ts";
import { refusal } from "./refusals.ts";
import { textIn } from "../../../platform/requests/texts.ts";

export function addressIn(value: unknown): string {
  return textIn(value).trim().toLowerCase();
}

export function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

export function fieldsIn(value: unknown): Record<string, unknown> {
  return isObject(value) ? value : {};
}

/** A whole number, given as a number or as text; otherwise null. */
export function integerIn(value: unknown): number | null {
  const number = typeof value === "number" ? value : Number(textIn(value).trim() || Number.NaN);
  return Number.isSafeInteger(number) ? number : null;
}

/** A malformed id is refused like the id of a missing record. */
export function idIn(value: unknown): string {
  if (!isRecordId(value)) throw refusal("notFound");
  return value;
}
