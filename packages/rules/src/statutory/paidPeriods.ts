/** The periods that earlier payrolls paid, their working days, and what was paid for one of them. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { DayPay } from "@quorvex/contracts/statutoryPay";
import { weekdayOf } from "../calendar/weeks.ts";
import { workingDaysBetween } from "../calendar/workingDays.ts";
import { penceOf } from "../money/pounds.ts";
import { wasOnLeave } from "./leaveDays.ts";

/** What tells which days a payroll was for. */
export interface PaidTime extends Pick<RecentPayroll, "period" | "supplementary" | "weekdays"> {
  payment: Pick<RecentPayroll["payment"], "coveredRange">;
}

/** The days that an ordinary payroll covered. An extra payment comes on top of them. */
export function coveredBy({ period, supplementary, payment }: PaidTime): DayRange | null {
  return supplementary ? null : (payment.coveredRange ?? period);
}

/** The ordinary payroll that paid for the time that includes the day. */
export function payrollOf<Payroll extends PaidTime>(
  day: Day,
  payrolls: readonly Payroll[],
): Payroll | undefined {
  return payrolls.find((payroll) => {
    const range = coveredBy(payroll);
    return range !== null && day >= range.start && day <= range.end;
  });
}

/**
 * The extra payment that had the basic pay of the day's period, because a bonus before the payday took the ordinary one. Only
 * the clerk knows whether the pay that was typed left the day out.
 */
export function extraPayrollOf<Payroll extends PaidTime & Pick<RecentPayroll, "typedPay">>(
  day: Day,
  payrolls: readonly Payroll[],
): Payroll | undefined {
  return payrolls.find(({ supplementary, period, typedPay }) => {
    const typed = typedPay?.salary ?? typedPay?.workingHours ?? 0;
    return supplementary && period && typed > 0 && day >= period.start && day <= period.end;
  });
}

/**
 * True if nothing was paid for the day at its time, because the payday was left out or had only a bonus, and the salary of the
 * next payment was typed. Only the clerk knows whether it made up for that.
 */
export function mayBePaidLater(day: Day, payrolls: readonly RecentPayroll[]): boolean {
  const payroll = payrollOf(day, payrolls);
  if (payroll && payroll.typedPay?.salary !== 0) return false;
  const next = payrolls.find((one) => (coveredBy(one)?.start ?? "") > day);
  return Boolean(next?.typedPay?.salary);
}

/** By the weekdays of that time. `weekdays` are today's, for a payroll that doesn't tell. */
export function workingDaysOf(payroll: PaidTime, weekdays: readonly number[]): Day[] {
  const { start, end } = coveredBy(payroll) ?? {};
  return workingDaysBetween(start, end, payroll.weekdays ?? weekdays);
}

/** The salary that a payroll paid before sick days came off, and how many days share it. Null for hourly pay. */
export function salaryOf(
  payroll: RecentPayroll,
  weekdays: readonly number[],
): Required<DayPay> | null {
  const { dayPay, olderSickPay } = payroll;
  const pence = olderSickPay?.salary ? penceOf(olderSickPay.salary) : dayPay?.pence;
  if (pence === undefined) return null;
  return { pence, days: dayPay?.days ?? workingDaysOf(payroll, weekdays).length };
}

/**
 * What was paid for a day, in pence, before sick days came off. Null if only the clerk knows: somebody typed or imported the
 * pay, or an earlier release paid it.
 */
export function dayPayOf(
  day: Day,
  payrolls: readonly RecentPayroll[],
  weekdays: readonly number[],
): number | null {
  const payroll = payrollOf(day, payrolls);
  if (!payroll || !(payroll.weekdays ?? weekdays).includes(weekdayOf(day))) return 0;
  const { typedPay, workingHours = 0, hoursBeforeReduce = workingHours, hourlyPrice = 0 } = payroll;
  const typed = typedPay?.salary ?? typedPay?.workingHours;
  if (!typedPay || typed !== undefined) return typed === 0 ? 0 : null;
  const salary = salaryOf(payroll, weekdays);
  if (salary) return salary.pence / salary.days;
  // Beside a leave, the usual hours are those of the other days.
  const days = workingDaysOf(payroll, weekdays).filter((one) => !wasOnLeave(one, [payroll]));
  return days.includes(day) ? (hoursBeforeReduce * hourlyPrice * 100) / days.length : 0;
}
