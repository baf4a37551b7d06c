/** Turns a cell's text into a field's value. What can't be read is sent as typed, for the server to refuse. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { bandFromImport } from "@quorvex/rules/rti/hoursBand";
import { normaliseGender, normaliseTitle } from "@quorvex/rules/rti/identity";
import type { FieldType } from "./fields.ts";
import { readDay } from "./readDay.ts";
import { meaningOf, saysNothing } from "./words.ts";

export type CellValue = string | number | boolean;

const NUMBER = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/iu;
const GROUPED_NUMBER = /^[1-9]\d{0,2}(?:,\d{3})+(?:\.\d*)?$/u;
/** "2.450,00": the comma leaves no doubt about the points. */
const GROUPED_BY_POINTS = /^[1-9]\d{0,2}(?:\.\d{3})+,\d{1,2}$/u;
const DECIMAL_COMMA = /,(\d{1,2})$/u;
const SPACES_AND_PERCENT_SIGN = /\s|%$/gu;
/** "A", "Table A" and "A - Standard". */
export const NI_LETTER =
  /^(?:(?:ni\s*)?(?:category|cat|table|letter)\.?\s*)?([A-Z])(?:$|\s*[—–\-.:(])/iu;
export const STARTER_LETTER =
  /^(?:(?:starter\s*)?(?:declaration|statement)\s*)?([ABC])(?:$|\s*[—–\-.:(])/iu;
/** A dash for an empty cell, but not a tick. */
const WITHOUT_CONTENT = /^[^\p{L}\p{N}✓✔☑√]+$/u;

function plainNumber(text: string): number | undefined {
  return NUMBER.test(text) && Number.isFinite(Number(text)) ? Number(text) : undefined;
}

const IN_THOUSANDS = /(?<=\d)\s*k$/iu;

/**
 * Commas between groups of three digits separate thousands, and a comma before the pence is a decimal comma. "28.5k" is
 * 28,500.
 */
export function amount(text: string): number | undefined {
  const digits = text.replace(/^£\s*|\s*£$/u, "");
  if (IN_THOUSANDS.test(digits)) {
    const thousands = plainNumber(digits.replace(IN_THOUSANDS, "").replace(",", "."));
    return thousands === undefined ? undefined : Number((thousands * 1000).toFixed(2));
  }
  if (GROUPED_BY_POINTS.test(digits)) {
    return plainNumber(digits.replaceAll(".", "").replace(",", "."));
  }
  if (GROUPED_NUMBER.test(digits)) return plainNumber(digits.replaceAll(",", ""));
  return plainNumber(digits.replace(DECIMAL_COMMA, ".$1"));
}

const WORDS_AND_DAY = /^(\D+?)\s*(?:\b(?:on|from|since)\b)?[\s(:,-]*(\d.*?)\)?$/iu;

/** "Opted out 01/02/2026" in its parts. */
export function wordsAndDay(text: string): { words: string; day: Day | null } {
  const [, words = "", day = ""] = WORDS_AND_DAY.exec(text) ?? [];
  return { words, day: readDay(day) };
}

const SCHEME_AND_RATE = /^(\D+?)\s*(\d+(?:[.,]\d+)?\s*%)$/u;

/** "NEST 5%" is the rate. What is still to come isn't read: the user says what holds until then. */
function pensionAtDay(text: string): CellValue | undefined {
  const [, scheme = "", rate] = SCHEME_AND_RATE.exec(text) ?? [];
  if (rate && meaningOf("pension", scheme) === "opt-in") return rate;
  const { words, day } = wordsAndDay(text);
  return day === null || day > ukToday() ? undefined : meaningOf("pension", words);
}

/** "Monthly staff" and "Weekly paid". */
const PAID_STAFF = /\b(?:paid|payroll|staff|employees|team)\b/giu;

/** For what the words of a field don't say. */
const READERS: Partial<Record<FieldType, (text: string) => CellValue | null | undefined>> = {
  number: amount,
  boolean: () => false,
  pension: pensionAtDay,
  percent: (text) => plainNumber(text.replace(SPACES_AND_PERCENT_SIGN, "").replace(",", ".")),
  date: readDay,
  payFrequency: (text) => meaningOf("payFrequency", text.replaceAll(PAID_STAFF, "")),
  title: normaliseTitle,
  gender: normaliseGender,
  hoursBand: bandFromImport,
  niLetter: (text) => (NI_LETTER.exec(text)?.[1] ?? text).toUpperCase(),
  starterLetter: (text) => STARTER_LETTER.exec(text)?.[1]?.toUpperCase(),
  slPlan: (text) => text.replace(/^(?:p(?:lan)?[\s_-]*)?0?(\d)$/iu, "0$1"),
};

/** Undefined for an empty cell: the field is then left out. */
export function _coerce(
  type: FieldType | undefined,
  cell: string | undefined,
): CellValue | undefined {
  const text = cell?.trim();
  if (!text || WITHOUT_CONTENT.test(text)) return undefined;
  if (!type) return text;
  const meaning = meaningOf(type, text);
  if (meaning !== undefined) return meaning;
  return saysNothing(type, text) ? undefined : (READERS[type]?.(text) ?? text);
}
