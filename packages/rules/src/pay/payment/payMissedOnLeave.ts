/** Pay for which an employer contributes to a pension although it isn't paid, because of a leave. */
import { addDays, daysBetween } from "../../calendar/days.ts";
import { centiHours, plainHoursPence } from "../../hours/hourLinesPence.ts";
import { penceOf } from "../../money/pounds.ts";
import { fractionOf, shareOfWeek } from "../../statutory/fraction.ts";
import { LEAVE_TYPES, STAT_TYPES } from "../../statutory/leaveTypes.ts";
import { payrollOf } from "../../statutory/paidPeriods.ts";
import type { StatutoryPay } from "../../statutory/statutoryPay.ts";
import { usualPay } from "../usualPay.ts";
import type { AbsencePay } from "./absencePay.ts";
import type { CoveredPeriods } from "./coveredPeriods.ts";
import type { PaymentSetup } from "./paymentSetup.ts";

/**
 * True if nobody works after the last day of leave pay. After their last week with pay, maternity and adoption leave can go
 * on. Any other leave has a last day because somebody is back, perhaps in the next payment's time.
 */
function endsInUnpaidTime(
  { leavingDay, period }: PaymentSetup,
  { paid }: StatutoryPay,
  workedPence: number,
): boolean {
  const hasLeft = leavingDay !== null && leavingDay <= period.end;
  // Basic pay can be for the days before a leave in which somebody has left.
  if (hasLeft && Object.values(paid).every(({ to }) => leavingDay <= to)) return true;
  if (workedPence > 0) return false;
  return (
    (leavingDay !== null && leavingDay < period.start) ||
    (["smp", "sap"] as const).some((type) => {
      const { leaveStart, to } = paid[type] ?? {};
      return leaveStart && to === addDays(leaveStart, STAT_TYPES[type].maxWeeks * 7 - 1);
    })
  );
}

/**
 * The part of the paid time that has leave pay, if that ends within the period. Otherwise all of it counts. Leave pay can also be
 * for days of a payday that was left out, or of the month before, if that is the one that is paid now.
 */
function partOnLeave(
  { facts, leavingDay, period: { start, end } }: PaymentSetup,
  count: number,
  { paid }: StatutoryPay,
  workedPence: number,
): number {
  const spans = Object.values(paid);
  const isForTimeBefore = leavingDay !== null && leavingDay < start && workedPence > 0;
  const first = [start, ...spans.map(({ from }) => from)].toSorted()[0] ?? start;
  const days = Array.from({ length: daysBetween(first, end) + 1 }, (_, day) => addDays(first, day));
  const onLeave = days.filter(
    (day) =>
      spans.some(({ from, to }) => day >= from && day <= to) &&
      (day >= start || isForTimeBefore || !payrollOf(day, facts.recentPayrolls)),
  );
  return onLeave.at(-1) === end ? 1 : onLeave.length / ((daysBetween(start, end) + 1) * count);
}

/** For somebody without usual pay: what the leave pay is short of the average earnings that it is worked out from. */
function shortOfAverage(facts: PaymentSetup["facts"], { types }: StatutoryPay): number {
  return LEAVE_TYPES.reduce((sum, { key, record }) => {
    const { days, pence } = types[key];
    const average = pence > 0 ? fractionOf(facts[record]?.awe) : null;
    return average ? sum + Math.max(0, shareOfWeek(average, days, 7) - pence) : sum;
  }, 0);
}

/**
 * What basic pay and statutory pay are short of the usual pay, in pence. While a leave is paid, the employer contributes as if
 * the employee worked (Social Security Act 1989, sch. 5).
 */
export function payMissedOnLeave(
  setup: PaymentSetup,
  { count }: CoveredPeriods,
  { leave, sick, basicPence, addedPence }: AbsencePay,
): number {
  const { facts, irregular } = setup;
  if (!leave?.totalPence || irregular) return 0;
  const { salary, workingHours, hourlyPrice } = usualPay(facts, count);
  const usualPence =
    facts.salaryType === "hourly"
      ? plainHoursPence(centiHours(workingHours) ?? 0, penceOf(hourlyPrice))
      : penceOf(salary);
  if (usualPence === 0) return shortOfAverage(facts, leave);
  // Without what the sick days take off a salary.
  const paidPence = basicPence + addedPence;
  const workedPence = paidPence - leave.totalPence - (sick?.sspPence ?? 0);
  const part = () => partOnLeave(setup, count, leave, workedPence);
  const counted = endsInUnpaidTime(setup, leave, workedPence)
    ? Math.min(usualPence, workedPence + Math.round(usualPence * part()))
    : usualPence;
  return Math.max(0, counted - paidPence);
}
