/**
 * What only the employer knows: which days a monthly salary pays for, and when it is paid. Nothing here comes from the
 * product, which can't know it either.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { addYearsMonths } from "@quorvex/rules/calendar/monthSteps";

export const FIRST_YEAR = 2026;
export const YEARS = 2;

interface MonthlyPay {
  /** The payday's calendar month, the month before it, or HMRC's month from the 6th to the 5th. */
  salaryFor: "this month" | "last month" | "tax month";
  /** The day of the month, or its last working day. */
  payday: number | "last";
  /** Salaries come before Christmas. */
  december: number;
}

/** What employers of every kind do in one way or the other. */
export interface Habits {
  /** Weekly wages are for the payday's own week, or for the one before it. */
  weekInHand: boolean;
  paysHmrc: "monthly" | "quarterly";
  /** HMRC pays a small employer back more than the statutory pay. */
  isSmall: boolean;
}

export type Employer = MonthlyPay & Habits;

export const EMPLOYERS = {
  "28th": { salaryFor: "this month", payday: 28, december: 23 },
  "month's end": { salaryFor: "this month", payday: "last", december: 18 },
  "15th": { salaryFor: "this month", payday: 15, december: 15 },
  "20th": { salaryFor: "this month", payday: 20, december: 18 },
  "1st for the month before": { salaryFor: "last month", payday: 1, december: 1 },
  "5th for the month before": { salaryFor: "last month", payday: 5, december: 4 },
  "10th for the month before": { salaryFor: "last month", payday: 10, december: 10 },
  "15th for the month before": { salaryFor: "last month", payday: 15, december: 15 },
  "tax months": { salaryFor: "tax month", payday: 28, december: 24 },
} as const satisfies Record<string, MonthlyPay>;
export type EmployerName = keyof typeof EMPLOYERS;

/** England and Wales (GOV.UK), Monday to Friday. */
const BANK_HOLIDAYS = new Set([
  "2026-04-03",
  "2026-04-06",
  "2026-05-04",
  "2026-05-25",
  "2026-08-31",
  "2026-12-25",
  "2026-12-28",
  "2027-01-01",
  "2027-03-26",
  "2027-03-29",
  "2027-05-03",
  "2027-05-31",
  "2027-08-30",
  "2027-12-27",
  "2027-12-28",
  "2028-01-03",
]);

export const weekdayOf = (day: Day) => new Date(`${day}T00:00:00Z`).getUTCDay();

const isWeekday = (day: Day) => [1, 2, 3, 4, 5].includes(weekdayOf(day));

/** The day, or the last working day before it. */
export const workingDayUpTo = (day: Day): Day =>
  isWeekday(day) && !BANK_HOLIDAYS.has(day) ? day : workingDayUpTo(addDays(day, -1));

export const firstOfMonth = (day: Day, months = 0): Day =>
  addYearsMonths(`${day.slice(0, 7)}-01`, 0, months);

/** The first and the last day from Monday to Friday of this day's month. */
export function weekdaysAtEdge(day: Day): { first: Day; last: Day } {
  let [first, last] = [firstOfMonth(day), addDays(firstOfMonth(day, 1), -1)];
  while (!isWeekday(first)) first = addDays(first, 1);
  while (!isWeekday(last)) last = addDays(last, -1);
  return { first, last };
}

/** The last period ends in April 2028, whose rates of leave pay aren't published. */
export function monthlyPaydays({ payday, december }: MonthlyPay): Day[] {
  return Array.from({ length: 12 * YEARS - 1 }, (_, index) => {
    const first = firstOfMonth(`${FIRST_YEAR}-04-01`, index);
    const date = first.slice(5, 7) === "12" ? december : payday;
    const usual = date === "last" ? firstOfMonth(first, 1) : addDays(first, date);
    return workingDayUpTo(addDays(usual, -1));
  });
}
