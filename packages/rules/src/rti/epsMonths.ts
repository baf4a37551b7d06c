/** Which tax months an EPS may report, and the days that its no-payment and inactivity months stand for. */
import type { EpsCheck, EpsContent, EpsDates, EpsFinding } from "@quorvex/contracts/eps";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonth, taxMonthEnd, taxMonthStart } from "../calendar/taxCalendar.ts";
import { cisEntered } from "./cisSuffered.ts";
import { epsDueDate, monthDueNext, taxYearStartOf } from "./epsCalendar.ts";

/** What an EPS reports, with the start year of its tax year. */
export interface EpsToCheck extends EpsContent {
  y: number;
}

/** Facts from the payrolls and the year's other EPSs. Each list holds tax months. */
export interface EpsMonthFacts {
  today: Day;
  payrollMonths: readonly number[];
  payrollMonthsNextYear: readonly number[];
  statutoryMonths: readonly number[];
}

const LONGEST_INACTIVITY = 12;
/** Statutory pay this many months ago is likely to go on. */
const RECENT_MONTHS = 2;

function isWholeBetween(value: number, least: number, most: number): boolean {
  return Number.isInteger(value) && value >= least && value <= most;
}

function isTaxMonth(month: number): boolean {
  return isWholeBetween(month, 1, 12);
}

/** An EPS may be made from the last tax month before its year. */
function opensOn(startYear: number): Day {
  return taxMonthStart(startYear - 1, 12);
}

/** True if any statutory pay type is included in the recovery, even with an amount of 0. */
export function recovers(eps: EpsToCheck): boolean {
  return (eps.recoverable?.included.length ?? 0) > 0;
}

/** True if the EPS has HMRC's group of recoverable amounts: statutory pay and CIS deductions. */
function reportsRecoverable(eps: EpsToCheck): boolean {
  return recovers(eps) || cisEntered(eps.cisSuffered);
}

/** The month that takes the same choices, with its own figures to date. None before the year has begun. */
function monthInstead({ y }: EpsToCheck, today: Day): Pick<EpsFinding, "openMonth"> {
  return taxMonthStart(y, 1) > today ? {} : { openMonth: monthDueNext(y, today) };
}

/**
 * Nothing but an allowance can be reported for a coming month. HMRC takes recoverable amounts for months 1 to
 * 11 only until the EPS is due (rules 7918 to 7929); everything else may be late.
 */
export function reportedMonthError(eps: EpsToCheck, today: Day): EpsFinding | null {
  if (today < opensOn(eps.y)) return { code: "EPS_TAXYEAR_NOT_OPEN" };
  if (!isTaxMonth(eps.taxMonth)) return { code: "EPS_TAXMONTH" };
  const from = taxMonthStart(eps.y, eps.taxMonth);
  const to = eps.taxMonth === 12 ? null : epsDueDate(eps.y, eps.taxMonth);
  if (from > today && eps.levy) return { code: "EPS_TAXMONTH_FUTURE", ...monthInstead(eps, today) };
  const isClosed = from > today || (to !== null && today > to);
  return isClosed && reportsRecoverable(eps)
    ? { code: "EPS_TAXMONTH_CLOSED", window: { from, to }, ...monthInstead(eps, today) }
    : null;
}

function monthsFrom(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, index) => first + index);
}

/** A no-payment period must be whole tax months that have begun and in which nobody was paid. */
export function noPaymentError(eps: EpsToCheck, facts: EpsMonthFacts): EpsFinding | null {
  if (!eps.noPayment) return null;
  const { fromMonth, toMonth } = eps.noPayment;
  const inOrder = isTaxMonth(fromMonth) && isTaxMonth(toMonth) && fromMonth <= toMonth;
  if (!inOrder || taxMonthStart(eps.y, toMonth) > facts.today) return { code: "EPS_NOPAY_RANGE" };
  const months = monthsFrom(fromMonth, toMonth).filter((month) =>
    facts.payrollMonths.includes(month),
  );
  return months.length > 0 ? { code: "EPS_NOPAY_RANGE", months } : null;
}

/** Counted from April of year 0, so that months of different tax years can be compared. */
function monthCount(startYear: number, month: number): number {
  return startYear * 12 + month;
}

function monthCountOf(day: Day): number {
  return monthCount(taxYearStartOf(day), taxMonth(day));
}

/** Inactivity begins with the next tax month. */
export function inactivityError(eps: EpsToCheck, facts: EpsMonthFacts): EpsFinding | null {
  if (!eps.inactivity) return null;
  const { months } = eps.inactivity;
  if (!isWholeBetween(months, 1, LONGEST_INACTIVITY)) return { code: "EPS_INACT_LENGTH" };
  const now = monthCountOf(facts.today);
  const paid = new Set([
    ...facts.payrollMonths.map((month) => monthCount(eps.y, month)),
    ...facts.payrollMonthsNextYear.map((month) => monthCount(eps.y + 1, month)),
  ]);
  const covered = monthsFrom(now + 1, now + months);
  return covered.some((month) => paid.has(month)) ? { code: "EPS_INACT_HAS_PAYROLL" } : null;
}

export function recentStatutoryPay(eps: EpsToCheck, facts: EpsMonthFacts): boolean {
  const now = monthCountOf(facts.today);
  return facts.statutoryMonths.some((month) => now - monthCount(eps.y, month) <= RECENT_MONTHS);
}

/**
 * A warning for the earliest month that is reported after its due date. An allowance claim has no due date.
 */
export function lateMonth(eps: EpsToCheck, today: Day): EpsFinding | null {
  const hasFigures = reportsRecoverable(eps) || eps.levy !== undefined || eps.final?.forYear;
  const figuresFor = hasFigures ? [eps.taxMonth] : [];
  const reported = eps.noPayment ? [eps.noPayment.fromMonth, ...figuresFor] : figuresFor;
  const month = Math.min(...reported.filter(isTaxMonth));
  if (!isTaxMonth(month)) return null;
  const due = epsDueDate(eps.y, month);
  return today > due ? { code: "EPS_LATE", month, due } : null;
}

function noPaymentDates(eps: EpsToCheck): EpsDates | null {
  const { fromMonth = 0, toMonth = 0 } = eps.noPayment ?? {};
  if (!isTaxMonth(fromMonth) || !isTaxMonth(toMonth)) return null;
  return { from: taxMonthStart(eps.y, fromMonth), to: taxMonthEnd(eps.y, toMonth) };
}

function inactivityDates(eps: EpsToCheck, today: Day): EpsDates | null {
  const months = eps.inactivity?.months ?? 0;
  if (!isWholeBetween(months, 1, LONGEST_INACTIVITY)) return null;
  const [startYear, month] = [taxYearStartOf(today), taxMonth(today)];
  return { from: taxMonthStart(startYear, month + 1), to: taxMonthEnd(startYear, month + months) };
}

/** The days that the message carries for the chosen months. */
export function resolvedDates(eps: EpsToCheck, today: Day): EpsCheck["resolved"] {
  const [noPayment, inactivity] = [noPaymentDates(eps), inactivityDates(eps, today)];
  return { ...(noPayment && { noPayment }), ...(inactivity && { inactivity }) };
}
