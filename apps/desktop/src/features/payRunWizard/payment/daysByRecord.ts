import { holidayDaysBetween } from "@quorvex/rules/holiday/holidayDays";
import type { Facts, RunRow } from "./runRow.ts";

/**
 * The days of the row's holiday by the record of now: sickness can be entered after it. Null if the holiday has no dates, or if
 * the record had other weekdays then: fewer days are longer ones, so the hours are the same.
 */
export function daysByRecord({ holiday }: RunRow, facts: Facts): number | null {
  if (!holiday?.from || !holiday.days) return null;
  const { taken, sick } = holidayDaysBetween(holiday.from, holiday.to, facts);
  const hasOtherWeekdays = sick.length === 0 && taken.length < holiday.days;
  return hasOtherWeekdays ? null : taken.length;
}
