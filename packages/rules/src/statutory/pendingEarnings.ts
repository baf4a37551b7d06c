/**
 * Recalculates leave earnings before a pay run is prepared: earnings that were pending until their relevant
 * period ended, and earnings that a payday entered since may have changed.
 */
import type { LeaveEarnings, StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { appropriateDate } from "./appropriateDate.ts";
import type { PaidLeave } from "./leaveDays.ts";
import { computeAwe, isLowEstimate, type LeaveEarningsInput } from "./leaveEarnings.ts";
import { areEarningsFrozen } from "./leaveRecord.ts";
import { LEAVE_TYPES, type LeaveRecordField, type LeaveRecords, STAT_TYPES } from "./leaveTypes.ts";

/** The leaves whose earnings need calculating. The payment history has to be loaded only if there are any. */
export function leavesToFinalise(
  employee: LeaveRecords,
  recentPayrolls: readonly PaidLeave[],
  today: Day,
): StatutoryLeaveType[] {
  return LEAVE_TYPES.flatMap(({ key, record: field }) => {
    const record = employee[field];
    if (record?.status !== true || record.awe?.method === "manual") return [];
    if (areEarningsFrozen(key, record, recentPayrolls, employee)) return [];
    const date = appropriateDate(key, record, employee);
    return date === null || date > today ? [] : [key];
  });
}

function isSameFigure(a: LeaveEarnings, b: LeaveEarnings | null | undefined): boolean {
  if (!b || a.eligible !== b.eligible || a.relevantEnd !== b.relevantEnd) return false;
  return Number(a.num) * Number(b.den) === Number(b.num) * Number(a.den);
}

/**
 * The earnings to store, by record field; null if they are pending again. Earnings below the limit are stored too, and pay
 * nothing. A record whose earnings can't be calculated is left unchanged.
 */
export function finalisePending(
  types: readonly StatutoryLeaveType[],
  input: Omit<LeaveEarningsInput, "type" | "record">,
): Partial<Record<LeaveRecordField, LeaveEarnings | null>> {
  const changed: Partial<Record<LeaveRecordField, LeaveEarnings | null>> = {};
  for (const type of types) {
    const field = STAT_TYPES[type].record;
    const record = input.employee[field];
    const awe = record && computeAwe({ ...input, type, record }).awe;
    if (awe && !isSameFigure(awe, record.awe)) changed[field] = awe;
    // Earlier releases stored these, and paid nothing.
    if (!awe && isLowEstimate(record?.awe)) changed[field] = null;
  }
  return changed;
}
