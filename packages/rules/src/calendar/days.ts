/** Calendar days as "YYYY-MM-DD" text: reading them and counting with them, free of time zones. */
import type { Day } from "@quorvex/contracts/payPeriod";

const DAY_MS = 86_400_000;
const LEADING_DAY = /^\d{4}-\d{2}-\d{2}/;
const LONDON_DAY = new Intl.DateTimeFormat("en-GB", {
  timeZone: "Europe/London",
  year: "numeric",
  month: "numeric",
  day: "numeric",
});
const DAYS_IN_400_YEARS = 146_097;
/** Days from 1 March 0000, where the count of a leap cycle begins, to 1 January 1970. */
const EPOCH_SHIFT = 719_468;

// Days are counted by arithmetic: a payment asks for some thirty of them, and Date objects would take
// most of its time. Years begin in March here, so that the leap day comes last.

function dayNumber(year: number, month: number, date: number): number {
  const marchYear = month <= 2 ? year - 1 : year;
  const monthFromMarch = (month + 9) % 12;
  const dayOfYear = Math.floor((153 * monthFromMarch + 2) / 5) + date - 1;
  const leapDays =
    Math.floor(marchYear / 4) - Math.floor(marchYear / 100) + Math.floor(marchYear / 400);
  return marchYear * 365 + leapDays + dayOfYear - EPOCH_SHIFT;
}

function numberOf(day: Day): number {
  return dayNumber(Number(day.slice(0, 4)), Number(day.slice(5, 7)), Number(day.slice(8, 10)));
}

function twoDigits(value: number): string {
  return value < 10 ? `0${value}` : String(value);
}

/** Of numbers that make a real day. */
export function dayOf(year: number, month: number, date: number): Day {
  return `${String(year).padStart(4, "0")}-${twoDigits(month)}-${twoDigits(date)}`;
}

function dayAt(number: number): Day {
  const days = number + EPOCH_SHIFT;
  const cycle = Math.floor(days / DAYS_IN_400_YEARS);
  const inCycle = days - cycle * DAYS_IN_400_YEARS;
  const yearOfCycle = Math.floor(
    (inCycle -
      Math.floor(inCycle / 1_460) +
      Math.floor(inCycle / 36_524) -
      Math.floor(inCycle / 146_096)) /
      365,
  );
  const dayOfYear =
    inCycle - (365 * yearOfCycle + Math.floor(yearOfCycle / 4) - Math.floor(yearOfCycle / 100));
  const monthFromMarch = Math.floor((5 * dayOfYear + 2) / 153);
  const date = dayOfYear - Math.floor((153 * monthFromMarch + 2) / 5) + 1;
  const month = ((monthFromMarch + 2) % 12) + 1;
  return dayOf(cycle * 400 + yearOfCycle + (month <= 2 ? 1 : 0), month, date);
}

export function daysInMonth(year: number, month: number): number {
  if (month === 2) return (year % 4 === 0 && year % 100 !== 0) || year % 400 === 0 ? 29 : 28;
  return month === 4 || month === 6 || month === 9 || month === 11 ? 30 : 31;
}

function isRealDay(year: number, month: number, date: number): boolean {
  return month >= 1 && month <= 12 && date >= 1 && date <= daysInMonth(year, month);
}

/** The day of three whole numbers, or null when the calendar has no such day. */
export function realDayOf(year: number, month: number, date: number): Day | null {
  return isRealDay(year, month, date) ? dayOf(year, month, date) : null;
}

/**
 * Calendar dates are stored as UTC midnight, so such an instant gives its UTC date. Any other instant gives
 * its date in the local time zone.
 */
function dayOfInstant(instant: Date): Day | null {
  const utcMs = instant.getTime();
  if (Number.isNaN(utcMs)) return null;
  if (utcMs % DAY_MS === 0) return dayAt(utcMs / DAY_MS);
  return dayOf(instant.getFullYear(), instant.getMonth() + 1, instant.getDate());
}

const ZERO = "0".charCodeAt(0);

/** The number that these two digits make. `toYmd` is called very often, and taking the text apart would be slower. */
function twoDigitsAt(text: string, index: number): number {
  return (text.charCodeAt(index) - ZERO) * 10 + text.charCodeAt(index + 1) - ZERO;
}

/** Converts a string, epoch milliseconds or a `Date` to YYYY-MM-DD. Null if the value isn't a valid date. */
export function toYmd(value: unknown): Day | null {
  if (value instanceof Date) return dayOfInstant(value);
  if (typeof value === "number") return dayOfInstant(new Date(value));
  if (typeof value !== "string" || value === "") return null;
  if (!LEADING_DAY.test(value)) return dayOfInstant(new Date(value));
  const year = twoDigitsAt(value, 0) * 100 + twoDigitsAt(value, 2);
  return isRealDay(year, twoDigitsAt(value, 5), twoDigitsAt(value, 8)) ? value.slice(0, 10) : null;
}

/** Like `toYmd`, but throws for an invalid date. */
export function requiredDay(value: unknown): Day {
  const day = toYmd(value);
  if (day === null) throw new RangeError(`not a date: ${String(value)}`);
  return day;
}

export function addDays(day: Day, days: number): Day {
  return dayAt(numberOf(day) + days);
}

export function nextDay(day: Day): Day {
  return addDays(day, 1);
}

/** Whole days from `from` to `to`: 1 for consecutive days. */
export function daysBetween(from: Day, to: Day): number {
  return numberOf(to) - numberOf(from);
}

/** The date in London at an instant. Payroll always uses this as "today". */
export function ukToday(now: Date = new Date()): Day {
  // Each payment asks for some of these days, and formatting is slow. Summer time only moves the last hours of a day.
  if (now.getUTCHours() < 22) return dayAt(Math.floor(now.getTime() / DAY_MS));
  // Read by name: each phone's own locale data decides the order and the separators of the text.
  const parts = LONDON_DAY.formatToParts(now);
  const numberIn = (type: Intl.DateTimeFormatPartTypes): number =>
    Number(parts.find((part) => part.type === type)?.value);
  return dayOf(numberIn("year"), numberIn("month"), numberIn("day"));
}
