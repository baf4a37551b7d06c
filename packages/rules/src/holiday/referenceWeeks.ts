/** The weeks, Sunday to Saturday, before a leave that its average pay is worked on (ERA 1996 ss. 221 to 224). */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";
import { sundayOf } from "../calendar/weeks.ts";

export const MOST_WEEKS_BACK = 104;
export const WEEKS_AVERAGED = 52;

/** The Saturday of the last complete week before a leave. */
export function referenceEnd(leaveStart: Day): Day {
  return addDays(sundayOf(leaveStart), -1);
}

/** Every week that may be looked at, newest first. */
export function referenceWeeks(leaveStart: Day): DayRange[] {
  const lastEnd = referenceEnd(leaveStart);
  return Array.from({ length: MOST_WEEKS_BACK }, (_, back) => {
    const end = addDays(lastEnd, -7 * back);
    return { start: addDays(end, -6), end };
  });
}
