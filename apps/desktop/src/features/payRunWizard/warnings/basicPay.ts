/** Warnings about payments without the usual basic pay, such as a bonus before the payday. */
import { IRREGULAR } from "@quorvex/rules/calendar/payPeriods";
import { noExtraPaymentIn } from "@quorvex/rules/pay/payment/extraPayment";
import { earlierInSamePeriod, sumInPeriod } from "@quorvex/rules/pay/samePeriod";
import { PAID_ON_TOP } from "@quorvex/rules/pay/salaryInputs";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { formatDate } from "../../../shared/formats/dates.ts";
import { withAdvised } from "../payment/advice.ts";
import { hasUsualPay } from "../payment/followRecord.ts";
import { paidOnTopOnly } from "../payment/onTopOnly.ts";
import { isPaydayOpen, leavesPaydayOpen, staffOf } from "../payment/openPayday.ts";
import { hasBasicPayOn, mayOweBesideExtra } from "../payment/payTimes.ts";
import type { Earlier } from "../payment/runRow.ts";
import { shortRange } from "../payment/shortRange.ts";
import type { T } from "../texts.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings } from "./warning.ts";

/** A bonus, expenses or the like, in place of basic pay. */
function isOnTop({ summary, payment }: CalculatedRow): boolean {
  const { inPeriod } = payment.payroll.payment;
  return (
    PAID_ON_TOP.some((extra) => summary.extras[extra]) ||
    (summary.nonTaxOrNIC > 0 && !inPeriod?.pensionEarnings)
  );
}

/** Something that was owed, or the pay of a missed payday, while the usual pay of the next one is still to come. */
function isBeforePayday(worked: CalculatedRow): boolean {
  const { facts, summary, payment, basis } = worked;
  const { periodsCovered = 1, supplementary = false, ...paid } = payment.payroll.payment;
  // Beside a leave, the usual pay is a part of a salary.
  const typedPay = hasUsualPay(worked) ? {} : paid.typedPay;
  const staff = staffOf(basis.factsById, basis.paymentDate);
  return (
    // Leave pay comes on the payday, so the date is in doubt.
    summary.statutoryLines.length === 0 &&
    leavesPaydayOpen(facts, { ...paid, typedPay, periodsCovered, supplementary }, staff)
  );
}

/** The salary would usually follow as an extra payment, and not everybody can have one. */
export function onlyPaymentWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, summary, payment } = worked;
  const { payFreq, period, paymentDate } = payment.payroll.payment;
  if (row.pal || !period || IRREGULAR.includes(payFreq)) return null;
  const { isFinal } = payment.effects;
  if (row.supplementary && !(isFinal && mayOweBesideExtra(facts, paymentDate))) return null;
  if (!hasBasicPayOn(facts, paymentDate)) return null;
  const hasBasicPay = summary.basicPay > 0;
  if (!hasBasicPay && !isOnTop(worked)) return null;
  // Salary that follows would be a payment after leaving, taxed without an allowance.
  if (isFinal) return hasBasicPay ? null : t("warnings.onlyFinalPayment");
  if (!noExtraPaymentIn(facts, paymentDate, payFreq)) return null;
  return hasBasicPay && !isBeforePayday(worked)
    ? null
    : t("warnings.onlyPayment", { date: formatDate(period.end) });
}

/** Without an amount, a payment can still refund National Insurance, to the employer alone, too. */
export function isEmpty({ summary }: CalculatedRow): boolean {
  const { grossSalaryForTax, netSalary, employerNIC } = summary;
  return [grossSalaryForTax, netSalary, employerNIC].every((amount) => !amount);
}

/** An extra payment opens without an amount, and whoever is in the run is no longer named as unpaid. */
function emptyExtraWarning(worked: CalculatedRow, t: T): string | null {
  return worked.row.supplementary && isEmpty(worked) ? t("warnings.emptyExtra") : null;
}

/**
 * A file can have the pay for hours in pounds, which count as a bonus. Hours are a little different each time, and the record may
 * have none: those of this payment tell then what is usual.
 */
function isPaidInPounds({ row, facts }: CalculatedRow, last: Earlier): boolean {
  const { paymentDate: payday, statutoryPaid } = last;
  // Leave pay is for other days.
  if (facts.salaryType !== "hourly" || statutoryPaid || !paidOnTopOnly(facts, payday)) return false;
  const paid = sumInPeriod(earlierInSamePeriod(facts.recentPayrolls, payday, facts.payrollType));
  const usualHours = facts.hoursTotal || row.workingHours || 0;
  // A bonus is rarely as much.
  return (paid?.pensionEarnings ?? 0) >= usualHours * (row.hourlyPrice ?? 0) * 0.75;
}

/** A director, for example, can't have the rest of a pay period's salary before the next one. */
function leftOpenWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, payment, basis } = worked;
  const { period } = payment.payroll.payment;
  if (row.supplementary || row.pal || !period) return null;
  const last = facts.recentPayrolls.findLast(({ paymentDate }) => paymentDate < period.start);
  if (!last?.period) return null;
  const { start, end } = last.period;
  const staff = staffOf(basis.factsById, basis.paymentDate);
  if (!isPaydayOpen(facts, last.paymentDate, staff, end)) return null;
  if (isPaidInPounds(worked, last)) return null;
  const usual = withAdvised(usualPay(facts, 1), row);
  const isAdded =
    (row.salary ?? 0) > usual.salary || (row.workingHours ?? 0) > (usual.workingHours ?? Infinity);
  return isAdded ? null : t("warnings.leftOpen", { range: shortRange(start, end) });
}

export const basicPayWarnings = {
  leftOpen: { steps: EVERYWHERE, textOf: leftOpenWarning },
  emptyExtra: { steps: ["review"], textOf: emptyExtraWarning },
  onlyPayment: { steps: EVERYWHERE, textOf: onlyPaymentWarning },
} satisfies Warnings;
