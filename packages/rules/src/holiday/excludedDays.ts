/** The days of sickness and statutory leave, whose weeks take no part in an average. */
import type { Employee, StoredDate } from "@quorvex/contracts/employee";
import type { AbsenceMark } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, nextDay, toYmd } from "../calendar/days.ts";
import { leaveRange } from "../statutory/leaveDays.ts";
import { LEAVE_TYPES, type LeaveRecords } from "../statutory/leaveTypes.ts";
import { type HolidayPayroll, paidStatutoryLeave, sickDaysPaidBy } from "./storedPay.ts";

/** The limit on days read per absence. Longer than any average looks back. */
const MOST_DAYS = 800;

export type AbsentEmployee = Pick<Employee, "statutorySickPay"> & LeaveRecords;

type MaybeDate = StoredDate | null | undefined;

/** An absence without an end runs up to `upTo`. */
function daysOf(from: MaybeDate, to: MaybeDate, upTo: Day): Day[] {
  const start = toYmd(from);
  if (start === null) return [];
  const end = toYmd(to) ?? upTo;
  const earliest = addDays(upTo, -MOST_DAYS);
  const days: Day[] = [];
  for (
    let day = start > earliest ? start : earliest;
    day <= end && days.length <= MOST_DAYS;
    day = nextDay(day)
  ) {
    days.push(day);
  }
  return days;
}

/**
 * The absence days in the employee's records and payrolls, up to `upTo` (the day before the holiday).
 * Statutory leave takes precedence over sickness. If a payroll paid a leave whose record has since been
 * replaced, its whole period counts as leave.
 */
export function excludedDaysOf(
  employee: AbsentEmployee,
  payrolls: readonly HolidayPayroll[],
  upTo: Day,
): Map<Day, AbsenceMark> {
  const marks = new Map<Day, AbsenceMark>();
  const mark = (days: readonly Day[], as: AbsenceMark) => {
    for (const day of days) marks.set(day, as);
  };
  for (const { start, end } of employee.statutorySickPay?.absences ?? []) {
    mark(daysOf(start, end, upTo), "sick");
  }
  for (const { key, record } of LEAVE_TYPES) {
    const { startDate, endDate, finishDate } = employee[record] ?? {};
    // Most leaves have a number of weeks, and no last day.
    const end = finishDate ?? endDate ?? leaveRange(key, employee[record])?.end;
    mark(daysOf(startDate, end, upTo), "statutory");
  }
  for (const { payment } of payrolls.filter(paidStatutoryLeave)) {
    const days = payment.period ? daysOf(payment.period.start, payment.period.end, upTo) : [];
    if (!days.some((day) => marks.get(day) === "statutory")) mark(days, "statutory");
  }
  const sickDays = payrolls.flatMap(sickDaysPaidBy);
  mark(
    sickDays.filter((day) => !marks.has(day)),
    "sick",
  );
  return marks;
}
