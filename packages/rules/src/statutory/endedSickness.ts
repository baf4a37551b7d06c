/** Sickness that a leave has ended, although nobody entered its last day. */
import type { Employee, SickPayRecord } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { StatutoryPaidSpan } from "@quorvex/contracts/statutoryPay";
import { addDays, toYmd } from "../calendar/days.ts";
import { childKey } from "./appropriateDate.ts";
import { leaveRange } from "./leaveDays.ts";
import { LEAVE_TYPES, type LeaveRecords, type LeaveType } from "./leaveTypes.ts";

type SickEmployee = Pick<Employee, "statutorySickPay">;

/** An earlier payment, with the leaves that it paid. */
export interface PaidLeaves {
  statutoryPaid?: Partial<
    Record<
      LeaveType["key"],
      Pick<StatutoryPaidSpan, "leaveStart"> & Partial<Pick<StatutoryPaidSpan, "childKey">>
    >
  > | null;
}

export function hasOpenAbsence({ statutorySickPay }: SickEmployee): boolean {
  return statutorySickPay?.absences?.some(({ end }) => !end) === true;
}

/** By the records, and by the payments: whoever ends a leave empties its record. */
function replacingLeaveStarts(employee: LeaveRecords, payments: readonly PaidLeaves[]): Day[] {
  return LEAVE_TYPES.filter(({ replacesSalary }) => replacesSalary).flatMap(({ key, record }) => {
    const leave = employee[record]?.status === true ? leaveRange(key, employee[record]) : null;
    // A payday can have paid a leave ahead that then began later.
    const child = leave && childKey(employee[record]);
    const paid = payments.flatMap(({ statutoryPaid }) => {
      const span = statutoryPaid?.[key];
      return !span || (child && span.childKey === child) ? [] : span.leaveStart;
    });
    return leave ? [leave.start, ...paid] : paid;
  });
}

/**
 * The sickness of an employee, as it counts on this day. Without a last day, it ends the day before a maternity, adoption or
 * neonatal care leave (SSCBA 1992 s. 153). The stored record stays as it was entered.
 */
export function sicknessOn(
  today: Day,
  employee: SickEmployee & LeaveRecords,
  payments: readonly PaidLeaves[],
): SickPayRecord | undefined {
  const { statutorySickPay: record } = employee;
  if (!record || !hasOpenAbsence(employee)) return record;
  const leaves = replacingLeaveStarts(employee, payments).toSorted();
  const absences = record.absences?.map((absence) => {
    const start = toYmd(absence.start);
    const leave = leaves.find((day) => start !== null && day > start && day <= today);
    return absence.end || !leave ? absence : { ...absence, end: addDays(leave, -1) };
  });
  return { ...record, absences };
}
