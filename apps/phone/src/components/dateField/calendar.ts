/** The rules of the three-step date picker. Dates are calendar days, so no time zone can move them. */
import type { Day } from "@quorvex/contracts/payPeriod";

export interface WorkingDate {
  day: number;
  /** January is 1. */
  month: number;
  year: number;
}

export interface Bounds {
  minimumDate?: Day;
  maximumDate?: Day;
}

/** February counts 29 here; the year step decides whether the 29th exists. */
const MONTH_MAX = [31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];
const FIRST_YEAR = 1940;
const YEARS_AHEAD = 6;
const TYPICAL_AGE = 30;

const isLeap = (year: number): boolean => (year % 4 === 0 && year % 100 !== 0) || year % 400 === 0;

export function toDay({ year, month, day }: WorkingDate): Day {
  return [year, month, day].map((part) => String(part).padStart(2, "0")).join("-");
}

function partsOf(value: Day): WorkingDate {
  const [year = 0, month = 0, day = 0] = value.slice(0, 10).split("-").map(Number);
  return { year, month, day };
}

/** Where the picker opens: at the value, else today, or for a date of birth a typical age ago. */
export function startingDate(
  value: Day | null | undefined,
  today: Day,
  isBirthDate: boolean,
): WorkingDate {
  if (value) return partsOf(value);
  const now = partsOf(today);
  return isBirthDate ? { day: 1, month: 1, year: now.year - TYPICAL_AGE } : now;
}

export function yearsToOffer(today: Day, isBirthDate: boolean): number[] {
  const lastYear = partsOf(today).year + (isBirthDate ? 0 : YEARS_AHEAD);
  return Array.from({ length: lastYear - FIRST_YEAR + 1 }, (_, index) => FIRST_YEAR + index);
}

export function monthHasDay(month: number, day: number): boolean {
  return day <= (MONTH_MAX[month - 1] ?? 0);
}

/** True if the date exists and lies within the bounds, both of which are included. */
export function canPick(date: WorkingDate, { minimumDate, maximumDate }: Bounds): boolean {
  const { day, month, year } = date;
  if (!monthHasDay(month, day) || (month === 2 && day === 29 && !isLeap(year))) return false;
  const picked = toDay(date);
  return picked >= (minimumDate ?? picked) && picked <= (maximumDate ?? picked);
}
