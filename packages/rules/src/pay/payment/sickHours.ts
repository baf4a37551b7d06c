/** The usual hours that fall on sick days. SSP is paid beside the hours, so they would pay those days twice. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { PayrollPayment, SickHoursLeft } from "@quorvex/contracts/payroll";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { addDays } from "../../calendar/days.ts";
import { IRREGULAR, periodRange } from "../../calendar/payPeriods.ts";
import { weekdayOf } from "../../calendar/weeks.ts";
import { patternOf } from "../../calendar/workingDays.ts";
import { firstPeriodBlock } from "../../employment/payFrequencyChange.ts";
import { toPenny } from "../../money/pounds.ts";
import { dayPayOf, payrollOf } from "../../statutory/paidPeriods.ts";
import { employedDays, isOnLeave, isSickWithoutPay, replacingLeaves } from "./employedDays.ts";
import type { PayInputs } from "./payInputs.ts";

/** The time whose sick days a payment settles: its own HMRC period, or the one before if the sick days wait. */
export function sickTimeOf({
  period,
  sickDaysWait,
}: Pick<PayrollPayment, "period" | "sickDaysWait">): DayRange | null {
  if (!period || IRREGULAR.includes(period.freq)) return null;
  return sickDaysWait ? periodRange(addDays(period.start, -1), period.freq) : period;
}

/** What an earlier payment paid for a day with the usual hours, as hours at today's rate. */
function hoursPaidFor(day: Day, facts: PayrollCreateRow, hourlyPrice: number): number {
  const isSalary = payrollOf(day, facts.recentPayrolls)?.dayPay !== undefined;
  const pence = isSalary ? 0 : (dayPayOf(day, facts.recentPayrolls, patternOf(facts)) ?? 0);
  return hourlyPrice ? pence / 100 / hourlyPrice : 0;
}

/** True if the day's own payment has come, and left no sick days to the next one. */
function wasPaidBefore(day: Day, { recentPayrolls }: PayrollCreateRow): boolean {
  const payer = payrollOf(day, recentPayrolls);
  return payer !== undefined && !payer.sickDaysWait;
}

export interface SickHours {
  hours: number;
  days: readonly Day[];
  /** Those of earlier days, whose payment had the usual hours. */
  earlierHours: number;
}

/** The hours of the sick days without company pay that a payment settles. */
export function sickHoursOf(
  facts: PayrollCreateRow,
  payment: PayrollPayment,
  hourlyPrice: number,
): SickHours {
  const { sickPay, sickDays = [] } = payment;
  const time = sickTimeOf(payment);
  if (!facts.hoursTotal || !sickPay || sickPay.skipped || !time)
    return { hours: 0, days: [], earlierHours: 0 };
  // The pay of a leave ends the sick pay, and takes its days off the hours itself.
  const leaves = replacingLeaves(payment);
  const weekdays = patternOf(facts);
  const { all, employed } = employedDays(facts, time);
  // Before the first period at a new pay frequency, only earlier payments had hours.
  const isPaidTime = firstPeriodBlock(facts, time.start) === null;
  const own = employed.filter(
    (day) =>
      isPaidTime &&
      !wasPaidBefore(day, facts) &&
      weekdays.includes(weekdayOf(day)) &&
      !isOnLeave(day, facts, leaves) &&
      isSickWithoutPay(day, facts),
  );
  const ownHours = all.length > 0 ? (facts.hoursTotal * own.length) / all.length : 0;
  const paid = sickDays.filter(({ outcome }) => outcome === "paid");
  const earlier = paid
    .filter(({ day }) => day < time.start || wasPaidBefore(day, facts))
    .filter(({ day }) => isSickWithoutPay(day, facts))
    .map(({ day }) => ({ day, hours: hoursPaidFor(day, facts, hourlyPrice) }))
    .filter(({ hours }) => hours > 0);
  // Where the company pays the sick days as usual, the SSP is a part of that pay.
  const companyPence = paid
    .filter(({ day }) => !isSickWithoutPay(day, facts))
    .reduce((sum, { sspPence = 0 }) => sum + sspPence, 0);
  const companyHours = hourlyPrice ? companyPence / 100 / hourlyPrice : 0;
  const earlierHours = earlier.reduce((sum, { hours }) => sum + hours, 0);
  return {
    hours: toPenny(ownHours + earlierHours + companyHours),
    days: [...earlier.map(({ day }) => day), ...own],
    earlierHours,
  };
}

