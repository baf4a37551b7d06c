/** The next payday of people who are paid by the month, from their last ones, oldest first. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { isWeekend, lastBankingDay } from "./bankHolidays.ts";
import { addDays } from "./days.ts";
import { calendarMonths } from "./monthSteps.ts";
import { periodRange } from "./payPeriods.ts";
import { taxMonth } from "./taxCalendar.ts";
import { weekdayOf } from "./weeks.ts";

/** The paydays that show an employer's habits. */
export const RECENT_MONTHS = 6;
const MONTHS_FOR_DATE = 3;
const LAST_DAY = 31;

const PAID_BEFORE_CHRISTMAS = /-12-(?:1[5-9]|2[0-4])$/u;

/** December's salary, which many employers pay early. */
export function isPaidForChristmas(payday: Day): boolean {
  return PAID_BEFORE_CHRISTMAS.test(payday);
}

/** The last day of a month that is on this weekday. */
function lastOnWeekday(weekday: number, monthsEnd: Day): Day {
  return addDays(monthsEnd, -((weekdayOf(monthsEnd) - weekday + 7) % 7));
}

/** The month's end or, for example, its last Friday, if all these paydays were on it or on the last banking day before. */
function usualEndOfMonth(paydays: readonly Day[], monthsEnd: Day): Day | null {
  const follow = (dayIn: (end: Day) => Day) =>
    paydays.every((payday) => {
      const day = dayIn(calendarMonths(payday).end);
      return payday === day || payday === lastBankingDay(day);
    });
  if (paydays.length < 2) return null;
  if (follow((end) => end)) return monthsEnd;
  const weekdays = paydays.map(weekdayOf);
  const weekday = weekdays.find(
    (one) => weekdays.filter((other) => other === one).length > weekdays.length / 2,
  );
  if (weekday === undefined) return null;
  return follow((end) => lastOnWeekday(weekday, end)) ? lastOnWeekday(weekday, monthsEnd) : null;
}

/** The 1st to the 5th end HMRC's month, so they count as days 32 to 36. A payday on the 1st may come early, on the 31st. */
function dayOfTaxMonth(payday: Day): number {
  const day = Number(payday.slice(8));
  return day < 6 ? LAST_DAY + day : day;
}

/**
 * Employers pay on the same day of each month, or before it: on the last working day, or early for Christmas. So the
 * latest day of the last months is nearest to the rule.
 */
export function usualMonthlyPayday(paydays: readonly Day[]): Day | null {
  const last = paydays.at(-1);
  if (!last) return null;
  const { start, end } = calendarMonths(addDays(periodRange(last, "M1").end, 1));
  // Of so many months: the last Fridays of three can all be the last working days, and so can the 30th.
  const ordinary = paydays.slice(-RECENT_MONTHS).filter((day) => !isPaidForChristmas(day));
  const endOfMonth = usualEndOfMonth(ordinary, end);
  if (endOfMonth !== null) return endOfMonth;
  const recent = paydays.slice(-MONTHS_FOR_DATE);
  const latest = Math.max(...recent.map(dayOfTaxMonth));
  if (latest > LAST_DAY) return addDays(end, latest - LAST_DAY);
  const inMonth = addDays(start, latest - 1);
  return inMonth < end ? inMonth : end;
}

/**
 * Before a weekend or bank holiday, unless the employer reports the usual date, as HMRC asks. The day before can be in the
 * tax month that the last payday has paid.
 */
export function nextMonthlyPayday(paydays: readonly Day[]): Day | null {
  const usual = usualMonthlyPayday(paydays);
  if (usual === null) return null;
  const reportsUsualDate = paydays.slice(-RECENT_MONTHS).some(isWeekend);
  const early = lastBankingDay(usual);
  return reportsUsualDate || taxMonth(early) !== taxMonth(usual) ? usual : early;
}
