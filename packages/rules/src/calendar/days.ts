/** Calendar days as "YYYY-MM-DD" text: reading them and counting with them, free of time zones. */
import type { Day } from "@quorvex/contracts/payPeriod";

const DAY_MS = 86_400_000;
const LEADING_DAY = /^(\d{4})-(\d{2})-(\d{2})/;
const LONDON_DAY = new Intl.DateTimeFormat("en-CA", { timeZone: "Europe/London" });

function dayAt(utcMs: number): Day {
  return new Date(utcMs).toISOString().slice(0, 10);
}

function utcMsOf(day: Day): number {
  return Date.UTC(Number(day.slice(0, 4)), Number(day.slice(5, 7)) - 1, Number(day.slice(8, 10)));
}

function twoDigits(value: number): string {
  return String(value).padStart(2, "0");
}

function realDay(year: string, month: string, date: string): Day | null {
  const day = `${year}-${month}-${date}`;
  const utcMs = utcMsOf(day);
  return Number.isFinite(utcMs) && dayAt(utcMs) === day ? day : null;
}

/**
 * An instant at UTC midnight is how a stored calendar date looks, so it means that date;
 * any other instant means the day that the clock on the wall shows.
 */
function dayOfInstant(instant: Date): Day | null {
  const utcMs = instant.getTime();
  if (Number.isNaN(utcMs)) return null;
  if (utcMs % DAY_MS === 0) return dayAt(utcMs);
  const year = String(instant.getFullYear()).padStart(4, "0");
  return `${year}-${twoDigits(instant.getMonth() + 1)}-${twoDigits(instant.getDate())}`;
}

/** The day that a text, a number of milliseconds or a date-time means; null when it means none. */
export function toYmd(value: unknown): Day | null {
  if (value instanceof Date) return dayOfInstant(value);
  if (typeof value === "number") return dayOfInstant(new Date(value));
  if (typeof value !== "string" || value === "") return null;
  const [, year, month, date] = LEADING_DAY.exec(value) ?? [];
  if (year && month && date) return realDay(year, month, date);
  return dayOfInstant(new Date(value));
}

/** `toYmd` for a date that has to be there. */
export function requiredDay(value: unknown): Day {
  const day = toYmd(value);
  if (day === null) throw new RangeError(`not a date: ${String(value)}`);
  return day;
}

export function addDays(day: Day, days: number): Day {
  return dayAt(utcMsOf(day) + days * DAY_MS);
}

export function nextDay(day: Day): Day {
  return addDays(day, 1);
}

/** Whole days from `from` to `to`: 1 for consecutive days. */
export function daysBetween(from: Day, to: Day): number {
  return (utcMsOf(to) - utcMsOf(from)) / DAY_MS;
}

/** The calendar day in London at an instant: the only "today" that payroll knows. */
export function ukToday(now: Date = new Date()): Day {
  return LONDON_DAY.format(now);
}
