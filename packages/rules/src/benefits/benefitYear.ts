/** Date helpers for benefits: parsing stored dates, and counting days within a tax year. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { daysBetween, toYmd } from "../calendar/days.ts";
import { taxYearFromStart } from "../calendar/taxCalendar.ts";
import { poundsOf } from "../money/pounds.ts";
import { P, toU } from "../paye/units.ts";

type MaybeDay = Day | null | undefined;

const STARTS_WITH_DAY = /^\d{4}-\d{2}-\d{2}/u;

/** Accepts a `Date` or text starting with YYYY-MM-DD. Null otherwise, because 01/04/2026 is ambiguous. */
export function recordDay(value: unknown): Day | null {
  const isDay = typeof value === "string" ? STARTS_WITH_DAY.test(value) : value instanceof Date;
  return isDay ? toYmd(value) : null;
}

/** The later of two days; a missing one doesn't count. */
export function laterDay(a: MaybeDay, b: MaybeDay): Day | null {
  if (!a || !b) return a || b || null;
  return a > b ? a : b;
}

/** The earlier of two days; a missing one doesn't count. */
export function earlierDay(a: MaybeDay, b: MaybeDay): Day | null {
  if (!a || !b) return a || b || null;
  return a < b ? a : b;
}

export function daysInTaxYear(startYear: number): number {
  const { start, end } = taxYearFromStart(startYear);
  return daysBetween(start, end) + 1;
}

/** The days of the tax year from one day to another, both counted; a missing one leaves that side open. */
export function daysAvailable(from: MaybeDay, to: MaybeDay, startYear: number): number {
  const year = taxYearFromStart(startYear);
  const first = from && from > year.start ? from : year.start;
  const last = to && to < year.end ? to : year.end;
  return Math.max(0, daysBetween(first, last) + 1);
}

/** A yearly amount in pounds, pro rata for `days` of the tax year and rounded down to the penny. */
export function valueOfDays(yearlyRate: number, days: number, startYear: number): number {
  return poundsOf(Math.floor((toU(yearlyRate) * days) / (P * daysInTaxYear(startYear))));
}

/** A benefit's value in the tax year, in pounds, and the date range that the value covers. */
export interface ValuedDays {
  value: number;
  from: Day | null;
  to: Day | null;
}

export function isInTaxYear(day: Day, startYear: number): boolean {
  const { start, end } = taxYearFromStart(startYear);
  return day >= start && day <= end;
}

/** The day of the tax year on which a yearly amount falls due again; 29 February becomes the 28th. */
export function anniversaryIn(start: Day, startYear: number): Day {
  const monthAndDay = start.slice(4);
  const year = monthAndDay >= "-04-06" ? startYear : startYear + 1;
  return toYmd(`${year}${monthAndDay}`) ?? `${year}-02-28`;
}
