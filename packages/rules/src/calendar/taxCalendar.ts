/** The tax year with its weeks and months. It runs from 6 April to 5 April. */
import type { Day, TaxYearLabel } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween, requiredDay } from "./days.ts";

export interface TaxYear {
  startYear: number;
  label: TaxYearLabel;
  start: Day;
  end: Day;
}

/**
 * The tax years that this release knows, oldest first. A table that needs every one of them has
 * `satisfies Record<SupportedYear, …>`: add a year here, and the compiler names the tables that lack it.
 */
export const SUPPORTED_YEARS = ["25-26", "26-27", "27-28"] as const;
export type SupportedYear = (typeof SUPPORTED_YEARS)[number];

export function startYearOf(label: TaxYearLabel): number {
  return 2000 + Number(label.slice(0, 2));
}

/** The start years of `SUPPORTED_YEARS`. */
export const SUPPORTED_TAX_YEARS: readonly number[] = SUPPORTED_YEARS.map(startYearOf);

function lastTwoDigits(year: number): string {
  return String(year % 100).padStart(2, "0");
}

/** A cache: every payment looks up the same few years. */
const known = new Map<number, TaxYear>();

export function taxYearFromStart(startYear: number): TaxYear {
  const found = known.get(startYear);
  if (found) return found;
  const year = Object.freeze({
    startYear,
    label: `${lastTwoDigits(startYear)}-${lastTwoDigits(startYear + 1)}`,
    start: `${startYear}-04-06`,
    end: `${startYear + 1}-04-05`,
  });
  if (known.size < 200) known.set(startYear, year);
  return year;
}

export function taxYearOf(date: unknown): TaxYear {
  const day = requiredDay(date);
  const year = Number(day.slice(0, 4));
  return taxYearFromStart(day.slice(5) >= "04-06" ? year : year - 1);
}

/** Tax week 1 to 53; week 53 is the one or two days that are left before 6 April. */
export function taxWeek(date: unknown): number {
  const day = requiredDay(date);
  return 1 + Math.floor(daysBetween(taxYearOf(day).start, day) / 7);
}

/** Tax month 1 to 12, each from the 6th to the 5th. */
export function taxMonth(date: unknown): number {
  const day = requiredDay(date);
  const calendarMonth = Number(day.slice(5, 7));
  const beforeThe6th = Number(day.slice(8, 10)) < 6;
  return ((calendarMonth + 8 - (beforeThe6th ? 1 : 0)) % 12) + 1;
}

/** The first day of tax month 1 to 12; month 13 is the next year's first. */
export function taxMonthStart(startYear: number, month: number): Day {
  const monthsFromJanuary = month + 2;
  const year = startYear + Math.floor(monthsFromJanuary / 12);
  return `${year}-${String((monthsFromJanuary % 12) + 1).padStart(2, "0")}-06`;
}

export function taxMonthEnd(startYear: number, month: number): Day {
  return addDays(taxMonthStart(startYear, month + 1), -1);
}
