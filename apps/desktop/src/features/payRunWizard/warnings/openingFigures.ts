/** Opening figures can't be entered any more once somebody has been paid here. */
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

export const openingFiguresWarnings = {
  noOpeningFigures: { steps: ["review"], textOf: noOpeningFiguresWarning },
} satisfies Warnings;
