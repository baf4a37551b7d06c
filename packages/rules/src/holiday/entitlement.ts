/** How many days of holiday the Working Time Regulations 1998 give. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "../calendar/days.ts";
import { addYearsMonths } from "../calendar/monthSteps.ts";
import { isDay } from "../calendar/workingDays.ts";
import { calculateProRatedHoliday } from "./holidayCalculator.ts";

/** Regulations 13 and 13A: 4 weeks and 1.6 weeks, together at most 28 days. */
const STATUTORY_HUNDREDTH_WEEKS = 560;
const MOST_STATUTORY_DAYS = 28;
const REG_13_HUNDREDTH_WEEKS = 400;
/** Leave is built up month by month (regulation 15A) only in employments that began after this day. */
const BUILT_UP_AFTER: Day = "2001-10-25";
/** Tolerance for floating-point error. */
const BINARY_ERROR = 1e-9;

function daysOfWeeks(hundredthWeeks: number, daysPerWeek: number): number {
  return daysPerWeek > 0 ? Math.round(hundredthWeeks * Math.min(7, daysPerWeek)) / 100 : 0;
}

/** Days of statutory holiday a year. */
export function statutoryDays(daysPerWeek: number): number {
  return Math.min(MOST_STATUTORY_DAYS, daysOfWeeks(STATUTORY_HUNDREDTH_WEEKS, daysPerWeek));
}

/** The days of a leave year that carry average commission and regular overtime (regulation 16(3ZA)). */
export function reg13Days(daysPerWeek: number): number {
  return daysOfWeeks(REG_13_HUNDREDTH_WEEKS, daysPerWeek);
}

/** The entitlement for the days of a leave year in which somebody is employed. The whole one if the year isn't known. */
export function entitlementInYear({
  annualDays,
  leaveYear: { start, end },
  startedOn,
  leavingDay,
}: {
  annualDays: number;
  leaveYear: Partial<DayRange>;
  startedOn: Day | null;
  leavingDay: Day | null;
}): number {
  if (start === undefined || end === undefined) return annualDays;
  const first = startedOn !== null && startedOn > start ? startedOn : start;
  const last = leavingDay !== null && leavingDay < end ? leavingDay : end;
  const employedDays = Math.max(0, daysBetween(first, last) + 1);
  return calculateProRatedHoliday(annualDays, employedDays, daysBetween(start, end) + 1);
}

/** Part of a day counts as half a day, and more than half as a whole one (regulation 15A(3)). */
function upToHalfDay(days: number): number {
  return Math.ceil((days - BINARY_ERROR) * 2) / 2 + 0;
}

export interface FirstYearAccrual {
  /** The last day of the first year of employment. */
  yearEnd: Day;
  /** Months of that year begun. */
  months: number;
  accruedDays: number;
}

/** The leave built up by a day; null outside the first year of employment. */
export function firstYearAccrued({
  employmentStart,
  onDay,
  annualDays,
}: {
  employmentStart: unknown;
  onDay: unknown;
  annualDays: number;
}): FirstYearAccrual | null {
  if (!isDay(employmentStart) || !isDay(onDay) || employmentStart <= BUILT_UP_AFTER) return null;
  const yearEnd = addDays(addYearsMonths(employmentStart, 1, 0), -1);
  if (onDay < employmentStart || onDay > yearEnd) return null;
  const monthStarts = Array.from({ length: 12 }, (_, k) => addYearsMonths(employmentStart, 0, k));
  const months = monthStarts.filter((start) => start <= onDay).length;
  return { yearEnd, months, accruedDays: upToHalfDay((annualDays * months) / 12) };
}
