/** Weeks from Sunday to Saturday, in which statutory pay and holiday pay count. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween, toYmd } from "./days.ts";

const SOME_SUNDAY: Day = "2023-01-01";

/** 0 for Sunday to 6 for Saturday. */
export function weekdayOf(day: Day): number {
  return ((daysBetween(SOME_SUNDAY, day) % 7) + 7) % 7;
}

/** How many days of the range fall on these weekdays. */
export function countWeekdays({ start, end }: DayRange, weekdays: readonly number[]): number {
  const length = daysBetween(start, end) + 1;
  const first = weekdayOf(start);
  const inLastWeek = weekdays.filter((weekday) => (weekday - first + 7) % 7 < length % 7);
  return Math.floor(length / 7) * weekdays.length + inLastWeek.length;
}

/** The Sunday that begins the week of a day. */
export function sundayOf(day: Day): Day {
  return addDays(day, -weekdayOf(day));
}

/** `sundayOf` for an unvalidated date. Null if the date is invalid. */
export function weekSunday(date: unknown): Day | null {
  const day = toYmd(date);
  return day === null ? null : sundayOf(day);
}
