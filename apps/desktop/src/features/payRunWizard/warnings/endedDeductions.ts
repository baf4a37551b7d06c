import { sumPounds } from "@quorvex/rules/money/pounds";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/** A court order often runs for months, but a deduction belongs to one payment. */
function endedDeductionsWarning({ row, facts, summary, basis }: WorkedRow, t: T): string | null {
  if (!facts || !summary || row.supplementary || row.pal) return null;
  if (summary.fromNetPay > 0 || summary.payrollGiving > 0) return null;
  const last = facts.recentPayrolls.findLast(
    ({ supplementary, submissionStatus, paymentDate }) =>
      !supplementary && submissionStatus !== "rejected" && paymentDate < basis.paymentDate,
  );
  const { fromNetPay = [], payrollGiving = 0 } = last?.adjustments ?? {};
  const giving = {
    label: t("createPayrollModal.adjustments.payrollGiving"),
    amount: payrollGiving,
  };
  const lines = [...fromNetPay, ...(payrollGiving > 0 ? [giving] : [])];
  if (lines.length === 0) return null;
  return t("warnings.endedDeductions", {
    amount: formatMoney(sumPounds(lines.map(({ amount }) => amount))),
    names: lines.map(({ label }) => label).join(", "),
  });
}

export const endedDeductionsWarnings = {
  endedDeductions: { steps: EVERYWHERE, textOf: endedDeductionsWarning },
} satisfies Warnings;
