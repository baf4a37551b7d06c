/** The usual hours that fall on sick days. SSP is paid beside the hours, so they would pay those days twice. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { IRREGULAR, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { patternOf } from "@quorvex/rules/calendar/workingDays";
import { toPenny } from "@quorvex/rules/money/pounds";
import { dayPayOf, payrollOf } from "@quorvex/rules/statutory/paidPeriods";
import { sickActiveOn } from "@quorvex/rules/statutory/sickAbsences";
import {
  employedDays,
  isOnLeave,
  isSickWithoutPay,
  replacingLeaves,
} from "../payment/employedDays.ts";
import { type Earlier, ordinaryPayrolls } from "../payment/runRow.ts";
import type { CalculatedRow } from "./warning.ts";

/** The time whose sick days a payment settles: its own HMRC period, or the one before if the sick days wait. */
export function sickTimeOf({
  period,
  sickDaysWait,
}: Partial<Pick<Earlier, "period" | "sickDaysWait">>): DayRange | null {
  if (!period || IRREGULAR.includes(period.freq)) return null;
  return sickDaysWait ? periodRange(addDays(period.start, -1), period.freq) : period;
}

/** What an earlier payment paid for a day with the usual hours, as hours at today's rate. */
function hoursPaidFor(day: Day, { row, facts }: CalculatedRow): number {
  const isSalary = payrollOf(day, facts.recentPayrolls)?.dayPay !== undefined;
  const pence = isSalary ? 0 : (dayPayOf(day, facts.recentPayrolls, patternOf(facts)) ?? 0);
  return row.hourlyPrice ? pence / 100 / row.hourlyPrice : 0;
}

export interface SickHours {
  hours: number;
  days: readonly Day[];
  /** True if some of the days are earlier ones, whose payment had the usual hours. */
  hasEarlier: boolean;
}

/** The hours of the sick days without company pay that this payment settles. */
export function sickHoursOf(worked: CalculatedRow): SickHours {
  const { row, facts, payment } = worked;
  const { sickPay, sickDays = [] } = payment.payroll.payment;
  const time = sickTimeOf(payment.payroll.payment);
  if (!facts.hoursTotal || !sickPay || sickPay.skipped || !time)
    return { hours: 0, days: [], hasEarlier: false };
  // The pay of a leave ends the sick pay, and takes its days off the hours itself.
  const leaves = replacingLeaves(worked);
  const weekdays = patternOf(facts);
  const { all, employed } = employedDays(facts, time);
  const own = employed.filter(
    (day) =>
      weekdays.includes(weekdayOf(day)) &&
      !isOnLeave(day, facts, leaves) &&
      isSickWithoutPay(day, facts),
  );
  const ownHours = all.length > 0 ? (facts.hoursTotal * own.length) / all.length : 0;
  const paid = sickDays.filter(({ outcome }) => outcome === "paid");
  const earlier = paid
    .filter(({ day }) => day < time.start && isSickWithoutPay(day, facts))
    .map(({ day }) => ({ day, hours: hoursPaidFor(day, worked) }))
    .filter(({ hours }) => hours > 0);
  // Where the company pays the sick days as usual, the SSP is a part of that pay.
  const companyPence = paid
    .filter(({ day }) => !isSickWithoutPay(day, facts))
    .reduce((sum, { sspPence = 0 }) => sum + sspPence, 0);
  const companyHours = row.hourlyPrice ? companyPence / 100 / row.hourlyPrice : 0;
  const earlierHours = earlier.reduce((sum, { hours }) => sum + hours, 0);
  return {
    hours: toPenny(ownHours + earlierHours + companyHours),
    days: [...earlier.map(({ day }) => day), ...own],
    hasEarlier: earlier.length > 0,
  };
}

const ROUNDING_HOURS = 0.1;

/**
 * The last sick days, if not all of their hours have come off. They were kept because the payment was for the time before, or by
 * mistake, or there were too many for one payment.
 */
export function sickDaysWithHours(worked: CalculatedRow): Day[] {
  const { facts } = worked;
  const days: Day[] = [];
  let hoursLeft = 0;
  const usual = facts.hoursTotal ?? 0;
  for (const payroll of ordinaryPayrolls(facts).toReversed()) {
    const { period, sickDays = [], workingHours, hoursBeforeReduce, typedPay } = payroll;
    const settled = sickDays.filter(
      ({ day, outcome, takenPence }) =>
        outcome === "paid" && takenPence === undefined && isSickWithoutPay(day, facts),
    );
    const time = sickTimeOf(payroll);
    if (!period || !time || settled.length === 0) break;
    const isTyped = typedPay?.workingHours !== undefined;
    // Whoever typed hours knew of the late sick days too, but maybe not of hours that were left before.
    if (isTyped && workingHours && settled.some(({ day }) => day < time.start)) continue;
    days.unshift(...settled.map(({ day }) => day));
    // The usual hours can have changed since.
    const before = hoursBeforeReduce ?? usual;
    const ownDays = employedDays(facts, time).all.length;
    const sickHours = settled.reduce((sum, { day }) => {
      const usualHours = before / ownDays;
      if (day >= time.start) return sum + usualHours;
      // `lateSickHours` has asked about hours that were typed then. Only a payment without hours couldn't take them off.
      return sum + (hoursPaidFor(day, worked) || (workingHours ? 0 : usualHours));
    }, 0);
    // The clerk has settled by hand what came off for days that aren't sick days any more.
    const removed = sickDays.filter(
      ({ day, outcome }) =>
        outcome === "paid" && day >= time.start && !sickActiveOn(facts.statutorySickPay, day),
    );
    const removedHours = (removed.length * before) / ownDays;
    if (!workingHours) hoursLeft += sickHours + removedHours - before;
    else if (!isTyped && !hoursBeforeReduce) hoursLeft += sickHours;
  }
  return hoursLeft > ROUNDING_HOURS ? days : [];
}
