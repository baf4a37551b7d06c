/** The usual basic pay of one payment. Beside a leave whose pay replaces it, it is for the other days alone. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { addDays } from "../../calendar/days.ts";
import { leavingDayOf } from "../../calendar/leavingDay.ts";
import { calendarMonths } from "../../calendar/monthSteps.ts";
import {
  IRREGULAR,
  MONTHS_IN_PERIOD,
  normaliseFreq,
  periodRange,
} from "../../calendar/payPeriods.ts";
import { weekdayOf } from "../../calendar/weeks.ts";
import { patternOf, workingDaysBetween } from "../../calendar/workingDays.ts";
import { toPenny } from "../../money/pounds.ts";
import { daysPaidAsLeave } from "../../statutory/leaveDays.ts";
import { palOnly } from "../guards/runEligibility.ts";
import { type UsualPay, usualPay } from "../usualPay.ts";
import { leavePayOf, replacedDays } from "./leavePayOf.ts";

const EVERY_DAY = [0, 1, 2, 3, 4, 5, 6];

export interface DaysBesideLeave {
  /** The time that the payment would be for without the leave. */
  time: DayRange;
  /** The days of it that are outside the leave, with their weekends. */
  days: Day[];
  /** How many of them are working days, and how many working days there are with those of the leave. */
  worked: number;
  all: number;
}

/**
 * The time that a payday's usual pay is worked out for, with that of missed periods that the payment also covers. Most salaries
 * are for calendar months. Leave pay, and the hours that employers enter, go by HMRC's, from the 6th. Null for a payment outside
 * any schedule.
 */
export function timeOfPay(
  terms: Pick<PayrollCreateRow, "payrollType" | "salaryType">,
  payDay: Day,
  periods = 1,
): DayRange | null {
  const freq = normaliseFreq(terms.payrollType);
  if (freq === null || IRREGULAR.includes(freq)) return null;
  const months = terms.salaryType === "hourly" ? undefined : MONTHS_IN_PERIOD[freq];
  const own = months ? calendarMonths(payDay, months) : periodRange(payDay, freq);
  const before = periods > 1 ? timeOfPay(terms, addDays(own.start, -1), periods - 1) : null;
  return { start: before?.start ?? own.start, end: own.end };
}

/** The days that the usual pay of a payment is for. Null without a leave in that time. */
export function daysBesideLeave(
  facts: PayrollCreateRow,
  payDay: Day,
  periods = 1,
): DaysBesideLeave | null {
  const freq = normaliseFreq(facts.payrollType);
  const time = timeOfPay(facts, payDay, periods);
  if (freq === null || time === null) return null;
  const leave = leavePayOf(facts, payDay, freq, false);
  const leaves = [
    ...(leave ? replacedDays(facts, leave) : []),
    ...daysPaidAsLeave(facts.recentPayrolls, facts),
  ];
  if (!leave?.totalPence && leaves.length === 0) return null;
  const pattern = patternOf(facts);
  const workingDaysOf = (days: readonly Day[]) =>
    days.filter((day) => pattern.includes(weekdayOf(day))).length;
  const all = workingDaysBetween(time.start, time.end, pattern).length;
  const outside = workingDaysBetween(time.start, time.end, EVERY_DAY).filter(
    (day) => !leaves.some((one) => day >= one.start && day <= one.end),
  );
  // Leave pay goes on after the final payment, and the salary doesn't.
  const isAfterLeaving = palOnly(facts) && Boolean(leave?.totalPence);
  if (workingDaysOf(outside) === all && !isAfterLeaving) return null;
  const leavingDay = leavingDayOf(facts);
  const days = outside.filter((day) => leavingDay === null || day <= leavingDay);
  return { time, days, worked: workingDaysOf(days), all };
}

export function usualPayOn(facts: PayrollCreateRow, payDay: Day, periods: number): UsualPay {
  const usual = usualPay(facts, periods);
  const beside = daysBesideLeave(facts, payDay, periods);
  if (!beside) return usual;
  const partOf = (amount: number) => toPenny((amount * beside.worked) / beside.all);
  return {
    ...usual,
    salary: partOf(usual.salary),
    workingHours: usual.workingHours === null ? null : partOf(usual.workingHours),
  };
}
