/**
 * The 52-week holiday rate of a worker whose pay periods are longer than a week. A week's pay is its hours at the
 * average hourly pay of their period; a week whose hours aren't known is left out, never guessed.
 */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "../calendar/days.ts";
import { weekdayOf } from "../calendar/weeks.ts";
import { isDay, MONDAY_TO_FRIDAY, type WorkingPattern } from "../calendar/workingDays.ts";
import {
  chooseWeeks,
  type HoursSpan,
  type PaidBefore,
  type PeriodWeekLeftOut,
  type ReferenceWeek,
  type WorkedPeriod,
} from "./periodWeeks.ts";
import { referenceWeeks } from "./referenceWeeks.ts";
import { roundHolidayPay } from "./roundHolidayPay.ts";
import { averageExtras, averageWeeks, type WeekAverages } from "./weekAverages.ts";

export interface PeriodHolidayRate extends WeekAverages {
  skipped: Record<PeriodWeekLeftOut, number>;
  /** Newest first. */
  weeks: ReferenceWeek[];
}

export interface PeriodExtras extends Pick<
  WeekAverages,
  "weeksUsed" | "complete" | "extrasWeeklyPence"
> {
  skipped: Record<Exclude<PeriodWeekLeftOut, "missingHours">, number>;
}

export interface LeaveStartError {
  error: "LEAVE_START";
}

export interface PeriodRateOptions {
  /** Commission and regular overtime count in the employee's holiday pay. */
  includeExtras?: boolean;
  pattern?: WorkingPattern;
  /** The first day of the job. */
  startedOn?: Day | null;
}

function isInside(inner: DayRange, outer: DayRange): boolean {
  return inner.start >= outer.start && inner.end <= outer.end;
}

function centiOf(spans: readonly HoursSpan[]): number {
  return spans.reduce((sum, { centi }) => sum + centi, 0);
}

/** The period's extras for the calendar days that it shares with the week. */
function extrasInWeek({ start, end, extrasPence }: WorkedPeriod, week: DayRange): number {
  if (extrasPence === 0) return 0;
  const first = start > week.start ? start : week.start;
  const last = end < week.end ? end : week.end;
  return (extrasPence * (daysBetween(first, last) + 1)) / (daysBetween(start, end) + 1);
}

/** True if every working day of the week is in a paid period. Otherwise it would look like a short week. */
function isCovered(
  week: DayRange,
  periods: readonly WorkedPeriod[],
  pattern = MONDAY_TO_FRIDAY,
): boolean {
  if (periods.some((period) => isInside(week, period))) return true;
  return Array.from({ length: 7 }, (_, offset) => addDays(week.start, offset))
    .filter((day) => pattern.includes(weekdayOf(day)))
    .every((day) => periods.some(({ start, end }) => start <= day && day <= end));
}

/** True if the job began after the week's first working day. Only complete weeks count (Working Time Regulations 1998, reg. 16). */
function isStartersWeek(
  { start, end }: DayRange,
  { startedOn, pattern = MONDAY_TO_FRIDAY }: PeriodRateOptions,
): boolean {
  if (!startedOn || startedOn < start || startedOn > end) return false;
  const weekday = weekdayOf(startedOn);
  return pattern.includes(weekday) && pattern.some((day) => day < weekday);
}

function weekOfPeriods(
  week: DayRange,
  periods: readonly WorkedPeriod[],
  options: PeriodRateOptions,
): ReferenceWeek | PeriodWeekLeftOut {
  const areHoursKnown = periods.every(({ segments }) => segments !== null);
  const isComplete = isCovered(week, periods, options.pattern) && !isStartersWeek(week, options);
  if (!areHoursKnown || !isComplete) return "missingHours";
  const sums = { payPence: 0, hoursCenti: 0, extrasPence: 0, holidayCenti: 0 };
  for (const period of periods) {
    const worked = period.segments?.filter(
      (span) => isInside(span, week) && isInside(span, period),
    );
    const hours = centiOf(worked ?? []);
    // Hours without a pay record for them are never given a guessed rate.
    if (hours > 0 && period.hoursCenti <= 0) return "noPay";
    sums.payPence += hours > 0 ? (period.payPence * hours) / period.hoursCenti : 0;
    sums.hoursCenti += hours;
    sums.holidayCenti += centiOf(period.holidaySegments.filter((span) => isInside(span, week)));
    sums.extrasPence += extrasInWeek(period, week);
  }
  const payPence = roundHolidayPay(sums.payPence);
  return payPence > 0 ? { ...week, ...sums, payPence, source: "payroll" } : "noPay";
}

export function rateOverWeeks(
  weeks: readonly DayRange[],
  paid: PaidBefore,
  options: PeriodRateOptions,
): PeriodHolidayRate {
  const chosen = chooseWeeks(weeks, paid, (week, own) => weekOfPeriods(week, own, options));
  return {
    ...averageWeeks(chosen.weeks, options.includeExtras === true),
    skipped: chosen.skipped,
    weeks: chosen.weeks.map((week) => ({
      ...week,
      holidayCenti: roundHolidayPay(week.holidayCenti),
      extrasPence: roundHolidayPay(week.extrasPence),
    })),
  };
}

/** For a fixed salary no hours are needed: every week that overlaps a period counts as a whole week. */
export function extrasOverWeeks(weeks: readonly DayRange[], paid: PaidBefore): PeriodExtras {
  const chosen = chooseWeeks(weeks, paid, (week, own) => ({
    ...week,
    payPence: 0,
    hoursCenti: 0,
    extrasPence: own.reduce((sum, period) => sum + extrasInWeek(period, week), 0),
    holidayCenti: 0,
    source: "payroll",
  }));
  const { weeksUsed, complete, extrasWeeklyPence } = averageExtras(chosen.weeks);
  const { missingHours: _, ...skipped } = chosen.skipped;
  return { weeksUsed, complete, extrasWeeklyPence, skipped };
}

/** `leaveStart` is the first day of the leave, or of the pay period that it is paid in. */
export function periodHolidayRate(
  input: { leaveStart: unknown } & PaidBefore & PeriodRateOptions,
): PeriodHolidayRate | LeaveStartError {
  return isDay(input.leaveStart)
    ? rateOverWeeks(referenceWeeks(input.leaveStart), input, input)
    : { error: "LEAVE_START" };
}

export function extrasWeeklyFromPeriods(
  input: { leaveStart: unknown } & PaidBefore,
): PeriodExtras | LeaveStartError {
  return isDay(input.leaveStart)
    ? extrasOverWeeks(referenceWeeks(input.leaveStart), input)
    : { error: "LEAVE_START" };
}
