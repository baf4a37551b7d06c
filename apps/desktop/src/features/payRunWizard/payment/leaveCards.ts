/** A payment's statutory leave pay, as step 2 shows it. The amounts are the shared calculation's. */
import type { StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "@quorvex/rules/calendar/days";
import { leavePayOf } from "@quorvex/rules/pay/payment/leavePayOf";
import { leaveRange } from "@quorvex/rules/statutory/leaveDays";
import type { StatutoryDue } from "@quorvex/rules/statutory/leavePay";
import { LEAVE_TYPES, type LeaveType } from "@quorvex/rules/statutory/leaveTypes";
import type { Facts } from "./runRow.ts";
import type { WorkedRow } from "./workRow.ts";

export interface LeaveCard {
  key: StatutoryLeaveType;
  due: StatutoryDue;
  weeksInPeriod: number;
  /** The part that is paid at 90% of average earnings: the first six weeks of maternity and adoption pay. */
  first6Pence: number;
  /** The last paid week's rate, rounded up to the penny as a full week pays it. */
  weeklyPence: number;
  usedWeeks: number;
  totalWeeks: number;
  remainingWeeks: number;
  awePounds: number | null;
}

/** Keeps a rate of whole pence from being rounded up by a binary error. */
const TOLERANCE = 1e-9;

export const fullWeekPence = (weeklyPence: number) => Math.ceil(weeklyPence - TOLERANCE);

const inWeeks = (days: number) => Math.max(0, Math.round((days / 7) * 10) / 10);

function adaptStatutory(
  { key, record, earningsWeeks }: LeaveType,
  facts: Facts,
  due: StatutoryDue,
): LeaveCard {
  const range = leaveRange(key, facts[record]);
  const totalDays = range ? daysBetween(range.start, range.end) + 1 : 0;
  const usedDays = range && due.from ? daysBetween(range.start, due.from) : 0;
  const { num, den } = facts[record]?.awe ?? {};
  return {
    key,
    due,
    weeksInPeriod: Math.round((due.days / 7) * 100) / 100,
    first6Pence: due.weeks.reduce(
      (sum, week) => sum + (week.index < earningsWeeks ? week.pence : 0),
      0,
    ),
    weeklyPence: fullWeekPence(due.weeks.at(-1)?.weeklyPence ?? 0),
    usedWeeks: inWeeks(usedDays),
    totalWeeks: inWeeks(totalDays),
    remainingWeeks: inWeeks(totalDays - usedDays),
    awePounds: typeof num === "number" && den ? num / den / 100 : null,
  };
}

/** One card for each leave that this payment pays. A refused payment has none: its row says why. */
export function leaveCardsOf({ row, facts, payment }: WorkedRow, paymentDate: Day): LeaveCard[] {
  if (!facts || !payment) return [];
  const leave = leavePayOf(facts, paymentDate, payment.payroll.payment.payFreq, row.supplementary);
  if (!leave) return [];
  return LEAVE_TYPES.map((type) => adaptStatutory(type, facts, leave.types[type.key])).filter(
    ({ due }) => due.pence > 0,
  );
}
