import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "./days.ts";

/** From the first day of them all to the last one. */
export function spanOf(ranges: readonly DayRange[]): DayRange | undefined {
  const start = ranges.map((range) => range.start).toSorted()[0];
  const end = ranges
    .map((range) => range.end)
    .toSorted()
    .at(-1);
  return start && end ? { start, end } : undefined;
}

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
