/** The average week's pay of a worker paid monthly, from the hours of each day and each month's average hourly pay. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";
import { isDay } from "../calendar/workingDays.ts";
import { referenceWeeks, WEEKS_AVERAGED } from "./referenceWeeks.ts";
import { roundHolidayPay } from "./roundHolidayPay.ts";

export interface PaidMonth {
  /** "2026-07". */
  month: string;
  /** For the work of that month. */
  payPence: number;
  hoursCenti: number;
}

export interface MonthlyAverageInput {
  leaveStart: unknown;
  months: readonly PaidMonth[];
  /** Hours worked; those of one day add up. */
  days: readonly { date: Day; hoursCenti: number }[];
  /** The Sundays of weeks with statutory pay only. */
  statutoryWeeks: readonly Day[];
}

export interface PaidWeek {
  start: Day;
  end: Day;
  hoursCenti: number;
  payPence: number;
}

export interface MonthlyAverage {
  /** Newest first. */
  weeks: PaidWeek[];
  averagePence: number | null;
  weeksUsed: number;
  complete: boolean;
}

export type MonthlyAverageError =
  | { error: "LEAVE_START" }
  | {
      error: "MONTH_MISSING";
      /** The Sunday of the week whose hours have no pay. */
      week: Day;
    };

function hoursByDay(days: MonthlyAverageInput["days"]): Map<Day, number> {
  const hours = new Map<Day, number>();
  for (const { date, hoursCenti } of days) hours.set(date, (hours.get(date) ?? 0) + hoursCenti);
  return hours;
}

/** Every hour of the week at its month's rate; null when one of the months has none. */
function weekPay(
  worked: readonly { month: string; centi: number }[],
  months: ReadonlyMap<string, PaidMonth>,
): number | null {
  let pay = 0;
  for (const { month, centi } of worked) {
    const paid = months.get(month);
    if (!paid) return null;
    pay += (paid.payPence * centi) / paid.hoursCenti;
  }
  return roundHolidayPay(pay);
}

export function averageWeeklyPayMonthly(
  input: MonthlyAverageInput,
): MonthlyAverage | MonthlyAverageError {
  if (!isDay(input.leaveStart)) return { error: "LEAVE_START" };
  const usable = input.months.filter((month) => month.hoursCenti > 0 && month.payPence >= 0);
  const months = new Map(usable.map((month) => [month.month, month]));
  const hours = hoursByDay(input.days);
  const weeks: PaidWeek[] = [];
  for (const { start, end } of referenceWeeks(input.leaveStart)) {
    if (weeks.length === WEEKS_AVERAGED) break;
    if (input.statutoryWeeks.includes(start)) continue;
    const worked = Array.from({ length: 7 }, (_, offset) => addDays(start, offset))
      .map((day) => ({ month: day.slice(0, 7), centi: hours.get(day) ?? 0 }))
      .filter(({ centi }) => centi > 0);
    const payPence = weekPay(worked, months);
    if (payPence === null) return { error: "MONTH_MISSING", week: start };
    const hoursCenti = worked.reduce((sum, { centi }) => sum + centi, 0);
    if (payPence > 0) weeks.push({ start, end, hoursCenti, payPence });
  }
  const total = weeks.reduce((sum, week) => sum + week.payPence, 0);
  return {
    weeks,
    averagePence: weeks.length > 0 ? roundHolidayPay(total / weeks.length) : null,
    weeksUsed: weeks.length,
    complete: weeks.length === WEEKS_AVERAGED,
  };
}
