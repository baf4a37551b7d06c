/** The working days of a pay period on which somebody was employed, on leave or off sick. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { toYmd } from "../../calendar/days.ts";
import { leavingDayOf } from "../../calendar/leavingDay.ts";
import { patternOf, type WorkingPattern, workingDaysBetween } from "../../calendar/workingDays.ts";
import { leaveRange } from "../../statutory/leaveDays.ts";
import { LEAVE_TYPES, type LeaveType } from "../../statutory/leaveTypes.ts";
import { absencesFromRecord, isSickIn } from "../../statutory/sickAbsences.ts";

const EVERY_DAY: WorkingPattern = [0, 1, 2, 3, 4, 5, 6];

/** The days that a payment is for. The tax year's last week can be a weekend alone, and its pay is for that. */
export function paidDaysIn({ start, end }: DayRange, pattern: WorkingPattern): Day[] {
  const days = workingDaysBetween(start, end, pattern);
  return days.length > 0 ? days : workingDaysBetween(start, end, EVERY_DAY);
}

/** The working days of a pay period, and those of them between the first and the last day of the employment. */
export function employedDays(facts: PayrollCreateRow, period: DayRange) {
  const startedOn = toYmd(facts.dateStarted) ?? period.start;
  const leftOn = leavingDayOf(facts) ?? period.end;
  const all = paidDaysIn(period, patternOf(facts));
  return { all, employed: all.filter((day) => day >= startedOn && day <= leftOn) };
}

/** The days of the employee's leave of one type. A leave that was switched off keeps its dates. */
export function leaveOf(
  { key, record }: LeaveType,
  facts: PayrollCreateRow | undefined,
): DayRange | null {
  const leave = facts?.[record];
  return leave?.status === true ? leaveRange(key, leave) : null;
}

/** True for a sick day that the company doesn't pay as usual. */
export function isSickWithoutPay(
  day: Day,
  { statutorySickPay }: Pick<PayrollCreateRow, "statutorySickPay">,
): boolean {
  return absencesFromRecord(statutorySickPay).some(
    (absence) => absence.payMode !== "company" && isSickIn({ start: day, end: day }, absence),
  );
}

/** The leaves whose pay replaces the salary of a payment. */
export function replacingLeaves({ statutoryPaid }: Pick<PayrollPayment, "statutoryPaid">) {
  return LEAVE_TYPES.filter(({ key, replacesSalary }) => replacesSalary && statutoryPaid?.[key]);
}

export function isOnLeave(
  day: Day,
  facts: PayrollCreateRow | undefined,
  types = LEAVE_TYPES,
): boolean {
  return types.some((type) => {
    const leave = leaveOf(type, facts);
    return leave !== null && leave.start <= day && day <= leave.end;
  });
}
