/**
 * The statutory leave pay due in a payment. Skips the calculation for employees without leave (most of them).
 */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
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
