/**
 * Which days a payment is for, only the employer knows: the calendar month, the month before, or HMRC's. So nothing here
 * may lead to a sum. It only tells which questions are worth asking.
 */
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { calendarMonths } from "@quorvex/rules/calendar/monthSteps";
import {
  MONTHS_IN_PERIOD,
  normaliseFreq,
  WEEKS_IN_PERIOD,
} from "@quorvex/rules/calendar/payPeriods";
import { sundayOf } from "@quorvex/rules/calendar/weeks";
import { patternOf, workingDaysBetween } from "@quorvex/rules/calendar/workingDays";
import { coveredBy } from "@quorvex/rules/statutory/paidPeriods";
import type { Earlier, Facts } from "../payment/runRow.ts";

/** The payday's own calendar month or week, with as many before it as the pay is for. */
export function calendarTimeOf(payday: Day, freq: PayFrequency): DayRange {
  const months = MONTHS_IN_PERIOD[freq];
  if (months) return calendarMonths(payday, months);
  // From Monday to Sunday.
  const end = addDays(sundayOf(addDays(payday, -1)), 7);
  return { start: addDays(end, 1 - 7 * (WEEKS_IN_PERIOD[freq] ?? 1)), end };
}

/** True if somebody who begins on the one day works more or less than from the other. */
export function isOtherStart(one: Day, other: Day, facts: Facts): boolean {
  const [first = one, second = other] = [one, other].toSorted();
  return workingDaysBetween(first, addDays(second, -1), patternOf(facts)).length > 0;
}

const MIDDLE_OF_MONTH = "15";

/** True if a monthly payment on this day may well be for the month before. */
export function isEarlyInMonth(payday: Day): boolean {
  return payday.slice(8) <= MIDDLE_OF_MONTH;
}

/** True if the payment may well have been for the month that ended before this day: such paydays are early in a month. */
export function mayPayMonthBefore(day: Day, { paymentDate }: Earlier, facts: Facts): boolean {
  const freq = normaliseFreq(facts.payrollType);
  return (
    freq !== null &&
    freq in MONTHS_IN_PERIOD &&
    isEarlyInMonth(paymentDate) &&
    !isOtherStart(day, calendarMonths(paymentDate).start, facts)
  );
}

/** True if the payment may have been for working days from this day on. */
export function mayHavePaidFrom(day: Day, payroll: Earlier, facts: Facts): boolean {
  const { paymentDate, period, dayPay } = payroll;
  const isPaidUntil = (end: Day) => day <= end && isOtherStart(day, addDays(end, 1), facts);
  // Hours go by HMRC's months, as on the phone and in files.
  if (!dayPay) return isPaidUntil(coveredBy(payroll)?.end ?? paymentDate);
  // Late in a month, a salary is for all of it.
  const end =
    isEarlyInMonth(paymentDate) || !period
      ? paymentDate
      : calendarTimeOf(paymentDate, period.freq).end;
  return isPaidUntil(end) && !mayPayMonthBefore(day, payroll, facts);
}

/** True if somebody typed 0 as the salary or the hours. */
export function hadNoBasicPay({ typedPay }: Earlier): boolean {
  return (typedPay?.salary ?? typedPay?.workingHours) === 0;
}
