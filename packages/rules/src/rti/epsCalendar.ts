/** The dates of tax months, and HMRC's deadlines for reporting and paying each month. */
import type { Day, DayRange, TaxYearLabel } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "../calendar/days.ts";
import {
  taxMonth,
  taxMonthEnd,
  taxMonthStart,
  taxYearFromStart,
  taxYearOf,
} from "../calendar/taxCalendar.ts";

const EPS_DUE_ON = "19";
/** From the end of a tax month, on the 5th, to the 19th. */
const DAYS_TO_REPORT = 14;
/** For payments that arrive electronically; a cheque is due on the 19th. */
const PAYE_DUE_ON = "22";
const DAYS_TO_PAY = 17;
const SATURDAY = 6;
const SUNDAY = 0;

export function taxYearStartOf(day: Day): number {
  return taxYearOf(day).startYear;
}

/** Null for an invalid date, so that callers can skip it. */
export function taxMonthOf(day: unknown): number | null {
  const known = toYmd(day);
  return known === null ? null : taxMonth(known);
}

export function taxMonthRange(startYear: number, month: number): DayRange {
  return { start: taxMonthStart(startYear, month), end: taxMonthEnd(startYear, month) };
}

export function yearLabel(startYear: number): TaxYearLabel {
  return taxYearFromStart(startYear).label;
}

/** A day of the calendar month in which a tax month ends. */
function inLastMonth(startYear: number, month: number, date: string): Day {
  return taxMonthEnd(startYear, month).slice(0, 8) + date;
}

export function epsDueDate(startYear: number, month: number): Day {
  return inLastMonth(startYear, month, EPS_DUE_ON);
}

/**
 * The month whose EPS is due next: up to the 19th, the tax month that ended on the 5th. Month 1 before the
 * year has begun, and month 12 once it is over.
 */
export function monthDueNext(startYear: number, today: Day): number {
  const dueFor = addDays(today, -DAYS_TO_REPORT);
  const yearDue = taxYearStartOf(dueFor);
  if (yearDue === startYear) return taxMonth(dueFor);
  return yearDue > startYear ? 12 : 1;
}

/** The tax year whose EPS is due next: up to 19 April, last year's. */
export function yearReportedNext(today: Day): number {
  return taxYearStartOf(addDays(today, -DAYS_TO_REPORT));
}

/** A day of the tax month whose payment is due next: up to the 22nd, the month that ended on the 5th. */
export function dayPaidNext(today: Day): Day {
  return addDays(today, -DAYS_TO_PAY);
}

/** The first day of the tax month whose payment is due next. Payments for earlier paydays were due already. */
export function firstDayPaidNext(today: Day): Day {
  const day = dayPaidNext(today);
  return taxMonthStart(taxYearStartOf(day), taxMonth(day));
}

/** The tax year whose payment is due next: up to 22 April, last year's. */
export function yearPaidNext(today: Day): number {
  return taxYearStartOf(dayPaidNext(today));
}

/** Back to the Friday before. Bank holidays are not considered. */
export function moveOffWeekend(day: Day): Day {
  const weekday = new Date(`${day}T00:00:00Z`).getUTCDay();
  if (weekday === SATURDAY) return addDays(day, -1);
  return weekday === SUNDAY ? addDays(day, -2) : day;
}

export function payeDueDate(startYear: number, month: number): Day {
  return moveOffWeekend(inLastMonth(startYear, month, PAYE_DUE_ON));
}
