/** The dates of a leave: its range, the last day paid, and whether it overlaps a payment's period. */
import type {
  Employee,
  StatutoryLeaveRecord,
  StatutoryLeaveType,
} from "@quorvex/contracts/employee";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import type { StatutoryPaid, StatutoryPaidSpan } from "@quorvex/contracts/statutoryPay";
import { addDays, toYmd } from "../calendar/days.ts";
import { IRREGULAR, normaliseFreq, overlaps, periodRange } from "../calendar/payPeriods.ts";
import { openingForTaxYear } from "../employment/openingYtd.ts";
import { addPounds } from "../money/pounds.ts";
import { childKey } from "./appropriateDate.ts";
import { LEAVE_TYPES, type LeaveRecords, STAT_TYPES } from "./leaveTypes.ts";

type LeaveExtent = Pick<StatutoryLeaveRecord, "startDate" | "endDate" | "totalWeeks">;

/** An earlier payroll: a row of the payroll history, or a payroll with the same in `payment`. */
export interface PaidLeave {
  paymentDate?: Day;
  statutoryPaid?: StatutoryPaid | null;
  payment?: Partial<PayrollPayment> | null;
}

/** The length in weeks of a leave that has no end date. */
function weeksOf(record: LeaveExtent, maxWeeks: number): number {
  const weeks = record.totalWeeks ?? 0;
  return weeks > 0 ? Math.min(weeks, maxWeeks) : maxWeeks;
}

/** The first and last day of a leave, capped at its type's maximum length. Null if there is no leave. */
export function leaveRange(
  type: StatutoryLeaveType,
  record: LeaveExtent | null | undefined,
): DayRange | null {
  const start = toYmd(record?.startDate);
  if (!record || start === null) return null;
  const { maxWeeks } = STAT_TYPES[type];
  const lastAllowed = addDays(start, maxWeeks * 7 - 1);
  const end =
    toYmd(record.endDate) ?? addDays(start, Math.round(weeksOf(record, maxWeeks) * 7) - 1);
  if (end < start) return null;
  return { start, end: end < lastAllowed ? end : lastAllowed };
}

export function paidSpanOf(
  row: PaidLeave,
  type: StatutoryLeaveType,
): StatutoryPaidSpan | undefined {
  return (row.statutoryPaid ?? row.payment?.statutoryPaid)?.[type];
}

/** The paid span of this leave type with the latest end date, across all payrolls in the history. */
export function lastPaidSpan(
  history: readonly PaidLeave[],
  type: StatutoryLeaveType,
): StatutoryPaidSpan | null {
  let last: StatutoryPaidSpan | null = null;
  for (const row of history) {
    const span = paidSpanOf(row, type);
    if (span?.to && (last === null || span.to > last.to)) last = span;
  }
  return last;
}

/**
 * The last day of a leave paid by this system. Ignores the payroll's payday: a payroll with a later payday
 * may have been created first, and its days must not be paid again.
 */
export function paidThroughFor(
  history: readonly PaidLeave[],
  type: StatutoryLeaveType,
  leaveStart: Day,
): Day | null {
  const last = lastPaidSpan(history, type);
  return last && last.to >= leaveStart ? last.to : null;
}

/** Who may have been paid by other payroll software earlier in the year. */
export type PaidElsewhere = Pick<Employee, "openingYtd" | "starterType">;

/**
 * The last payday of the previous software, if its opening figures hold pay for this type of leave and nobody entered how
 * far it had paid. It can be some days off, so the wizard names the first day that is paid here.
 */
export function assumedPaidBefore(
  type: StatutoryLeaveType,
  record: StatutoryLeaveRecord,
  employee: PaidElsewhere,
): Day | null {
  if (toYmd(record.paidBefore) !== null) return null;
  const opening = openingForTaxYear(employee, employee.openingYtd?.lastPayDate);
  if (!opening) return null;
  const paid = type === "spbp" ? addPounds(opening.spbp, opening.spbpNIRE) : opening[type];
  return paid > 0 ? toYmd(opening.lastPayDate) : null;
}

