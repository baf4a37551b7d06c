/** The days of a leave: from when to when it runs, up to where it is paid, and whether a payment meets it. */
import type { StatutoryLeaveRecord, StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { StatutoryPaid, StatutoryPaidSpan } from "@quorvex/contracts/statutoryPay";
import { addDays, toYmd } from "../calendar/days.ts";
import { IRREGULAR, normaliseFreq, overlaps, periodRange } from "../calendar/payPeriods.ts";
import { LEAVE_TYPES, type LeaveRecords, STAT_TYPES } from "./leaveTypes.ts";

type LeaveExtent = Pick<StatutoryLeaveRecord, "startDate" | "endDate" | "totalWeeks">;

/** An earlier payroll: a row of the payroll history, or a payroll with the same in `payment`. */
export interface PaidLeave {
  statutoryPaid?: StatutoryPaid | null;
  payment?: { statutoryPaid?: StatutoryPaid | null } | null;
}

export function earlierDay(a: Day, b: Day): Day {
  return a < b ? a : b;
}

/** The later of two days, either of which may be missing. */
export function laterDay<T extends Day | null>(a: T, b: Day | null): T | Day {
  if (a === null) return b as T;
  return b !== null && b > a ? b : a;
}

/** The last day of a leave without an end date. */
function lastDayByWeeks(start: Day, weeks: number | undefined, cap: Day): Day {
  const isKnown = weeks !== undefined && Number.isFinite(weeks) && weeks > 0;
  return isKnown ? addDays(start, Math.round(weeks * 7) - 1) : cap;
}

export function leaveRange(
  type: StatutoryLeaveType,
  record: LeaveExtent | null | undefined,
): DayRange | null {
  const start = toYmd(record?.startDate);
  if (!record || start === null) return null;
  const cap = addDays(start, STAT_TYPES[type].maxWeeks * 7 - 1);
  const end = toYmd(record.endDate) ?? lastDayByWeeks(start, record.totalWeeks, cap);
  return end < start ? null : { start, end: earlierDay(end, cap) };
}

/** What earlier payrolls paid of one type, in their order. */
function paidSpans(history: readonly PaidLeave[], type: StatutoryLeaveType): StatutoryPaidSpan[] {
  return history.flatMap((row) => {
    const span = (row.statutoryPaid ?? row.payment?.statutoryPaid)?.[type];
    return span?.to ? [span] : [];
  });
}

/** The payment of a type that reaches furthest, whichever payroll made it. */
export function lastPaidSpan(
  history: readonly PaidLeave[],
  type: StatutoryLeaveType,
): StatutoryPaidSpan | null {
  const [first, ...others] = paidSpans(history, type);
  return others.reduce((last, span) => (span.to > last.to ? span : last), first ?? null);
}

/**
 * The last day of a leave that was paid here. The payday of that payroll plays no part: a later one may have
 * been made first, and its days are never paid again.
 */
export function paidThroughFor(
  history: readonly PaidLeave[],
  type: StatutoryLeaveType,
  leaveStart: Day,
): Day | null {
  const last = lastPaidSpan(history, type);
  return last && last.to >= leaveStart ? last.to : null;
}

/** The last day of a leave that was paid, here or by the payroll software before this one. */
export function lastPaidDay(
  type: StatutoryLeaveType,
  record: StatutoryLeaveRecord,
  leaveStart: Day,
  history: readonly PaidLeave[],
): Day | null {
  const paidBefore = toYmd(record.paidBefore);
  const isThisLeave = paidBefore !== null && paidBefore >= leaveStart;
  return laterDay(paidThroughFor(history, type, leaveStart), isThisLeave ? paidBefore : null);
}

/** A payment outside any schedule has no tax period: it stands for its payday. */
function paymentPeriod(payDay: Day, frequency: unknown): DayRange {
  const freq = normaliseFreq(frequency) ?? "M1";
  return IRREGULAR.includes(freq)
    ? { start: payDay, end: payDay }
    : periodRange(payDay, freq);
}

/** The last leave day that a payment pays. */
export function paidUpTo(payDay: Day, frequency: unknown): Day {
  return paymentPeriod(payDay, frequency).end;
}

/** Whether a switched-on leave overlaps the period of a payment. */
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
