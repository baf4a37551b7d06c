/** Writing a leave record: the lock on the start of a paid leave, and the earnings that are stored with it. */
import type {
  LeaveEarnings,
  StatutoryLeaveRecord,
  StatutoryLeaveType,
} from "@quorvex/contracts/employee";
import type { StatutoryPaidSpan } from "@quorvex/contracts/statutoryPay";
import { toYmd } from "../calendar/days.ts";
import { appropriateDate, childKey } from "./appropriateDate.ts";
import { lastPaidDay, lastPaidSpan, leaveRange, type PaidLeave, paidSpanOf } from "./leaveDays.ts";
import { computeAwe, type LeaveEarningsInput } from "./leaveEarnings.ts";
import { readLeaveInput, type SentLeaveInput } from "./leaveInput.ts";
import { type LeaveRefusal, leaveRefusal, type LeaveRefusalCode } from "./leaveRefusals.ts";
import { type LeaveRecords, STAT_TYPES } from "./leaveTypes.ts";

/** The default record, with the leave switched off. */
export function newLeaveRecord(): StatutoryLeaveRecord {
  return {
    status: false,
    formStatus: false,
    fpsStatus: false,
    indicator: "no",
    startDate: null,
    endDate: null,
    finishDate: null,
    weeklyAmount: 0,
    totalWeeks: 0,
    usedWeeks: 0,
    remainingWeeks: 0,
    relevantDate: null,
    birthDate: null,
    manualAwe: null,
    paidBefore: null,
    awePending: false,
    awe: null,
  };
}

/**
 * Resets the record of an ended leave. Keeps the Northern Ireland bereavement details, because every later
 * FPS of the tax year needs them.
 */
export function closedLeaveRecord(
  type: StatutoryLeaveType,
  record: StatutoryLeaveRecord | null | undefined,
): StatutoryLeaveRecord {
  if (type !== "spbp") return newLeaveRecord();
  const { northernIreland, miscarriage, workplacePostcodeNI = "" } = record ?? {};
  return {
    ...newLeaveRecord(),
    northernIreland: northernIreland === true,
    ...(miscarriage !== undefined && { miscarriage }),
    workplacePostcodeNI,
  };
}

interface LeaveChange {
  type: StatutoryLeaveType;
  /** As stored before the change. */
  employee: LeaveRecords;
  /** The record after the change. */
  record: StatutoryLeaveRecord;
  recentPayrolls: readonly PaidLeave[];
}

/**
 * Nobody knows the day of a birth before it, and a payday pays the leave up to the end of its period. Only a payday on or after the
 * first day can know that the leave has begun.
 */
function isPaidAheadOnly(
  type: StatutoryLeaveType,
  { leaveStart }: StatutoryPaidSpan,
  recentPayrolls: readonly PaidLeave[],
): boolean {
  return recentPayrolls
    .filter((row) => paidSpanOf(row, type)?.leaveStart === leaveStart)
    .every(({ paymentDate }) => paymentDate !== undefined && paymentDate < leaveStart);
}

/**
 * Pay weeks and the maximum length count from the start date, so once days are paid it can only move to a later day, and only until
 * a payday on or after it. Paid days are read from the payrolls, because the record may have been ended or overwritten since.
 */
function isStartLocked({ type, employee, record, recentPayrolls }: LeaveChange): boolean {
  const start = toYmd(record.startDate);
  const lastPaid = lastPaidSpan(recentPayrolls, type);
  if (start === null || lastPaid === null || start === lastPaid.leaveStart) return false;
  const child = appropriateDate(type, record, employee) ?? record.relevantDate;
  const paidChild = lastPaid.childKey ?? childKey(employee[STAT_TYPES[type].record]);
  const isSameChild = !child || !paidChild || child === paidChild;
  if (!isSameChild) return start <= lastPaid.to;
  return start < lastPaid.leaveStart || !isPaidAheadOnly(type, lastPaid, recentPayrolls);
}

/** Earnings that were worked out from payments stay as they are once days of the leave are paid. */
export function areEarningsFrozen(
  type: StatutoryLeaveType,
  record: StatutoryLeaveRecord,
  recentPayrolls: readonly PaidLeave[],
  employee: LeaveRecords,
): boolean {
  const { num, den, method, appropriateDate: child } = record.awe ?? {};
  if (typeof num !== "number" || typeof den !== "number" || method === "manual") return false;
  const leave = leaveRange(type, record);
  if (leave === null) return false;
  // After a payday had paid the leave, it can have moved to a later day.
  const wasPaid = recentPayrolls.some((row) => child && paidSpanOf(row, type)?.childKey === child);
  const isSameChild = appropriateDate(type, record, employee) === child;
  return (
    (wasPaid && isSameChild) || lastPaidDay(type, record, leave.start, recentPayrolls) !== null
  );
}

export interface LeaveWrite extends Omit<LeaveEarningsInput, "record"> {
  /** The stored record merged with the request's plain fields. If absent, a new record is created. */
  record: StatutoryLeaveRecord | null | undefined;
  /** The record as the client sent it. */
  input: SentLeaveInput;
  recentPayrolls: readonly PaidLeave[];
}

export type LeaveWriteResult =
  | { ok: true; record: StatutoryLeaveRecord; pending: boolean }
  | {
      ok: false;
      refusal: LeaveRefusal;
      /** Set if the earnings are below the lower earnings limit: the earnings and the limit. */
      awe?: Pick<LeaveEarnings, "pounds" | "lelWeeklyPence">;
    };

function refused(code: LeaveRefusalCode): LeaveWriteResult {
  return { ok: false, refusal: leaveRefusal(code) };
}

/** The record to store after a client's change. `write.employee` is the employee before the change. */
export function applyStatutoryInput(write: LeaveWrite): LeaveWriteResult {
  const { type, recentPayrolls } = write;
  const changes = readLeaveInput(type, write.input);
  if (changes === null) return refused("STATUTORY_INPUT_INVALID");
  const record = { ...(write.record ?? newLeaveRecord()), ...changes };
  if (isStartLocked({ ...write, record })) return refused("STATUTORY_START_LOCKED");

  const hasOwnFigure = typeof record.manualAwe === "number";
  const keepsEarnings =
    !hasOwnFigure && areEarningsFrozen(type, record, recentPayrolls, write.employee);
  if (record.status !== true || keepsEarnings) return { ok: true, record, pending: false };
  const earnings = computeAwe({ ...write, record });
  if (earnings.ok) {
    const { awe } = earnings;
    const pending = awe === null;
    return { ok: true, record: { ...record, awe, awePending: pending }, pending };
  }
  const { refusal, awe } = earnings;
  const { pounds = null, lelWeeklyPence = null } = awe ?? {};
  return { ok: false, refusal, ...(awe && { awe: { pounds, lelWeeklyPence } }) };
}
