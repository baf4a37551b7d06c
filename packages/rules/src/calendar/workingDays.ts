/** The days of a working pattern, in which holiday is counted. */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "./days.ts";
import { weekdayOf } from "./weeks.ts";

/** Weekdays worked, 0 for Sunday. */
export type WorkingPattern = readonly number[];

export const MONDAY_TO_FRIDAY: WorkingPattern = [1, 2, 3, 4, 5];
const MOST_DAYS = 400;

/** True only for a valid `YYYY-MM-DD` string. */
export function isDay(value: unknown): value is Day {
  return typeof value === "string" && value.length === 10 && toYmd(value) === value;
}

/** The working pattern is the qualifying days of the sick pay record. Defaults to Monday to Friday. */
export function patternOf({
  statutorySickPay,
}: Pick<Employee, "statutorySickPay">): WorkingPattern {
  const days = statutorySickPay?.qualifyingDays;
  return days?.length ? days : MONDAY_TO_FRIDAY;
}

/** Both ends included; of a longer span only the first 400 days are looked at. */
export function workingDaysBetween(
  from: unknown,
  to: unknown,
  pattern: WorkingPattern = MONDAY_TO_FRIDAY,
): Day[] {
  if (!isDay(from) || !isDay(to)) return [];
  const days: Day[] = [];
  const firstWeekday = weekdayOf(from);
  for (let offset = 0; offset < MOST_DAYS; offset += 1) {
    const day = addDays(from, offset);
    if (day > to) break;
    if (pattern.includes((firstWeekday + offset) % 7)) days.push(day);
  }
  return days;
}
