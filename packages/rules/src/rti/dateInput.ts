/** Calendar days as people type them and as import files hold them. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, realDayOf } from "../calendar/days.ts";

const ISO_DATE_TIME =
  /^(\d{4}-\d{2}-\d{2})(?:T\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?(?:Z|[+-]\d{2}:?\d{2})?)?$/u;
/** The same separator twice, day first; a month-first date is never read. */
const DAY_FIRST = /^(\d{1,2})([/.-])(\d{1,2})\2(\d{4})$/u;
const SERIAL_TEXT = /^\d{5}(?:\.\d+)?$/u;
/** The spreadsheet serial number of 31 December 9999. */
const LAST_SERIAL = 2_958_465;
/** The spreadsheet serial number of 29 February 1900, a date that doesn't exist. */
const NO_SUCH_SERIAL = 60;
const SERIAL_OF_1970 = 25_569;

/** The day of three numbers, or null when there is no such day. */
export function ymd(year: number, month: number, day: number): Day | null {
  if (![year, month, day].every(Number.isInteger)) return null;
  return year < 1000 || year > 9999 ? null : realDayOf(year, month, day);
}

function ymdOfText(text: string): Day | null {
  return ymd(Number(text.slice(0, 4)), Number(text.slice(5, 7)), Number(text.slice(8, 10)));
}

/** The date part of an ISO string, ignoring any time and offset. A `Date` gives its UTC date. */
export function isoDateInput(value: unknown): Day | null {
  if (value instanceof Date) {
    return ymd(value.getUTCFullYear(), value.getUTCMonth() + 1, value.getUTCDate());
  }
  const day = typeof value === "string" ? ISO_DATE_TIME.exec(value.trim())?.[1] : undefined;
  return day === undefined ? null : ymdOfText(day);
}

function dayOfSerial(serial: number): Day | null {
  if (!(serial >= 1 && serial <= LAST_SERIAL)) return null;
  const whole = Math.floor(serial);
  return whole === NO_SUCH_SERIAL ? null : addDays("1970-01-01", whole - SERIAL_OF_1970);
}

/** The day of a date cell: ISO, day first, or a spreadsheet's day number. */
export function parseDate(value: unknown): Day | null {
  if (typeof value === "number") return dayOfSerial(value);
  if (typeof value !== "string") return isoDateInput(value);
  const text = value.trim();
  const iso = isoDateInput(text);
  if (iso !== null) return iso;
  const [, day, , month, year] = DAY_FIRST.exec(text) ?? [];
  if (day && month && year) return ymd(Number(year), Number(month), Number(day));
  return SERIAL_TEXT.test(text) ? dayOfSerial(Number(text)) : null;
}

/** True for a date of birth that is no real day or lies after today. */
export function dobProblem(day: Day | null, today: Day): boolean {
  return day === null || day > today;
}
