/** What earlier payments paid as leave for days that the corrected record no longer has. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { OverpaidLeave } from "@quorvex/contracts/statutoryPay";
import { nextDay } from "../calendar/days.ts";
import { leaveOfSpan, sharedDays } from "./leaveDays.ts";
import { shareOfPaid } from "./leavePay.ts";
import { LEAVE_TYPES } from "./leaveTypes.ts";

/** What no payment has corrected yet. Nobody knows the days of a leave that was ended, or replaced by another one. */
export function overpaidLeave(facts: PayrollCreateRow, payDay: Day): OverpaidLeave[] {
  const { recentPayrolls, statutoryRates: rates } = facts;
  const corrected = recentPayrolls.flatMap((payroll) => payroll.overpaidLeave ?? []);
  return LEAVE_TYPES.flatMap(({ key: type, record: field }) =>
    recentPayrolls.flatMap(({ paymentDate: payday, statutoryPaid }): OverpaidLeave[] => {
      const span = statutoryPaid?.[type];
      const record = facts[field];
      const leave = span && leaveOfSpan(type, span, record);
      if (!leave || payday > payDay) return [];
      const kept = sharedDays({ start: span.from, end: span.to }, leave);
      const before = corrected.filter((one) => one.type === type && one.payday === payday);
      const pence = before.reduce(
        (left, one) => left - one.pence,
        span.pence - shareOfPaid({ type, record, rates }, span, kept),
      );
      if (pence === 0) return [];
      const days: Day[] = [];
      for (let day = span.from; day <= span.to; day = nextDay(day)) {
        const isLeave = day >= leave.start && day <= leave.end;
        if (!isLeave && !before.some((one) => one.days.includes(day))) days.push(day);
      }
      return [{ type, payday, days, pence }];
    }),
  );
}
