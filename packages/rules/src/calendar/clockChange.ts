/** Britain's clocks: forward at 1:00 on the last Sunday of March, and back at 2:00 on that of October. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "./days.ts";
import { weekdayOf } from "./weeks.ts";

export const MINUTES_IN_DAY = 1_440;
const [ONE, TWO] = [60, 120];

function changeOn(day: Day): -60 | 0 | 60 {
  const month = day.slice(5, 7);
  const isLastSunday = weekdayOf(day) === 0 && day.slice(8) > "24";
  if (!isLastSunday) return 0;
  return month === "03" ? -60 : month === "10" ? 60 : 0;
}

/**
 * By how many minutes a shift is longer than its clock times say. `start` and `end` are minutes after the first midnight
 * of `day`. In the hour that the clocks repeat or leave out, nobody can tell.
 */
export function clockChangeIn(day: Day, start: number, end: number): number {
  let change = 0;
  for (let date = day, midnight = 0; midnight < end; midnight += MINUTES_IN_DAY) {
    if (start <= midnight + ONE && end >= midnight + TWO) change += changeOn(date);
    date = addDays(date, 1);
  }
  return change;
}
