/** Steps of whole calendar months. */
import type { Day } from "@quorvex/contracts/payPeriod";

/** The same day of a later month, or that month's last day when it is shorter. */
export function addYearsMonths(day: Day, years: number, months: number): Day {
  const months0 = Number(day.slice(5, 7)) - 1 + months;
  const year = Number(day.slice(0, 4)) + years + Math.floor(months0 / 12);
  const month = ((months0 % 12) + 12) % 12;
  const lastDate = new Date(Date.UTC(year, month + 1, 0)).getUTCDate();
  const date = Math.min(Number(day.slice(8, 10)), lastDate);
  return new Date(Date.UTC(year, month, date)).toISOString().slice(0, 10);
}
