/**
 * Detects duplicate irregular and extra payments. The pay period check doesn't cover them, because a period
 * may have several, so a retry after a lost response would pay the same employees twice.
 */
import type { CalculatedPayroll } from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { Refusal } from "@quorvex/contracts/refusal";
import { IRREGULAR } from "@quorvex/rules/calendar/payPeriods";
import { quotable } from "@quorvex/rules/rti/fieldText";
import { employeeName } from "../../workforce/employees/employeeName.ts";

const UNSENT: readonly RecentPayroll["submissionStatus"][] = ["draft", "ready", null];

/** Finds an identical payment to the employee in an unsent run with the same payday. */
export function repeatedPayment(
  { recentPayrolls }: Pick<PayrollCreateRow, "recentPayrolls">,
  { payment }: Pick<CalculatedPayroll, "payment">,
): RecentPayroll | null {
  const { paymentDate, payFreq, period, supplementary = false, inPeriod } = payment;
  if (!supplementary && !IRREGULAR.includes(payFreq)) return null;
  const isSame = (earlier: RecentPayroll) =>
    UNSENT.includes(earlier.submissionStatus) &&
    earlier.paymentDate === paymentDate &&
    earlier.supplementary === supplementary &&
    earlier.period?.start === period?.start &&
    earlier.inPeriod?.nicEarnings === inPeriod?.nicEarnings &&
    earlier.inPeriod?.taxEarnings === inPeriod?.taxEarnings;
  return recentPayrolls.find(isSame) ?? null;
}

export function repeatedRefusal(
  facts: Pick<PayrollCreateRow, "firstName" | "lastName">,
  { batchId, paymentDate }: Pick<RecentPayroll, "batchId" | "paymentDate">,
): Refusal {
  const name = quotable(employeeName(facts));
  return {
    code: "PAYMENT_REPEATED",
    field: "employees",
    tr: `${name}: ${paymentDate} tarihli aynı ödeme gönderilmemiş ${batchId} bordrosunda zaten var. Ayrı bir ödemeyse önce o bordroyu gönderin; değilse bu bordroya gerek yok.`,
    en: `${name}: the same payment of ${paymentDate} is already in pay run ${batchId}, which is not sent yet. Send that run first if this is another payment; otherwise this run is not needed.`,
  };
}
