/** UK postcodes in the form of the FPS schema. */
import { textOf, withoutSpaces } from "./fieldText.ts";

const UK_POSTCODE =
  /^[A-Z](?:\d|\d\d|[A-HJ-Y]\d{1,2}|\d[A-Z]|[A-HJ-Y]\d?[A-Z]) \d[ABD-HJLNP-UW-Z]{2}$/u;
const INWARD_LENGTH = 3;

/** NI letters of Freeports and Investment Zones, which need the workplace's postcode (rule 7954). */
export const FREEPORT_IZ_LETTERS: readonly string[] = ["F", "I", "L", "S", "N", "E", "D", "K"];

/** Upper case with one space before the inward code; null for what is no UK postcode. */
export function normaliseUkPostcode(text: unknown): string | null {
  const letters = withoutSpaces(textOf(text)).toUpperCase();
  if (letters.length < 5 || letters.length > 7) return null;
  const postcode = `${letters.slice(0, -INWARD_LENGTH)} ${letters.slice(-INWARD_LENGTH)}`;
  return UK_POSTCODE.test(postcode) ? postcode : null;
}

export function isNorthernIrelandPostcode(text: unknown): boolean {
  return /^BT\d{1,2} /u.test(normaliseUkPostcode(text) ?? "");
}

export function needsWorkplacePostcode(letters: unknown): boolean {
  return (
    Array.isArray(letters) &&
    letters.some((letter) => FREEPORT_IZ_LETTERS.includes(textOf(letter).trim().toUpperCase()))
  );
}
