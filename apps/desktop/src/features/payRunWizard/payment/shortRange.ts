import type { Day } from "@quorvex/contracts/payPeriod";
import { rangesOf } from "@quorvex/rules/statutory/earlierSickDays";
import { formatDate } from "../../../shared/formats/dates.ts";

/** "06/10" for one day, "06/10–10/10" for several. */
export function shortRange(from: Day, to: Day, separator = "–"): string {
  return [...new Set([from, to])].map((day) => formatDate(day).slice(0, 5)).join(separator);
}

/** "02/11–05/11, 16/11" */
export function daysText(days: readonly Day[]): string {
  return rangesOf(days)
    .map(({ start, end }) => shortRange(start, end))
    .join(", ");
}
