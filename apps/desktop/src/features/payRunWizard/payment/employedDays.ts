import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { patternOf, workingDaysBetween } from "@quorvex/rules/holiday/workingDays";
import { leaveRange } from "@quorvex/rules/statutory/leaveDays";
import { LEAVE_TYPES, type LeaveType } from "@quorvex/rules/statutory/leaveTypes";
import type { Facts } from "./runRow.ts";

/** The working days of a pay period, and those of them between the first and the last day of the employment. */
export function employedDays(facts: Facts, { start, end }: DayRange) {
  const [startedOn, leftOn] = [toYmd(facts.dateStarted) ?? start, leavingDayOf(facts) ?? end];
  const all = workingDaysBetween(start, end, patternOf(facts));
  return { all, employed: all.filter((day) => day >= startedOn && day <= leftOn) };
}

/** The days of the employee's leave of one type. A leave that was switched off keeps its dates. */
export function leaveOf({ key, record }: LeaveType, facts: Facts | undefined): DayRange | null {
  const leave = facts?.[record];
  return leave?.status === true ? leaveRange(key, leave) : null;
}

export function isOnLeave(day: Day, facts: Facts | undefined, types = LEAVE_TYPES): boolean {
  return types.some((type) => {
    const leave = leaveOf(type, facts);
    return leave !== null && leave.start <= day && day <= leave.end;
  });
}
