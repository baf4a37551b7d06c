import type { Day } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "@quorvex/rules/calendar/days";
import { rangesOf } from "@quorvex/rules/calendar/dayRanges";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { patternOf, workingDaysBetween } from "@quorvex/rules/calendar/workingDays";
import { weekdaysOn } from "@quorvex/rules/statutory/sickWeeklyRate";
import { formatDate } from "../../../shared/formats/dates.ts";
import type { Facts } from "./runRow.ts";
import type { WorkedRow } from "./workRow.ts";

const EVERY_DAY = [0, 1, 2, 3, 4, 5, 6];

/** "06/10" for one day, "06/10–10/10" for several. */
export function shortRange(from: Day, to: Day, separator = "–"): string {
  return [...new Set([from, to])].map((day) => formatDate(day).slice(0, 5)).join(separator);
}

/** Older days could be taken for the same date of a later year. */
const CLEAR_WITHOUT_YEAR_DAYS = 300;

/**
 * "02/11–05/11, 16/11". With the payment's date, days long before it have their year: "14/09/2025". A range contains none of
 * `others`.
 */
export function daysText(
  days: readonly Day[],
  paymentDate?: Day,
  others: readonly Day[] = [],
): string {
  return rangesOf(days, others)
    .map(({ start, end }) => {
      const isOld = paymentDate && daysBetween(start, paymentDate) > CLEAR_WITHOUT_YEAR_DAYS;
      return isOld ? `${shortRange(start, end)}/${end.slice(0, 4)}` : shortRange(start, end);
    })
    .join(", ");
}

/** Between the days of a range lie only days without work, by the working days of that time and of today. */
export function sickDaysText(
  days: readonly Day[],
  { facts, basis }: Pick<WorkedRow, "basis"> & { facts: Facts },
): string {
  const [first, last] = [days.toSorted()[0], days.toSorted().at(-1)];
  const isWorkingDay = (day: Day) =>
    [patternOf(facts), weekdaysOn(day, facts.recentPayrolls) ?? []].some((weekdays) =>
      weekdays.includes(weekdayOf(day)),
    );
  const others = workingDaysBetween(first, last, EVERY_DAY).filter(
    (day) => !days.includes(day) && isWorkingDay(day),
  );
  return daysText(days, basis.paymentDate, others);
}
