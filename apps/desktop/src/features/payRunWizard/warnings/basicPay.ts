/** Warnings about payments without basic pay, such as a bonus before the payday. */
import { IRREGULAR } from "@quorvex/rules/calendar/payPeriods";
import { noExtraPaymentIn } from "@quorvex/rules/pay/payment/extraPayment";
import { formatDate } from "../../../shared/formats/dates.ts";
import { hasBasicPayOn, PAID_ON_TOP } from "../payment/runRow.ts";
import type { T } from "../texts.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings } from "./warning.ts";

/** The salary would usually follow as an extra payment, and not everybody can have one. */
function onlyPaymentWarning({ row, facts, summary, payment }: CalculatedRow, t: T) {
  const { payFreq, period, paymentDate } = payment.payroll.payment;
  if (row.supplementary || row.pal || !period || IRREGULAR.includes(payFreq)) return null;
  if (summary.basicPay > 0 || !hasBasicPayOn(facts, paymentDate)) return null;
  if (!PAID_ON_TOP.some((extra) => summary.extras[extra])) return null;
  return noExtraPaymentIn(facts, paymentDate, payFreq)
    ? t("warnings.onlyPayment", { date: formatDate(period.end) })
    : null;
}

export const basicPayWarnings = {
  onlyPayment: { steps: EVERYWHERE, textOf: onlyPaymentWarning },
} satisfies Warnings;
