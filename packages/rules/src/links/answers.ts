/** The normalised forms in which a protected link's answers and an attachment's password are compared. */
import { refText } from "../rti/fieldText.ts";

/** Bounds of a normalised access code's length. */
export const CODE_MIN = 6;
export const CODE_MAX = 32;

const compact = (text: string): string => text.replaceAll(/\s/gu, "").toUpperCase();

/** Like the next two functions, returns "" for a missing value and for the placeholder "unknown". */
export function normNi(value: unknown): string {
  return compact(refText(value));
}

/** Staff lists often have the number without its suffix letter. */
export const isWholeNi = (value: unknown): boolean => /\D$/u.test(normNi(value));

/** People answer with the suffix letter, also where the record lacks it. */
export function niAnswer(given: unknown, stored: unknown): string {
  const answer = normNi(given);
  return isWholeNi(stored) ? answer : answer.replace(/[A-Z]$/u, "");
}

/** Companies House numbers have 8 characters, but spreadsheets and people drop the leading zeros. */
export function normCompanyNo(value: unknown): string {
  return compact(refText(value)).replace(/^\d{1,7}$/u, (digits) => digits.padStart(8, "0"));
}

export function normUtr(value: unknown): string {
  return refText(value).replaceAll(/\D/gu, "");
}

/** Ignores case and white space. Other characters are kept, so that `isValidCode` refuses them. */
export function normCode(value: unknown): string {
  return typeof value === "string" ? compact(value) : "";
}

/** True if the code, as typed, has `CODE_MIN` to `CODE_MAX` letters or digits. */
export function isValidCode(value: unknown): boolean {
  const code = normCode(value);
  return code.length >= CODE_MIN && code.length <= CODE_MAX && /^[\p{L}\d]+$/u.test(code);
}
