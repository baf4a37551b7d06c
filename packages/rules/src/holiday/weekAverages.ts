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
  /** Given whether or not the rate holds them. */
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

/** Of workers whose hours aren't known: what commission and overtime come to in an average week. */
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
 * Holiday hours lengthen the average week, so that days off don't shorten the next holiday's day, but the rate is
 * pay for hours worked. Extras are spread over the whole week: a week of leave then pays exactly an average week.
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
