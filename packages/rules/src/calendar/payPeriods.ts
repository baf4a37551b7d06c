/** Pay frequencies and the pay periods, counted in blocks from 6 April, that a payday falls into. */
import type {
  Day,
  DayRange,
  PayFrequency,
  PeriodBasis,
  PeriodIdentity,
} from "@quorvex/contracts/payPeriod";
import { penceOf, poundsOf } from "../money/pounds.ts";
import { addDays, daysBetween, nextDay, requiredDay, toYmd } from "./days.ts";
import { taxMonth, taxMonthEnd, taxMonthStart, taxWeek, taxYearOf } from "./taxCalendar.ts";

export const FREQS: readonly PayFrequency[] = [
  "W1",
  "W2",
  "W4",
  "M1",
  "M3",
  "M6",
  "MA",
  "IR",
  "IO",
];
/** A payment that is its own earnings period and has no schedule. */
export const IRREGULAR: readonly PayFrequency[] = ["IR", "IO"];
export const MONTH_BASED: readonly PayFrequency[] = ["M1", "M3", "M6", "MA"];
export const PERIODS_PER_YEAR: Readonly<Partial<Record<PayFrequency, number>>> = {
  W1: 52,
  W2: 26,
  W4: 13,
  M1: 12,
  M3: 4,
  M6: 2,
  MA: 1,
};
export const WEEKS_IN_PERIOD: Readonly<Partial<Record<PayFrequency, number>>> = {
  W1: 1,
  W2: 2,
  W4: 4,
};
export const MONTHS_IN_PERIOD: Readonly<Partial<Record<PayFrequency, number>>> = {
  M1: 1,
  M3: 3,
  M6: 6,
  MA: 12,
};
/** From one payday to the next, on average. Irregular pay has no usual interval. */
export const USUAL_INTERVAL_DAYS: Readonly<Partial<Record<PayFrequency, number>>> = {
  W1: 7,
  W2: 14,
  W4: 28,
  M1: 30.44,
  M3: 91.31,
  M6: 182.62,
  MA: 365.25,
};

const FREQUENCY_NAMES: ReadonlyMap<string, PayFrequency> = new Map([
  ...FREQS.map((freq) => [freq.toLowerCase(), freq] as const),
  ["weekly", "W1"],
  ["fortnightly", "W2"],
  ["two-weekly", "W2"],
  ["four-weekly", "W4"],
  ["monthly", "M1"],
  ["quarterly", "M3"],
  ["half-yearly", "M6"],
  ["annual", "MA"],
  ["annually", "MA"],
  ["yearly", "MA"],
  ["irregular", "IR"],
  ["one-off", "IO"],
]);

/** An upper bound for loops that count periods. No tax year has more. */
const MOST_PERIODS = 61;
/** The stub weeks at the end of the year: week 53, 54 (two-weekly) and 56 (four-weekly). */
const EXTRA_PERIOD: Readonly<Partial<Record<PayFrequency, number>>> = { W1: 53, W2: 54, W4: 56 };

export interface PeriodOptions {
  /** M3 and M6: which payment of the tax year this is, from 1. */
  paymentIndex?: number | null;
  /** IR: the days that the payment covers. */
  coveredFrom?: unknown;
  coveredTo?: unknown;
  /** IO: the days of the one-off employment. */
  employmentStartDate?: unknown;
  employmentEndDate?: unknown;
  /** Describes how the period identity was derived. */
  source?: string;
}

export function normaliseFreq(value: unknown): PayFrequency | null {
  return typeof value === "string"
    ? (FREQUENCY_NAMES.get(value.trim().toLowerCase()) ?? null)
    : null;
}

export function reqFreq(value: unknown): PayFrequency {
  const freq = normaliseFreq(value);
  if (freq === null) throw new RangeError(`not a pay frequency: ${String(value)}`);
  return freq;
}

export function basisOf(freq: PayFrequency): PeriodBasis {
  return MONTH_BASED.includes(freq) ? "month" : "week";
}

/** One period's share of an annual amount in pounds, to the nearest penny; exactly half goes up. */
export function periodShareOfAnnual(annual: number, freq: PayFrequency): number {
  const periods = PERIODS_PER_YEAR[freq];
  return periods === undefined ? 0 : poundsOf(Math.round(penceOf(annual) / periods));
}

function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null && value !== "";
}

/** The days that a payment outside any schedule covers: at least a week (CWG2 §1.7, §3.1.3). */
function atLeastAWeek(from: unknown, to: unknown): DayRange {
  const start = requiredDay(from);
  const end = isGiven(to) ? requiredDay(to) : start;
  const weekEnd = addDays(start, 6);
  return { start, end: end > weekEnd ? end : weekEnd };
}

function weekBlock(day: Day, weeks: number): DayRange {
  const year = taxYearOf(day);
  const length = 7 * weeks;
  const start = addDays(year.start, Math.floor(daysBetween(year.start, day) / length) * length);
  const end = addDays(start, length - 1);
  return { start, end: end < year.end ? end : year.end };
}

function monthBlock(day: Day, months: number): DayRange {
  const { startYear } = taxYearOf(day);
  const first = Math.floor((taxMonth(day) - 1) / months) * months + 1;
  return {
    start: taxMonthStart(startYear, first),
    end: taxMonthEnd(startYear, first + months - 1),
  };
}

/** The pay period that holds a date. */
export function periodRange(
  date: unknown,
  frequency: unknown,
  options: PeriodOptions = {},
): DayRange {
  const day = requiredDay(date);
  const freq = reqFreq(frequency);
  if (freq === "IR" && isGiven(options.coveredFrom)) {
    return atLeastAWeek(options.coveredFrom, options.coveredTo);
  }
  if (freq === "IO" && isGiven(options.employmentStartDate)) {
    return atLeastAWeek(options.employmentStartDate, options.employmentEndDate);
  }
  const months = MONTHS_IN_PERIOD[freq];
  return months === undefined
    ? weekBlock(day, WEEKS_IN_PERIOD[freq] ?? 1)
    : monthBlock(day, months);
}

