import type { PaymentAdjustments } from "@quorvex/contracts/payroll";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { formatMoney } from "../../../shared/formats/money.ts";
import { ordinaryPayrolls } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

function deductionsIn(adjustments: Partial<PaymentAdjustments> | undefined, t: T) {
  const { fromNetPay = [], payrollGiving = 0 } = adjustments ?? {};
  const label = t("createPayrollModal.adjustments.payrollGiving");
  return payrollGiving > 0 ? [...fromNetPay, { label, amount: payrollGiving }] : fromNetPay;
}

const nameOf = ({ label }: { label: string }) => label.trim().toLowerCase();

/** A court order often runs for months, but a deduction belongs to one payment. */
function endedDeductionsWarning({ row, facts, payment, basis }: WorkedRow, t: T): string | null {
  if (!facts || !payment || row.supplementary || row.pal) return null;
  const last = ordinaryPayrolls(facts).findLast(
    ({ paymentDate }) => paymentDate < basis.paymentDate,
  );
  const before = deductionsIn(last?.adjustments, t);
  const now = deductionsIn(payment.payroll.payment.adjustments, t);
  // As many as before may be the same ones by other names.
  if (now.length >= before.length) return null;
  const names = new Set(now.map(nameOf));
  const ended = before.filter((line) => !names.has(nameOf(line)));
  return t("warnings.endedDeductions", {
    amount: formatMoney(sumPounds(ended.map(({ amount }) => amount))),
    names: ended.map(({ label }) => label).join(", "),
  });
}

export const endedDeductionsWarnings = {
  endedDeductions: { steps: EVERYWHERE, textOf: endedDeductionsWarning },
} satisfies Warnings;
