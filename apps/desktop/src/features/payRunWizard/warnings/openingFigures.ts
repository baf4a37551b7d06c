/** Opening figures can't be entered any more once somebody has been paid here. */
import type { PayFrequency, PeriodBasis } from "@quorvex/contracts/payPeriod";
import { isPayrolledBenefitRecord } from "@quorvex/rules/benefits/recordValue";
import { toYmd } from "@quorvex/rules/calendar/days";
import { basisOf, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { hasAllowance } from "@quorvex/rules/employment/codingNotice";
import { openingForTaxYear } from "@quorvex/rules/employment/openingYtd";
import { directorForPayment } from "@quorvex/rules/ni/directorPeriod";
import { taxBasisOf } from "@quorvex/rules/pay/payment/taxBasisOf";
import type { Facts } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { type CalculatedRow, isCalculated, type Warnings } from "./warning.ts";

/** True if the tax would be cumulative if the clerk said that nobody else has paid the job in this tax year. */
function isOnMonth1UntilAnswered({ row, facts, payment }: CalculatedRow): boolean {
  const { paymentDate, payFreq, basisNonCumulative } = payment.payroll.payment;
  const { startYear, start } = taxYearOf(paymentDate);
  const startedOn = toYmd(facts.dateStarted);
  if (row.pal || !basisNonCumulative || startedOn === null || startedOn >= start) return false;
  // BR takes the same on either basis.
  if (hasAllowance(facts.taxCode) === false) return false;
  return !taxBasisOf({ ...facts, noEarlierPayIn: [startYear] }, paymentDate, payFreq, false);
}

function frequencyOf({ payrollType }: Facts): PayFrequency {
  return normaliseFreq(payrollType) ?? "M1";
}

/** As HMRC calls it: "Month 1", "Week 1", or "Week 1/Month 1" for people with different pay frequencies. */
function basisName(frequencies: readonly PayFrequency[]): string {
  const isOf = (basis: PeriodBasis) => frequencies.some((freq) => basisOf(freq) === basis);
  return [isOf("week") && "Week 1", isOf("month") && "Month 1"].filter(Boolean).join("/");
}

/** After the first payment here, the answer still gives the tax back. Whoever looks for the reason opens the payment. */
export function month1Note(worked: WorkedRow, t: T): string | null {
  const isLater = Boolean(worked.facts?.recentPayrolls.length);
  return isLater && isCalculated(worked) && isOnMonth1UntilAnswered(worked)
    ? t("breakdown.month1", { basis: basisName([frequencyOf(worked.facts)]) })
    : null;
}

/** Without them, HMRC gets a year to date that begins with this payment. */
function noOpeningFiguresWarning(worked: CalculatedRow, t: T): string | null {
  const { facts, payment, basis } = worked;
  const { paymentDate } = basis;
  const isKnown =
    facts.noEarlierPayIn?.includes(taxYearOf(paymentDate).startYear) ||
    openingForTaxYear(facts, paymentDate) !== null;
  if (isKnown || facts.recentPayrolls.length > 0) return null;
  // Also somebody who has come from other software can have had no pay in this tax year.
  const question = t("warnings.earlierPayUnknown");
  const ofDirector = directorForPayment(facts, paymentDate) ? [t("warnings.directorYear")] : [];
  if (isOnMonth1UntilAnswered(worked)) {
    // The same for everybody in the run.
    const named = basisName(basis.context?.frequencies ?? [frequencyOf(facts)]);
    const consequence = t("warnings.earlierPayBasis", { basis: named });
    return [question, consequence, ...ofDirector].join(" ");
  }
  if (facts.starterType?.source !== "existing") return null;
  // Nobody can have been paid before the year's first period, or before the start.
  const periodStart = payment.payroll.payment.period?.start ?? paymentDate;
  const isFirstPay =
    periodStart <= taxYearOf(paymentDate).start || (toYmd(facts.dateStarted) ?? "") >= periodStart;
  return isFirstPay ? null : [question, ...ofDirector].join(" ");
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

/** True for a warning whose answer belongs to the employee's starter information: the payment has no field for it. */
export function isAboutStarter({ name }: { name: string }): boolean {
  return (
    name in openingFiguresWarnings ||
    ["neverPaid", "directorUnpaidBefore", "previousPay", "earlierJob"].includes(name)
  );
}
