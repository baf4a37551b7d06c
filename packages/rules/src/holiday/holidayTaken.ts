/** The holiday that an employee has taken, in days. */
import type { Employee } from "@quorvex/contracts/employee";
import type { HolidayRecord, HolidayTaken, LeaveYear } from "@quorvex/contracts/holiday";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { PERIODS_PER_YEAR } from "../calendar/payPeriods.ts";
import { hundredths } from "../hours/hourLinesPence.ts";
import { byEmployee } from "./groups.ts";
import { daysFromHours } from "./holidayAmount.ts";
import type { LiveHoliday } from "./holidayRecords.ts";
import { roundHolidayPay } from "./roundHolidayPay.ts";
import type { WeekAverages } from "./weekAverages.ts";

/** For longer pay periods, the hours per period aren't a reliable basis for the hours per day. */
const FREQS_WITH_DAY_HOURS: readonly PayFrequency[] = ["W1", "W2", "W4", "M1"];

/** The hours of a normal working day: of the average week, or else of the employee's record. */
export function dayHoursOf({
  emp,
  freq,
  rate,
  daysPerWeek,
}: {
  emp: Pick<Employee, "hoursTotal">;
  freq: PayFrequency | null;
  /** The 52-week rate, where there is one. */
  rate?: Partial<Pick<WeekAverages, "avgWeekNormalCenti">> | null;
  daysPerWeek: number;
}): number | null {
  if (!(daysPerWeek > 0)) return null;
  const averageWeek = rate?.avgWeekNormalCenti ?? 0;
  if (averageWeek > 0) return roundHolidayPay(averageWeek / daysPerWeek) / 100;
  const periods = freq && FREQS_WITH_DAY_HOURS.includes(freq) ? PERIODS_PER_YEAR[freq] : 0;
  const yearHours = (emp.hoursTotal ?? 0) * (periods ?? 0);
  return yearHours > 0 ? roundHolidayPay((yearHours * 100) / 52 / daysPerWeek) / 100 : null;
}

/** A holiday given in hours alone counts as that many days of normal length. */
export function daysOfRecord(
  { days, hours }: Pick<HolidayRecord, "days" | "hours">,
  dayHours: number | null | undefined,
): number {
  return days ?? daysFromHours(hours, dayHours) ?? 0;
}

export function isInLeaveYear(day: Day, { start, end }: Partial<LeaveYear>): boolean {
  return start !== undefined && end !== undefined && start <= day && day <= end;
}

/** A sum of numbers with two decimals. */
export function sumTwoDecimals(numbers: readonly (number | null | undefined)[]): number {
  return numbers.reduce<number>((sum, number) => sum + (hundredths(number) ?? 0), 0) / 100;
}

export interface TakenHolidays {
  /** In each employee's leave year. */
  taken: Map<string, HolidayTaken>;
  /** Of any leave year. */
  all: Map<string, { day: Day; days: number | null; hours: number }[]>;
}

/** The result and both input maps are keyed by employee id. */
export function takenFrom({
  holidays,
  yearOf,
  dayHoursOfEmp,
}: {
  holidays: readonly LiveHoliday[];
  yearOf: ReadonlyMap<string, LeaveYear>;
  dayHoursOfEmp: ReadonlyMap<string, number | null>;
}): TakenHolidays {
  const result: TakenHolidays = { taken: new Map(), all: new Map() };
  for (const [id, records] of byEmployee(holidays.map(({ record }) => record))) {
    const year = yearOf.get(id) ?? {};
    const inYear = records.filter(({ day }) => isInLeaveYear(day, year));
    result.all.set(
      id,
      records.map(({ day, days = null, hours }) => ({ day, days, hours: hours ?? 0 })),
    );
    if (inYear.length === 0) continue;
    result.taken.set(id, {
      days: sumTwoDecimals(inYear.map((one) => daysOfRecord(one, dayHoursOfEmp.get(id)))),
      hours: sumTwoDecimals(inYear.map(({ hours }) => hours)),
      records: inYear.length,
    });
  }
  return result;
}
