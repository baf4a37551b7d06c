import type { DayRange } from "@quorvex/contracts/payPeriod";
import { toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { patternOf, workingDaysBetween } from "@quorvex/rules/holiday/workingDays";
import type { Facts } from "./runRow.ts";

/** The working days of a pay period, and those of them between the first and the last day of the employment. */
export function employedDays(facts: Facts, { start, end }: DayRange) {
  const [startedOn, leftOn] = [toYmd(facts.dateStarted) ?? start, leavingDayOf(facts) ?? end];
  const all = workingDaysBetween(start, end, patternOf(facts));
  return { all, employed: all.filter((day) => day >= startedOn && day <= leftOn) };
}
