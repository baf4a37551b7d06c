/** Which statutory payments are running, and the figures that the profile shows of them. */
import { daysBetween } from "@quorvex/rules/calendar/days";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { StatutoryPaidTo } from "@quorvex/contracts/api/employees";
import type { Employee, StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { StatutoryRates } from "@quorvex/contracts/statutoryPay";
import { fractionOf, shareOfWeek } from "@quorvex/rules/statutory/fraction";
import { leaveRange } from "@quorvex/rules/statutory/leaveDays";
import { weeklyRate } from "@quorvex/rules/statutory/leavePay";
import { type LeaveRecords, STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { sickActiveOn } from "@quorvex/rules/statutory/sickAbsences";
import { countedSickness } from "../../statutoryForms/sickForm.ts";
import type { StatutoryKind } from "../../statutoryForms/StatutoryPayInfoDialog.tsx";

type Records = LeaveRecords &
  Pick<Employee, "statutorySickPay" | "offPayrollWorker"> &
  Partial<Pick<Employee, "status" | "leavingDetails"> & { statutoryPaidTo: StatutoryPaidTo }>;

export const MENU_ORDER: readonly StatutoryKind[] = [
  "smp",
  "sncp",
  "shpp",
  "sap",
  "ssp",
  "spbp",
  "spp",
];

/** Nothing switches a finished leave off, so its dates decide. */
export function isRunning(employee: Records, kind: StatutoryKind, today: Day): boolean {
  if (kind === "ssp") return sickActiveOn(countedSickness(employee, today), today);
  const record = employee[STAT_TYPES[kind].record];
  return record?.status === true && (leaveRange(kind, record)?.end ?? today) >= today;
}

/** The first day of a leave that hasn't begun. */
export function comingStart(employee: Records, kind: StatutoryKind, today: Day): Day | undefined {
  const start = kind === "ssp" ? "" : leaveRange(kind, employee[STAT_TYPES[kind].record])?.start;
  return start && start > today ? start : undefined;
}

/** True for a leaver with leave pay that is still to come. Nothing else of an inactive employee can be changed. */
export function isGoingOn(employee: Records, kind: StatutoryKind): boolean {
  if (kind === "ssp" || employee.leavingDetails?.status !== true) return false;
  const record = employee[STAT_TYPES[kind].record];
  const lastDay = leaveRange(kind, record)?.end ?? "";
  return record?.status === true && lastDay > (employee.statutoryPaidTo?.[kind]?.to ?? "");
}

/**
 * One leave at a time, and none for an off-payroll worker. A running one can always be opened. Sickness can come before a
 * leave, or in one that is paid on top of the salary, and either can be reported first: the pay run warns of a week with both.
 */
export function isStatutoryPayCardEnabled(
  employee: Records,
  kind: StatutoryKind,
  today: Day,
): boolean {
  if (employee.status === "inactive") return isGoingOn(employee, kind);
  // A leave ends the sickness, but the record can still be open.
  const isOpen = kind === "ssp" && sickActiveOn(employee.statutorySickPay, today);
  if (isOpen || isRunning(employee, kind, today)) return true;
  function isLocking(other: StatutoryKind): boolean {
    if (other === "ssp" || (kind === "ssp" && !STAT_TYPES[other].replacesSalary)) return false;
    return (
      isRunning(employee, other, today) && !(kind === "ssp" && comingStart(employee, other, today))
    );
  }
  return !employee.offPayrollWorker && !MENU_ORDER.some(isLocking);
}

/** The weeks from the first day to the last, to one decimal; null if the two days aren't a leave. */
export function autoWeeks(start: Day | null, end: Day | null): number | null {
  if (!start || !end || end < start) return null;
  return Math.round(((daysBetween(start, end) + 1) / 7) * 10) / 10;
}

export function leaveFigures(
  employee: LeaveRecords & { statutoryPaidTo: StatutoryPaidTo },
  type: StatutoryLeaveType,
  rates: StatutoryRates,
) {
  const record = employee[STAT_TYPES[type].record];
  const range = leaveRange(type, record);
  const start = range?.start ?? null;
  const awe = fractionOf(record?.awe);
  // A maternity or adoption leave's first weeks pay more; this is the rate of the others.
  const weekIndex = STAT_TYPES[type].earningsWeeks;
  const rate = awe && start && weeklyRate({ type, weekIndex, weekStart: start, awe, rates });
  return {
    range,
    totalWeeks: autoWeeks(start, range?.end ?? null) ?? 0,
    paidWeeks: autoWeeks(start, employee.statutoryPaidTo[type]?.to ?? null) ?? 0,
    awePounds: record?.awe?.pounds,
    weeklyPence: rate ? shareOfWeek(rate, 1, 1) : null,
  };
}
