import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "./days.ts";

/** Days less than a week apart are one range: between them the employee didn't work, unless one of `others` lies there. */
export function rangesOf(days: readonly Day[], others: readonly Day[] = []): DayRange[] {
  const ranges: DayRange[] = [];
  for (const day of days.toSorted()) {
    const last = ranges.at(-1);
    const isSame =
      last &&
      daysBetween(last.end, day) < 7 &&
      !others.some((other) => other > last.end && other < day);
    if (isSame) last.end = day;
    else ranges.push({ start: day, end: day });
  }
  return ranges;
}
