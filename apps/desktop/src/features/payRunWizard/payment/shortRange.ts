import type { Day } from "@quorvex/contracts/payPeriod";
import type { SettledSickDay } from "@quorvex/contracts/statutoryPay";
import { daysBetween } from "@quorvex/rules/calendar/days";
import { rangesOf } from "@quorvex/rules/calendar/dayRanges";
import { formatDate } from "../../../shared/formats/dates.ts";

/** "06/10" for one day, "06/10–10/10" for several. */
export function shortRange(from: Day, to: Day, separator = "–"): string {
  return [...new Set([from, to])].map((day) => formatDate(day).slice(0, 5)).join(separator);
}

/** Older days could be taken for the same date of a later year. */
const CLEAR_WITHOUT_YEAR_DAYS = 300;

/** "02/11–05/11, 16/11". With the payment's date, days long before it have their year: "14/09/2025". */
export function daysText(days: readonly Day[], paymentDate?: Day): string {
  return rangesOf(days)
    .map(({ start, end }) => {
      const isOld = paymentDate && daysBetween(start, paymentDate) > CLEAR_WITHOUT_YEAR_DAYS;
      return isOld ? `${shortRange(start, end)}/${end.slice(0, 4)}` : shortRange(start, end);
    })
    .join(", ");
}

export function sickDaysText(days: readonly SettledSickDay[], paymentDate: Day): string {
  return daysText(
    days.map(({ day }) => day),
    paymentDate,
  );
}