const ROUNDING_HOURS = 0.1;
const NOTHING_LEFT: SickHoursLeft = { hours: 0, days: [] };

/** True if a payment settles sickness on a working day. Until there is none, the review asks about the payment's own sick days. */
export function hasSickDays(facts: PayrollCreateRow, { sickDays = [] }: PayrollPayment): boolean {
  const weekdays = patternOf(facts);
  return sickDays.some(
    ({ day, outcome }) => outcome !== "removed" && weekdays.includes(weekdayOf(day)),
  );
}

/** Payrolls of earlier releases don't tell what they left. If nothing came off their usual hours, the clerk is asked once. */
function leftByOlder(facts: PayrollCreateRow, payroll: RecentPayroll): SickHoursLeft {
  const { period, sickDays = [], typedPay, hoursBeforeReduce, workingHours = 0 } = payroll;
  const isKept = typedPay && typedPay.workingHours === undefined && !hoursBeforeReduce;
  if (!isKept || !period) return NOTHING_LEFT;
  const days = sickDays.flatMap(({ day, outcome }) => (outcome === "paid" ? day : []));
  return { hours: (workingHours * days.length) / employedDays(facts, period).all.length, days };
}

/** What the last payment left open. The clerk settles days that aren't sick days any more by hand. */
export function openSickHours(facts: PayrollCreateRow): SickHoursLeft {
  const last = facts.recentPayrolls.findLast(({ supplementary }) => !supplementary);
  if (!last) return NOTHING_LEFT;
  const { hours, days } = last.sickHoursLeft ?? leftByOlder(facts, last);
  const sick = days.filter((day) => isSickWithoutPay(day, facts));
  return hours > ROUNDING_HOURS && sick.length > 0 ? { hours, days: sick } : NOTHING_LEFT;
}

/**
 * The hours of sick days that are still to come off after an ordinary payment: they were kept because the payment was for the time
 * before, or by mistake, or there were too many for one payment.
 */
export function sickHoursLeftAfter(
  facts: PayrollCreateRow,
  payment: PayrollPayment,
  { hours, hoursBeforeReduce, hourlyPrice, hourLines, additionsTotal, holiday }: PayInputs,
  usualHours: number,
): SickHoursLeft | undefined {
  const isSick = hasSickDays(facts, payment);
  const before = openSickHours(facts);
  // The review asks about them in the first payment without sick days.
  if (!isSick && (hours > 0 || before.hours === 0)) return undefined;
  // After a bonus by itself, an extra payment has the hours.
  if (hoursBeforeReduce === 0 && additionsTotal > 0) return before;
  const isTyped = hours > 0 && payment.typedPay?.workingHours !== undefined;
  const isReduced = hours > 0 && hoursBeforeReduce > hours;
  // These are the hours worked, without the payment's own sick days. A file says nothing of earlier ones.
  if (isReduced || hourLines.length > 0 || (isTyped && before.hours === 0)) return before;
  const now = sickHoursOf(facts, payment, hourlyPrice);
  const allOff = Math.max(hoursBeforeReduce, usualHours) - hours;
  // What came off for a holiday didn't come off for earlier sick days.
  const ownHours = now.hours - now.earlierHours;
  const off = Math.max(Math.min(ownHours, allOff), allOff - (holiday?.hours ?? 0));
  const left = toPenny(before.hours + now.hours - off);
  // Whoever types the hours may count the days by another month.
  const least = isTyped ? before.hours / 2 : ROUNDING_HOURS;
  return left > least
    ? { hours: left, days: [...before.days, ...now.days].toSorted() }
    : NOTHING_LEFT;
}
