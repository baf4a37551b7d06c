/** Opening figures can't be entered any more once somebody has been paid here. */
import type { Day, PayFrequency, PeriodBasis } from "@quorvex/contracts/payPeriod";
import { isPayrolledBenefitRecord } from "@quorvex/rules/benefits/recordValue";
import { toYmd } from "@quorvex/rules/calendar/days";
import { basisOf, normaliseFreq, periodNumber } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { hasAllowance, startedInYearOf } from "@quorvex/rules/employment/codingNotice";
import { oddOpeningNics } from "@quorvex/rules/employment/openingNics";
import { openingAsPrior } from "@quorvex/rules/employment/openingPrior";
import { openingForTaxYear, openingYtdFor } from "@quorvex/rules/employment/openingYtd";
import { directorForPayment } from "@quorvex/rules/ni/directorPeriod";
import { taxBasisOf } from "@quorvex/rules/pay/payment/taxBasisOf";
import { appIncomeTax } from "@quorvex/rules/paye/incomeTax";
import { getConfig } from "@quorvex/rules/taxYear/taxYearConfig";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { Facts } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { type CalculatedRow, isCalculated, type Warnings, type WarningText } from "./warning.ts";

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

/** In pounds. Roundings of a year are smaller. */
const LEAST_MISSING = 10;
/** Whoever wasn't paid on the last paydays there is owed tax: about £210 a month. */
const LEAST_EXCESS = 250;

/** The tax that is due on this tax year's pay up to a day. */
export function taxDueOn(
  { payment, basis }: CalculatedRow,
  { pay, code, day }: { pay: number; code: string; day: Day },
): number {
  const { payFreq } = payment.payroll.payment;
  return appIncomeTax({
    salary: pay,
    freq: payFreq,
    code,
    basisNonCumulative: false,
    grossPayYTD: 0,
    taxPaidYTD: 0,
    periodNumber: periodNumber(day, payFreq),
    taxBands: getConfig(taxYearOf(basis.paymentDate).label, basis.rates).taxBands,
  });
}

/**
 * Before the first payment here: the tax of the opening figures, and what is due on their pay. Null if tax isn't cumulative, or if
 * the pay of an earlier job is entered, too.
 */
export function openingTaxOf(worked: CalculatedRow) {
  const { facts, payment, basis } = worked;
  const opening = openingYtdFor(facts, basis.paymentDate);
  const lastPaid = toYmd(opening?.lastPayDate);
  const { basisNonCumulative, previousPayUsed, taxCode = "" } = payment.payroll.payment;
  if (!opening || !lastPaid || facts.recentPayrolls.length > 0) return null;
  if (basisNonCumulative || previousPayUsed) return null;
  const { tax, taxablePay } = opening;
  const due = taxDueOn(worked, { pay: taxablePay, code: taxCode, day: lastPaid });
  return { tax, taxablePay, due, excess: tax - due };
}

/** `earlierJob` asks about the jobs of this year. */
function oddTax(worked: CalculatedRow, t: T): string | null {
  const { facts, basis } = worked;
  const isNewJob = startedInYearOf(basis.paymentDate, toYmd(facts.dateStarted));
  const opening = isNewJob ? null : openingTaxOf(worked);
  if (!opening || (opening.excess > -LEAST_MISSING && opening.excess < LEAST_EXCESS)) return null;
  return t("warnings.oddOpeningTax", {
    tax: formatMoney(opening.tax),
    pay: formatMoney(opening.taxablePay),
    usual: formatMoney(opening.due),
  });
}

/** HMRC bills the employer by these figures, too, and the P60 shows them. */
function oddNics({ facts, payment, basis }: CalculatedRow, t: T): string | null {
  const { paymentDate } = basis;
  const prior = openingAsPrior(facts, paymentDate);
  const { niLiable, payFreq, aggregatedEarnings } = payment.payroll.payment;
  if (!prior || facts.recentPayrolls.length > 0) return null;
  // The NICs of several jobs that are added together can stand in any of their records.
  if (!niLiable || aggregatedEarnings || directorForPayment(facts, paymentDate)) return null;
  const { nic } = getConfig(taxYearOf(paymentDate).label, basis.rates);
  const odd = oddOpeningNics(prior, payFreq, nic);
  return odd === null ? null : t("warnings.oddOpeningNics", { amount: formatMoney(odd) });
}

/** The figures are typed by hand, and a slip in the tax takes half of the pay or gives all tax back. */
function oddOpeningWarning(worked: CalculatedRow, t: T): WarningText | null {
  const detail = [oddTax(worked, t), oddNics(worked, t)].filter(Boolean).join(" ");
  if (!detail) return null;
  return {
    text: `${detail} ${t("warnings.checkOpening")}`,
    parts: { detail, advice: t("warnings.checkOpeningOfMany") },
  };
}

export const openingFiguresWarnings = {
  oddOpening: { steps: ["review"], isAboutStarter: true, textOf: oddOpeningWarning },
  noOpeningFigures: { steps: ["review"], isAboutStarter: true, textOf: noOpeningFiguresWarning },
  noOpeningBenefits: { steps: ["review"], isAboutStarter: true, textOf: noOpeningBenefitsWarning },
} satisfies Warnings;