/** A tax year of weeks ends with a day or two that are no whole period, and nobody counts their hours alone. */
export function wholePeriodBefore({ start }: DayRange, frequency: unknown): DayRange {
  return periodRange(addDays(start, -3), frequency);
}

/** Payments outside any schedule have no week 53 (CWG2 §1.7, §1.13). */
function weekUpTo52(day: unknown): number {
  return Math.min(52, taxWeek(day));
}

function oneOffNumber(day: Day, employmentEnd: unknown): number {
  if (!isGiven(employmentEnd)) return weekUpTo52(day);
  const end = requiredDay(employmentEnd);
  return end < taxYearOf(day).start ? 1 : weekUpTo52(end);
}

function blockNumber(position: number, length: number): number {
  return Math.ceil(position / length) * length;
}

/** The number of the PAYE table for a payday, reported as WeekNo or MonthNo. */
export function periodNumber(
  date: unknown,
  frequency: unknown,
  options: PeriodOptions = {},
): number {
  const day = requiredDay(date);
  const freq = reqFreq(frequency);
  const index = options.paymentIndex ?? 0;
  switch (freq) {
    case "W1":
    case "W2":
    case "W4":
      return blockNumber(taxWeek(day), WEEKS_IN_PERIOD[freq] ?? 1);
    case "M1":
    case "MA":
      return blockNumber(taxMonth(day), MONTHS_IN_PERIOD[freq] ?? 1);
    case "M3":
    case "M6": {
      // The first payment of the year takes the first block's table, even when it is paid earlier (CWG2 §1.7).
      const months = MONTHS_IN_PERIOD[freq] ?? 1;
      return index > 0 ? Math.min(12, months * index) : blockNumber(taxMonth(day), months);
    }
    case "IR":
      return weekUpTo52(day);
    case "IO":
      return oneOffNumber(day, options.employmentEndDate);
  }
}

/** True for a payday in week 53, 54 or 56, which is taxed on its own (CWG2 §1.13). */
export function isExtraPeriod(date: unknown, frequency: unknown): boolean {
  const freq = reqFreq(frequency);
  return periodNumber(date, freq) === EXTRA_PERIOD[freq];
}

/** The period of a date as local date-times, first instant to last, for code that works with instants. */
export function periodDates(
  date: unknown,
  frequency: unknown,
): { periodStart: Date; periodEnd: Date } {
  const freq = scheduledOrMonthly(frequency);
  const { start, end } = periodRange(isGiven(date) ? date : new Date(), freq);
  return {
    periodStart: new Date(`${start}T00:00:00.000`),
    periodEnd: new Date(`${end}T23:59:59.999`),
  };
}

function scheduledOrMonthly(frequency: unknown): PayFrequency {
  const freq = normaliseFreq(frequency);
  return freq === null || IRREGULAR.includes(freq) ? "M1" : freq;
}

function countPeriods(from: Day, lastDay: Day, freq: PayFrequency): number {
  let count = 0;
  for (let day = from; day <= lastDay && count < MOST_PERIODS; count += 1) {
    day = nextDay(periodRange(day, freq).end);
  }
  return count;
}

/** How many pay periods overlap the days from one date to another of the same tax year. */
export function periodsBetween(from: unknown, to: unknown, frequency: unknown): number {
  const first = requiredDay(from);
  const freq = scheduledOrMonthly(frequency);
  const yearEnd = taxYearOf(first).end;
  const end = toYmd(to);
  const last = end !== null && end < yearEnd ? end : yearEnd;
  if (first >= last) return 0;
  if (freq === "MA") return last === yearEnd ? 1 : 0;
  return countPeriods(first, last, freq);
}

/** How many periods are left in the tax year, from the one that holds the date; the stub week counts. */
export function remainingPeriodsInYear(date: unknown, frequency: unknown): number {
  const day = requiredDay(date);
  return countPeriods(day, taxYearOf(day).end, reqFreq(frequency));
}

export function firstPeriodStartingOnOrAfter(
  date: unknown,
  frequency: unknown,
  options: PeriodOptions = {},
): DayRange {
  const day = requiredDay(date);
  const period = periodRange(day, frequency, options);
  return period.start === day ? period : periodRange(nextDay(period.end), frequency, options);
}

export function overlaps(a: DayRange | null | undefined, b: DayRange | null | undefined): boolean {
  return Boolean(a && b && a.start <= b.end && b.start <= a.end);
}

export function buildPeriodIdentity(
  payday: unknown,
  frequency: unknown,
  options: PeriodOptions = {},
): PeriodIdentity {
  const day = requiredDay(payday);
  const freq = reqFreq(frequency);
  const year = taxYearOf(day);
  return {
    taxYear: year.label,
    taxYearStart: year.startYear,
    freq,
    basis: basisOf(freq),
    number: periodNumber(day, freq, options),
    ...periodRange(day, freq, options),
    extra: isExtraPeriod(day, freq),
    source: options.source ?? "create",
  };
}

/** The one element, WeekNo or MonthNo, that the FPS carries for a period. */
export function fpsPeriodElement(
  identity: Pick<PeriodIdentity, "basis" | "number"> | null | undefined,
): { weekNo?: number; monthNo?: number } {
  if (!identity?.number) return {};
  return identity.basis === "month" ? { monthNo: identity.number } : { weekNo: identity.number };
}
