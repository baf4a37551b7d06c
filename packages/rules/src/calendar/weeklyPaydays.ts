/** The next payday of people who are paid every one, two or four weeks, from their last ones, oldest first. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { isBankingDay, lastBankingDay } from "./bankHolidays.ts";
import { addDays } from "./days.ts";
import { periodRange } from "./payPeriods.ts";
import { weekdayOf } from "./weeks.ts";

/** The paydays that show an employer's habits. */
const RECENT = 6;

/** The last payday, or the day for which it came early, before a weekend or bank holiday. */
function lastUsualDay(recent: readonly Day[], last: Day): Day {
  const timesOn = (day: Day) => recent.filter((one) => weekdayOf(one) === weekdayOf(day)).length;
  let usual = last;
  for (let day = addDays(last, 1); !isBankingDay(day); day = addDays(day, 1)) {
    if (timesOn(day) >= timesOn(usual)) usual = day;
  }
  return usual;
}

/** Before a bank holiday, unless that day is in a pay period that is paid already. */
export function nextWeeklyPayday(
  paydays: readonly Day[],
  freq: PayFrequency,
  weeks: number,
): Day | null {
  const recent = paydays.slice(-RECENT);
  const last = recent.at(-1);
  if (!last) return null;
  const usual = addDays(lastUsualDay(recent, last), 7 * weeks);
  const early = lastBankingDay(usual);
  const isPaidAlready = periodRange(early, freq).start !== periodRange(usual, freq).start;
  return isPaidAlready || !recent.every(isBankingDay) ? usual : early;
}
