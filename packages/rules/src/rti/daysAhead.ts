/** How far ahead an FPS may report that somebody starts or leaves. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";

const MAX_DAYS_AHEAD = 30;

/** HMRC takes a start or leaving date from this day on (rules 7828 and 7831). */
export function firstDayToReport(day: Day): Day {
  return addDays(day, -MAX_DAYS_AHEAD);
}

export function isTooFarAhead(day: Day, today: Day): boolean {
  return firstDayToReport(day) > today;
}
