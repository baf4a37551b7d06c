/** The NI letter of a veteran: V in the first 12 months of civilian employment only. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";

/**
 * The same date a year later. 29 February gives an invalid date, but it still sorts before 1 March as text.
 */
function yearAfter(day: Day): string {
  return `${Number(day.slice(0, 4)) + 1}${day.slice(4)}`;
}

export function resolveVeteranCategory(
  initialCategory: string,
  firstCivilianEmploymentStart: unknown,
  asOf: Day,
): string {
  if (initialCategory !== "V") return initialCategory;
  const start = toYmd(firstCivilianEmploymentStart);
  return start !== null && asOf < yearAfter(start) ? "V" : "A";
}
