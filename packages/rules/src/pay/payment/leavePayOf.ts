/**
 * The statutory leave pay due in a payment. Skips the calculation for employees without leave (most of them).
 */
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { leaveRange, paidElsewhereUpTo } from "../../statutory/leaveDays.ts";
import { LEAVE_TYPES } from "../../statutory/leaveTypes.ts";
import { statutoryForPayroll, type StatutoryPay } from "../../statutory/statutoryPay.ts";

export function leavePayOf(
  facts: PayrollCreateRow,
  payDay: Day,
  freq: PayFrequency,
  isExtra: boolean,
): StatutoryPay | null {
  if (!LEAVE_TYPES.some(({ record }) => facts[record]?.status === true)) return null;
  return statutoryForPayroll({
    employee: facts,
    payDay,
    freq,
    recentPayrolls: facts.recentPayrolls,
    rates: facts.statutoryRates,
    supplementary: isExtra,
    historyFrom: facts.historyFrom ?? null,
  });
}

/** The days of the leaves that are paid in place of the salary, here or by the payroll software before this one. */
export function replacedDays(facts: PayrollCreateRow, leave: StatutoryPay): DayRange[] {
  return LEAVE_TYPES.flatMap(({ key, record: field, replacesSalary }): DayRange[] => {
    const record = facts[field];
    if (!replacesSalary || record?.status !== true) return [];
    const isPaid = leave.types[key].pence > 0 || paidElsewhereUpTo(key, record, facts) !== null;
    const range = isPaid ? leaveRange(key, record) : null;
    return range ? [range] : [];
  });
}