/** The last day of a leave that the payroll software before this one has paid. Null if it has paid none. */
export function paidElsewhereUpTo(
  type: StatutoryLeaveType,
  record: StatutoryLeaveRecord,
  employee: PaidElsewhere,
): Day | null {
  const lastDay = toYmd(record.paidBefore) ?? assumedPaidBefore(type, record, employee);
  const start = toYmd(record.startDate);
  return lastDay === null || start === null || lastDay < start ? null : lastDay;
}

/** The last day of a leave that was paid, here or by the payroll software before this one. */
export function lastPaidDay(
  type: StatutoryLeaveType,
  record: StatutoryLeaveRecord,
  leaveStart: Day,
  history: readonly PaidLeave[],
  employee: PaidElsewhere = {},
): Day | null {
  const paidBefore = paidElsewhereUpTo(type, record, employee);
  const paidHere = paidThroughFor(history, type, leaveStart);
  if (paidBefore === null) return paidHere;
  return paidHere !== null && paidHere > paidBefore ? paidHere : paidBefore;
}

export function sharedDays(a: DayRange, b: DayRange): DayRange | null {
  const start = a.start > b.start ? a.start : b.start;
  const end = a.end < b.end ? a.end : b.end;
  return start <= end ? { start, end } : null;
}

/** The leave of now, if a payroll has paid days of it. Null if the leave was ended, or the record holds another one. */
export function leaveOfSpan(
  type: StatutoryLeaveType,
  { leaveStart, childKey: paidChild }: StatutoryPaidSpan,
  record: StatutoryLeaveRecord | undefined,
): DayRange | null {
  const range = record?.status === true ? leaveRange(type, record) : null;
  const isSame =
    range?.start === leaveStart || (paidChild !== null && paidChild === childKey(record));
  return isSame ? range : null;
}

/**
 * The days that payrolls paid as leave in place of the salary. With the records of now, without the days that the same leave no
 * longer has.
 */
export function daysPaidAsLeave(
  history: readonly PaidLeave[],
  records: LeaveRecords = {},
): DayRange[] {
  return LEAVE_TYPES.filter(({ replacesSalary }) => replacesSalary).flatMap(({ key, record }) =>
    history.flatMap(({ statutoryPaid }): DayRange[] => {
      const span = statutoryPaid?.[key];
      if (!span) return [];
      const paid = { start: span.from, end: span.to };
      const leave = leaveOfSpan(key, span, records[record]);
      const kept = leave ? sharedDays(paid, leave) : paid;
      return kept ? [kept] : [];
    }),
  );
}

/** True if a payroll paid a leave for the day in place of the salary. */
export function wasOnLeave(
  day: Day,
  history: readonly PaidLeave[],
  records?: LeaveRecords,
): boolean {
  return daysPaidAsLeave(history, records).some(({ start, end }) => day >= start && day <= end);
}

/** An irregular payment has no tax period, so its period is the payday alone. */
function paymentPeriod(payDay: Day, frequency: unknown): DayRange {
  const freq = normaliseFreq(frequency) ?? "M1";
  return IRREGULAR.includes(freq) ? { start: payDay, end: payDay } : periodRange(payDay, freq);
}

/** The last leave day that a payment pays. */
export function paidUpTo(payDay: Day, frequency: unknown): Day {
  return paymentPeriod(payDay, frequency).end;
}

/** Whether an active leave overlaps the period of a payment. */
export function leaveTouchesPeriod(
  employee: (LeaveRecords & { offPayrollWorker?: boolean }) | null | undefined,
  payDay: unknown,
  frequency: unknown,
): boolean {
  const day = toYmd(payDay);
  if (day === null || !employee || employee.offPayrollWorker === true) return false;
  const leaves = LEAVE_TYPES.filter((type) => employee[type.record]?.status === true);
  if (leaves.length === 0) return false;
  const period = paymentPeriod(day, frequency);
  return leaves.some((type) => overlaps(leaveRange(type.key, employee[type.record]), period));
}
