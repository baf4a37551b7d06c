/** Opening figures can't be entered any more once somebody has been paid here. */
import { isPayrolledBenefitRecord } from "@quorvex/rules/benefits/recordValue";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { openingForTaxYear } from "@quorvex/rules/employment/openingYtd";
import type { T } from "../texts.ts";
import type { CalculatedRow, Warnings } from "./warning.ts";

/** Without them, HMRC gets a year to date that begins with this payment. */
function noOpeningFiguresWarning({ facts, payment, basis }: CalculatedRow, t: T): string | null {
  const { paymentDate } = basis;
  if (facts.starterType?.source !== "existing" || facts.recentPayrolls.length > 0) return null;
  if (openingForTaxYear(facts, paymentDate)) return null;
  // Nobody can have been paid before the year's first period, or before the start.
  const periodStart = payment.payroll.payment.period?.start ?? paymentDate;
  const isFirstPay =
    periodStart <= taxYearOf(paymentDate).start || (toYmd(facts.dateStarted) ?? "") >= periodStart;
  return isFirstPay ? null : t("warnings.noOpeningFigures");
}

/** Without the taxed benefits among them, what the previous software has taxed is spread over the paydays here again. */
function noOpeningBenefitsWarning({ facts, payment, basis }: CalculatedRow, t: T): string | null {
  const opening = openingForTaxYear(facts, basis.paymentDate);
  if (!opening || opening.benefits > 0 || facts.recentPayrolls.length > 0) return null;
  const { bik, benefitsTaxedViaPayroll = 0 } = payment.payroll.payment;
  if (benefitsTaxedViaPayroll === 0) return null;
  const given = facts.benefits.filter(
    (benefit) =>
      isPayrolledBenefitRecord(benefit) &&
      !benefit.paidToEmployee &&
      benefit.paymentFrequency !== "one-time",
  );
  const vehicles = [
    ...facts.companyCars.map(({ carAvailFrom }) => carAvailFrom),
    ...facts.companyVans.map(({ availFrom }) => availFrom),
  ];
  const firstDays = [...given.map(({ effectiveDate }) => effectiveDate), ...(bik ? vehicles : [])];
  const lastPaid = toYmd(opening.lastPayDate) ?? "";
  const isFromBefore = firstDays.some((day) => (toYmd(day) ?? lastPaid) < lastPaid);
  return isFromBefore ? t("warnings.noOpeningBenefits") : null;
}

export const openingFiguresWarnings = {
  noOpeningFigures: { steps: ["review"], textOf: noOpeningFiguresWarning },
  noOpeningBenefits: { steps: ["review"], textOf: noOpeningBenefitsWarning },
} satisfies Warnings;
