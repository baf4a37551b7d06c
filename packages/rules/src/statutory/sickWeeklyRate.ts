/**
 * A week has no more than the weekly rate of sick pay, also if two payrolls share it, or if the working days changed in it.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { sundayOf, weekdayOf } from "../calendar/weeks.ts";
import { coveredBy, type PaidTime, payrollOf } from "./paidPeriods.ts";
import { settledDays, sickDaysPaidBy } from "./settledSickDays.ts";
import { type SickDay, WEEK_UNITS } from "./sickSchedule.ts";

/** The working days of that time. For a time that wasn't paid, those of the next payroll, as if it had been paid in time. */
export function weekdaysOn(day: Day, payrolls: readonly PaidTime[]): readonly number[] | undefined {
  const payer =
    payrollOf(day, payrolls) ?? payrolls.find((payroll) => (coveredBy(payroll)?.start ?? "") > day);
  return payer?.weekdays;
}

/**
 * The day's share of the weekly rate goes by the working days of that time, as if its note had come in time. Not for an
 * absence that has qualifying days of its own.
 */
export function withShareOfThatTime(day: SickDay, payrolls: readonly PaidTime[]): SickDay {
  const then = weekdaysOn(day.ymd, payrolls);
  if (!then?.includes(weekdayOf(day.ymd))) return day;
  const units = Math.floor((day.units * day.qdsInWeek) / then.length);
  return { ...day, units, qdsInWeek: then.length };
}

/** Gives each day what the days before it have left of its week's rate. */
export function weekLimit(used = new Map<Day, number>()): (day: SickDay) => SickDay {
  return (day) => {
    const week = sundayOf(day.ymd);
    const before = used.get(week) ?? 0;
    const units = Math.min(day.units, Math.max(0, WEEK_UNITS - before));
    if (day.payable) used.set(week, before + units);
    return { ...day, units };
  };
}

/** What earlier payrolls have left of each week's rate. Not for absences that have qualifying days of their own. */
export function withinWeeklyRate(
  days: readonly SickDay[],
  payrolls: readonly RecentPayroll[],
): SickDay[] {
  const used = new Map<Day, number>();
  const paid = new Set(payrolls.flatMap(sickDaysPaidBy));
  const { removed } = settledDays(payrolls);
  for (const day of paid) {
    const worked = payrollOf(day, payrolls)?.weekdays?.length;
    const week = sundayOf(day);
    // What was paid for days that aren't sick days any more is left to the clerk.
    if (worked && !removed.has(day)) used.set(week, (used.get(week) ?? 0) + WEEK_UNITS / worked);
  }
  const limited = weekLimit(used);
  return days.map((day) => (paid.has(day.ymd) ? day : limited(day)));
}
