/** Warnings about payments without basic pay, such as a bonus before the payday. */
import { IRREGULAR } from "@quorvex/rules/calendar/payPeriods";
import { noExtraPaymentIn } from "@quorvex/rules/pay/payment/extraPayment";
import { PAID_ON_TOP } from "@quorvex/rules/pay/salaryInputs";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { formatDate } from "../../../shared/formats/dates.ts";
import { paidOnTopOnly } from "../payment/onTopOnly.ts";
import { hasBasicPayOn, mayOweBesideExtra } from "../payment/payTimes.ts";
import type { T } from "../texts.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings } from "./warning.ts";

/** The salary would usually follow as an extra payment, and not everybody can have one. */
export function onlyPaymentWarning({ row, facts, summary, payment }: CalculatedRow, t: T) {
  const { payFreq, period, paymentDate } = payment.payroll.payment;
  if (row.pal || !period || IRREGULAR.includes(payFreq)) return null;
  const { isFinal } = payment.effects;
  if (row.supplementary && !(isFinal && mayOweBesideExtra(facts, paymentDate))) return null;
  if (summary.basicPay > 0 || !hasBasicPayOn(facts, paymentDate)) return null;
  if (!PAID_ON_TOP.some((extra) => summary.extras[extra])) return null;
  // Salary that follows would be a payment after leaving, taxed without an allowance.
  if (isFinal) return t("warnings.onlyFinalPayment");
  return noExtraPaymentIn(facts, paymentDate, payFreq)
    ? t("warnings.onlyPayment", { date: formatDate(period.end) })
    : null;
}

/** An extra payment opens without an amount, and whoever is in the run is no longer named as unpaid. */
function emptyExtraWarning({ row, summary }: CalculatedRow, t: T): string | null {
  const isEmpty = row.supplementary && summary.grossSalaryForTax === 0 && summary.netSalary === 0;
  return isEmpty ? t("warnings.emptyExtra") : null;
}

/** A director, for example, can't have the salary of a bonus's pay period before the next one. */
function leftOpenWarning({ row, facts, payment }: CalculatedRow, t: T): string | null {
  const { period } = payment.payroll.payment;
  if (row.supplementary || row.pal || !period) return null;
  const last = facts.recentPayrolls.findLast(({ paymentDate }) => paymentDate < period.start);
  if (!last || !paidOnTopOnly(facts, last.paymentDate)) return null;
  const usual = usualPay(facts, 1);
  const isAdded =
    (row.salary ?? 0) > usual.salary || (row.workingHours ?? 0) > (usual.workingHours ?? Infinity);
  return isAdded ? null : t("warnings.leftOpen", { date: formatDate(last.paymentDate) });
}

export const basicPayWarnings = {
  leftOpen: { steps: EVERYWHERE, textOf: leftOpenWarning },
  emptyExtra: { steps: ["review"], textOf: emptyExtraWarning },
  onlyPayment: { steps: EVERYWHERE, textOf: onlyPaymentWarning },
} satisfies Warnings;
