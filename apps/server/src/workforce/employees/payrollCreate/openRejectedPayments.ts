import type { Day } from "@quorvex/contracts/payPeriod";
import type { RejectedPayment } from "@quorvex/contracts/payrollCreateRow";
import { historyStart } from "../../payrollHistory/recentPayrolls.ts";
import { rejectedPayments } from "../../payrollHistory/replacedPayrolls.ts";
import { rangeOfPayroll } from "../../payrollHistory/samePeriodGuard.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";

/** By employee id: the payments that HMRC has rejected and that nobody has corrected or replaced yet. */
export async function openRejectedPayments(
  companyId: AnyId,
  today: Day,
): Promise<Map<string, RejectedPayment[]>> {
  const runs = { payDate: { $gte: historyStart(today) } };
  const open = new Map<string, RejectedPayment[]>();
  for (const { payroll, isReplaced } of await rejectedPayments(companyId, runs)) {
    if (isReplaced || payroll.payment.ytdCorrection) continue;
    const id = String(payroll.employee);
    const { paymentDate } = payroll.payment;
    open.set(id, [...(open.get(id) ?? []), { paymentDate, range: rangeOfPayroll(payroll) }]);
  }
  return open;
}
