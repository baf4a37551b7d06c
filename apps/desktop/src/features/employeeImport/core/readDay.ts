/** The days of import files, which also hold "7 Mar 1979", "03.02.88" and "07/03/1979 00:00". */
import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { monthNamed } from "@quorvex/rules/calendar/dayWords";
import { parseDate, ymd } from "@quorvex/rules/rti/dateInput";

/**
 * Needs a "T" or a space before the hour, so "07/03/1979 00:00" leaves "07/03/1979" and a bare
 * date stays whole.
 */
const TIME =
  /[T\s]\s*\d{1,2}:\d{2}(?::\d{2}(?:\.\d+)?)?\s*(?:[ap]\.?m\.?)?(?:Z|\s*[+-]\d{2}:?\d{2})?$/iu;
/**
 * The second separator must repeat the first: "1979/3/7" matches, "1979/3.7" doesn't.
 */
const YEAR_FIRST = /^(\d{4})([/.])(\d{1,2})\2(\d{1,2})$/u;
/** "19700512". */
const WITHOUT_SEPARATORS = /^((?:19|20)\d{2})(\d{2})(\d{2})$/u;
const SHORT_YEAR = /^(\d{1,2})([/.-])(\d{1,2})\2(\d{2})$/u;
/**
 * Not tied to the end of the text, so a time may follow the year.
 */
const IN_NUMBERS = /^(\d{1,2})([/.-])(\d{1,2})\2(?:\d{4}|\d{2})(?!\d)/u;
const MONTH_BY_NAME = /^(\d{1,2})(?:st|nd|rd|th)?[\s./-]*(\p{L}{3,})[\s.,/-]*(\d{4}|\d{2})$/iu;

/** Two digits mean the latest such year that isn't after the next one: nobody starts later than that. */
function fullYear(text: string): number {
  if (text.length > 2) return Number(text);
  const nextYear = Number(ukToday().slice(0, 4)) + 1;
  // If next year is 2031, "31" gives 2031, while "32" gives 2032, which is too late and becomes
  // 1932.
  const year = Math.floor(nextYear / 100) * 100 + Number(text);
  return year > nextYear ? year - 100 : year;
}

/** Which part of a date in numbers must be the day: "12/25/1984" has it second. Undefined for "03/03/1990". */
export function dayPartOf(text: string): "first" | "second" | "either" | undefined {
  const [, first, , second] = IN_NUMBERS.exec(text.trim()) ?? [];
  // Text that doesn't match gives NaN here, which fails both comparisons and ends as undefined.
  if (Number(first) > 12) return "first";
  if (Number(second) > 12) return "second";
  return first && Number(first) !== Number(second) ? "either" : undefined;
}

/**
 * The patterns get only what parseDate turns down, and the first that matches decides: its result
 * is returned without trying the others.
 */
export function readDay(value: string): Day | null {
  const text = value.trim().replace(TIME, "");
  const day = parseDate(text);
  if (day !== null) return day;
  const [, fullYearFirst, , monthAfter, lastDay] = YEAR_FIRST.exec(text) ?? [];
  if (fullYearFirst) return ymd(Number(fullYearFirst), Number(monthAfter), Number(lastDay));
  const [, compactYear, compactMonth, compactDay] = WITHOUT_SEPARATORS.exec(text) ?? [];
  if (compactYear) return ymd(Number(compactYear), Number(compactMonth), Number(compactDay));
  const [, shortDay, , monthNumber, shortYear] = SHORT_YEAR.exec(text) ?? [];
  // The day comes first: "03.02.88" is 3 February 1988, whatever dayPartOf says of the text.
  if (shortDay && shortYear) return ymd(fullYear(shortYear), Number(monthNumber), Number(shortDay));
  const [, dayOfMonth, monthName = "", year] = MONTH_BY_NAME.exec(text) ?? [];
  if (!dayOfMonth || !year) return null;
  return ymd(fullYear(year), monthNamed(monthName), Number(dayOfMonth));
}
