/**
 * How much of a benefit's yearly value is taxed on each payday. The value minus the amount already payrolled
 * is spread over the remaining periods, so later payments absorb any change and the last one takes the rest
 * (HMRC, "Payrolling: tax employees' benefits and expenses through your payroll").
 */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { daysBetween, nextDay } from "../calendar/days.ts";
import {
  IRREGULAR,
  MONTHS_IN_PERIOD,
  PERIODS_PER_YEAR,
  WEEKS_IN_PERIOD,
} from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { penceOf, poundsOf } from "../money/pounds.ts";
import { wholePeriods } from "../ni/severalPeriods.ts";
import {
  daysAvailable,
  earlierDay,
  laterDay,
  type ValuedDays,
  valueOfDays,
} from "./benefitYear.ts";

/** Tolerance for floating-point error. Far smaller than any fraction of a penny that one day can add. */
const BINARY_ERROR = 1e-6;

export interface RemainingOptions {
  /** A leaver's final payroll. */
  final?: boolean;
  payDay?: Day | null;
}

/** Weekly paydays are counted to 5 April: a year that begins on one has 53 of them. */
function weeklyPaydaysLeft(payDay: Day, weeks: number): number {
  return 1 + Math.floor(daysBetween(payDay, taxYearOf(payDay).end) / (7 * weeks));
}

/** The pay periods left in the tax year, this one included. */
export function remainingPeriods(
  freq: PayFrequency,
  periodNumber: number | null | undefined,
  { final = false, payDay = null }: RemainingOptions = {},
): number {
  if (final) return 1;
  const weeks = WEEKS_IN_PERIOD[freq];
  if (weeks !== undefined && payDay !== null) return weeklyPaydaysLeft(payDay, weeks);
  const length = weeks ?? MONTHS_IN_PERIOD[freq] ?? 1;
  const position = Math.ceil((periodNumber || 1) / length);
  return Math.max(1, (PERIODS_PER_YEAR[freq] ?? 52) - position + 1);
}

/** A share drops the part of a penny, which stays in the balance for later periods. */
function shareTowardZero(balancePence: number, periodsLeft: number): number {
  return Math.trunc(balancePence / periodsLeft) + 0;
}

export interface BenefitShare {
  /** The value in this tax year. */
  annual: number;
  /** Payrolled in it before this payment. */
  done: number;
  freq: PayFrequency;
  periodNumber?: number | null;
  final?: boolean;
  /** The days that an irregular or one-off payment covers. */
  irregularDays?: number | null;
  startYear: number;
  /** A payment of late wages takes the shares of the missed periods too. */
  periodsCovered?: number | null;
  payDay?: Day | null;
  /** What those days are worth, for benefits that last only part of the year. */
  irregularValue?: number;
}

/** The share of one payment in pounds. Negative if more was already payrolled than the current value. */
export function shareFor(share: BenefitShare): number {
  const { annual, freq, periodNumber, final = false, payDay, startYear } = share;
  const balancePence = penceOf(annual) - penceOf(share.done);
  if (balancePence === 0) return 0;
  if (final) return poundsOf(balancePence);
  if (IRREGULAR.includes(freq)) {
    const days = Math.max(1, share.irregularDays ?? 1);
    const value = share.irregularValue ?? valueOfDays(annual, days, startYear);
    // An over-payrolled amount is reversed in full immediately.
    return balancePence < 0 ? poundsOf(balancePence) : Math.min(poundsOf(balancePence), value);
  }
  const covered = wholePeriods(share.periodsCovered ?? 1);
  const left = remainingPeriods(freq, periodNumber, { payDay }) + covered - 1;
  return poundsOf(left <= covered ? balancePence : shareTowardZero(balancePence, left) * covered);
}

/** The share of one pay period. */
export function spreadThisPeriod({
  payrolledToDate = 0,
  ...share
}: Omit<BenefitShare, "done" | "periodsCovered"> & { payrolledToDate?: number }): number {
  return shareFor({ ...share, done: payrolledToDate });
}

/** The days that an irregular payment covers: since the last payday, or since the benefit or the tax year began. */
export function irregularDaysSince(
  lastPayDay: Day | null | undefined,
  payDay: Day,
  { from = null }: { from?: Day | null } = {},
): number {
  const yearStart = taxYearOf(payDay).start;
  const start = from !== null && from > yearStart ? from : yearStart;
  const days =
    lastPayDay && lastPayDay >= start
      ? daysBetween(lastPayDay, payDay)
      : daysBetween(start, payDay) + 1;
  return Math.max(1, days);
}

/**
 * The value of the benefits for the days that an irregular payment covers, rounded down to the penny. Each is
 * prorated over its own days, not the whole year: otherwise a car from October would be taxed at half its
 * daily value.
 */
export function irregularValueOf(
  benefits: readonly ValuedDays[],
  lastPayDay: Day | null | undefined,
  payDay: Day,
): number {
  const year = taxYearOf(payDay);
  const isFirst = !lastPayDay || lastPayDay < year.start;
  const first = earlierDay(isFirst ? year.start : nextDay(lastPayDay), payDay);
  const pence = benefits.reduce((sum, { value, from, to }) => {
    const days = daysAvailable(laterDay(from, first), earlierDay(to, payDay), year.startYear);
    const allDays = daysAvailable(from, to, year.startYear);
    return days > 0 ? sum + (penceOf(value) * days) / allDays : sum;
  }, 0);
  return poundsOf(Math.floor(pence + BINARY_ERROR));
}
