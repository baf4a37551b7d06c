/** The fraction of a year that a payment covers: from its pay frequency, or from its dates for IR and IO. */
import type { EarningsPeriod } from "@quorvex/contracts/earningsPeriod";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween, toYmd } from "../calendar/days.ts";
import { addYearsMonths } from "../calendar/monthSteps.ts";
import { penceOf, poundsOf } from "../money/pounds.ts";

/** The longest irregular earnings period: one year, a leap year included. */
export const MAX_IRREGULAR_DAYS = 366;

/** n/d of a year. */
export interface YearShare {
  n: number;
  d: number;
}

const ONE_WEEK: YearShare = { n: 1, d: 52 };
const PERIOD: ReadonlyMap<string, YearShare> = new Map([
  ["W1", ONE_WEEK],
  ["W2", { n: 2, d: 52 }],
  ["W4", { n: 4, d: 52 }],
  ["M1", { n: 1, d: 12 }],
  ["M3", { n: 3, d: 12 }],
  ["M6", { n: 6, d: 12 }],
  ["MA", { n: 1, d: 1 }],
]);
/** 365 in a leap year too. */
const UNITS_PER_YEAR = { weeks: 52, months: 12, days: 365 } as const;

/** An irregular payment without an earnings period is treated as one week (CWG2 §3.1.3). */
export function shareOfIrregular(earningsPeriod: EarningsPeriod | null | undefined): YearShare {
  return earningsPeriod
    ? { n: earningsPeriod.n, d: UNITS_PER_YEAR[earningsPeriod.kind] }
    : ONE_WEEK;
}

function isIrregular(freq: string): boolean {
  return freq === "IR" || freq === "IO";
}

/** Null for an unknown frequency. */
export function shareOfYear(
  freq: string,
  earningsPeriod?: EarningsPeriod | null,
): YearShare | null {
  return isIrregular(freq) ? shareOfIrregular(earningsPeriod) : (PERIOD.get(freq) ?? null);
}

export interface PaymentDates {
  freq: PayFrequency;
  payDay?: Day | null;
  /** IR: the days that the payment covers. */
  coveredFrom?: Day | null;
  coveredTo?: Day | null;
  /** IO: the days of the one-off employment. */
  employmentStart?: Day | null;
  employmentEnd?: Day | null;
}

/** Accepts only a valid `YYYY-MM-DD` string, not the other date forms that `toYmd` accepts. */
function realDay(value: Day | null | undefined): Day | null {
  return value && toYmd(value) === value ? value : null;
}

function oneWeek(from: Day | null, to: Day | null, defaulted: boolean): EarningsPeriod {
  return { kind: "weeks", n: 1, days: 7, from, to, defaulted };
}

/** The number of months from `from` to `to` inclusive, or 0 if that isn't a whole number from 1 to 12. */
function wholeMonths(from: Day, to: Day): number {
  const after = addDays(to, 1);
  for (let months = 1; months <= 12; months += 1) {
    const step = addYearsMonths(from, 0, months);
    if (step >= after) return step === after ? months : 0;
  }
  return 0;
}

function periodOfDays(from: Day, to: Day): EarningsPeriod {
  const days = daysBetween(from, to) + 1;
  const dates = { days, from, to, defaulted: false };
  // Weeks come first: 1 to 28 February is four weeks, not a month.
  if (days % 7 === 0) return { kind: "weeks", n: days / 7, ...dates };
  const months = wholeMonths(from, to);
  return months > 0 ? { kind: "months", n: months, ...dates } : { kind: "days", n: days, ...dates };
}

/** The earnings period of an irregular or one-off payment; null for a scheduled one. */
export function earningsPeriodFor(payment: PaymentDates): EarningsPeriod | null {
  if (!isIrregular(payment.freq)) return null;
  const isOneOff = payment.freq === "IO";
  const from = realDay(isOneOff ? payment.employmentStart : payment.coveredFrom);
  const to = realDay((isOneOff ? payment.employmentEnd : payment.coveredTo) || payment.payDay);
  if (from === null || to === null || to < from) return oneWeek(from, to, true);
  const days = daysBetween(from, to) + 1;
  if (days > MAX_IRREGULAR_DAYS) return oneWeek(from, to, true);
  return days <= 7 ? { ...oneWeek(from, to, false), days } : periodOfDays(from, to);
}

export type IrregularPeriodProblem = "" | "BAD_DATE" | "END_BEFORE_START" | "TOO_LONG";

/** Validates the dates entered for an irregular payment. `to` is optional and defaults to the payday. */
export function irregularPeriodProblem(
  from: Day | null | undefined,
  to: Day | null | undefined,
): IrregularPeriodProblem {
  if (!from && !to) return "";
  const start = realDay(from);
  if (start === null || (to && realDay(to) === null)) return "BAD_DATE";
  if (!to) return "";
  if (to < start) return "END_BEFORE_START";
  return daysBetween(start, to) + 1 > MAX_IRREGULAR_DAYS ? "TOO_LONG" : "";
}

/** One period's share of an annual loan threshold in whole pence, never rounded up. */
export function loanPeriodThreshold(
  annual: number,
  freq: string,
  earningsPeriod?: EarningsPeriod | null,
): number {
  const share = shareOfYear(freq, earningsPeriod);
  return share ? poundsOf(Math.floor((penceOf(annual) * share.n) / share.d)) : annual;
}

/** The fraction of the annual qualifying earnings band that applies to one payment. */
export function pensionPeriodFactor(
  freq: string,
  earningsPeriod?: EarningsPeriod | null,
): number | null {
  const share = shareOfYear(freq, earningsPeriod);
  return share ? share.n / share.d : null;
}
