/** The normalised forms in which a protected link's answers and an attachment's password are compared. */
import { refText } from "../rti/fieldText.ts";
import { normaliseNino } from "../rti/nino.ts";

/** Bounds of a normalised access code's length. */
export const CODE_MIN = 6;
export const CODE_MAX = 32;

const compact = (text: string): string => text.replaceAll(/\s/gu, "").toUpperCase();

/** Like `normCompanyNo` and `normUtr`, returns "" for a missing value and for the placeholder "unknown". */
export function normNi(value: unknown): string {
  return compact(refText(value));
}

/** True for a stored number such as "AB123456": staff lists often lack the last letter. */
export const lacksNiSuffix = (stored: unknown): boolean => normaliseNino(stored).endsWith(" ");

/** What to compare with the stored number. People type the last letter, which the record may lack. */
export function niAnswer(typed: unknown, stored: unknown): string {
  const answer = normNi(typed);
  return lacksNiSuffix(stored) ? answer.replace(/[A-D]$/u, "") : answer;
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
