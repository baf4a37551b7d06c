/** Steps of whole calendar months. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, dayOf, daysInMonth } from "./days.ts";

/** The same day of a later month, or that month's last day when it is shorter. */
export function addYearsMonths(day: Day, years: number, months: number): Day {
  const months0 = Number(day.slice(5, 7)) - 1 + months;
  const year = Number(day.slice(0, 4)) + years + Math.floor(months0 / 12);
  const month = ((months0 % 12) + 12) % 12;
  const date = Math.min(Number(day.slice(8, 10)), daysInMonth(year, month + 1));
  return dayOf(year, month + 1, date);
}

/** The calendar month of a day, with as many before it as are asked for. */
export function calendarMonths(day: Day, months = 1): DayRange {
  const first = `${day.slice(0, 7)}-01`;
  return {
    start: addYearsMonths(first, 0, 1 - months),
    end: addDays(addYearsMonths(first, 0, 1), -1),
  };
}
