/** The holiday rate and the average week's pay of the weeks that count. */
import { WEEKS_AVERAGED } from "./referenceWeeks.ts";
import { roundHolidayPay } from "./roundHolidayPay.ts";

/** Hours are hundredths of an hour. */
export interface AveragedWeek {
  /** For the hours worked. */
  payPence: number;
  hoursCenti: number;
  /** Commission and overtime. */
  extrasPence: number;
  holidayCenti: number;
}

/** All figures are null when no week counts. */
export interface WeekAverages {
  weeksUsed: number;
  /** All 52 weeks were found. */
  complete: boolean;
  basicHourlyPence: number | null;
  /** Set whether or not extras are included in the rate. */
  extrasWeeklyPence: number | null;
  /** Holiday hours included. */
  avgWeekNormalCenti: number | null;
  holidayHourlyPence: number | null;
  averageWeekPence: number | null;
}

const NO_AVERAGES: WeekAverages = {
  weeksUsed: 0,
  complete: false,
  basicHourlyPence: null,
  extrasWeeklyPence: null,
  avgWeekNormalCenti: null,
  holidayHourlyPence: null,
  averageWeekPence: null,
};

/** The average weekly commission and overtime, for workers whose hours aren't known. */
export function averageExtras(weeks: readonly Pick<AveragedWeek, "extrasPence">[]): WeekAverages {
  if (weeks.length === 0) return NO_AVERAGES;
  const extras = weeks.reduce((sum, week) => sum + week.extrasPence, 0);
  return {
    ...NO_AVERAGES,
    weeksUsed: weeks.length,
    complete: weeks.length === WEEKS_AVERAGED,
    extrasWeeklyPence: roundHolidayPay(extras / weeks.length),
  };
}

/**
 * Holiday hours count towards the average week's hours, so that time off doesn't shorten the next holiday's
 * day. The hourly rate uses only hours worked. Extras are spread over all the week's hours, so that a week of
 * leave pays exactly an average week.
 */
export function averageWeeks(weeks: readonly AveragedWeek[], includeExtras: boolean): WeekAverages {
  if (weeks.length === 0) return NO_AVERAGES;
  const sumOf = (field: keyof AveragedWeek) => weeks.reduce((sum, week) => sum + week[field], 0);
  const pay = sumOf("payPence");
  const hours = sumOf("hoursCenti");
  const extras = includeExtras ? sumOf("extrasPence") : 0;
  const hoursWithHoliday = hours + sumOf("holidayCenti");
  const basicHourly = (pay * 100) / hours;
  return {
    ...averageExtras(weeks),
    basicHourlyPence: roundHolidayPay(basicHourly),
    avgWeekNormalCenti: roundHolidayPay(hoursWithHoliday / weeks.length),
    holidayHourlyPence: roundHolidayPay(basicHourly + (extras * 100) / hoursWithHoliday),
    averageWeekPence: roundHolidayPay((pay + extras) / weeks.length),
  };
}
