/** The Payment group of an employment, in the order of HMRC's schema. */
import type { FpsPayment } from "@quorvex/contracts/fps";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { MONTH_BASED } from "@quorvex/rules/calendar/payPeriods";
import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import { FLEX_XML } from "@quorvex/rules/pensions/flexibleTypes";
import { element, optionalText, textElement } from "../govtalk/xml.ts";
import { buildBenefitsV2 } from "./benefitsXml.ts";
import { getValidHoursWorked } from "./hoursWorked.ts";
import { amount, indicator, requiredAmount } from "./xmlValues.ts";

/** What differs between the schemas of the tax years. */
export type YearSchema = Pick<TaxYearConfig, "fpsSchemaVersion">;

/** Legacy runs store both numbers, because irregular and one-off payments are taxed on the weekly table. */
export function getPeriodElement(
  payFreq: PayFrequency,
  monthNo: number | undefined,
  weekNo: number | undefined,
): string {
  // The month number wins when there is no week number, or when the frequency is month-based. With
  // monthNo 3 and weekNo 10, a frequency in MONTH_BASED gives MonthNo 3 and another one gives
  // WeekNo 10. A missing or zero number counts as absent; if both are, no period element is
  // written.
  const isMonthly = Boolean(monthNo) && (!weekNo || MONTH_BASED.includes(payFreq));
  if (isMonthly) return textElement("MonthNo", monthNo);
  return weekNo ? textElement("WeekNo", weekNo) : "";
}

/** HMRC takes the letter of a Scottish or Welsh code as an attribute. */
function taxCodeXml({ taxCode, basisNonCumulative }: FpsPayment): string {
  // A code that can't be read is sent as it was entered, without a TaxRegime, so the problem shows
  // up in validation instead of the code silently disappearing here.
  const read = normaliseTaxCode(taxCode);
  return optionalText("TaxCode", read.ok ? read.fpsCode : taxCode, {
    BasisNonCumulative: basisNonCumulative === true ? "yes" : undefined,
    TaxRegime: (read.ok && read.regime) || undefined,
  });
}

/** An operated loan is reported also when nothing was due. */
function studentLoanXml(loan: FpsPayment["studentLoanRecovered"]): string {
  // PlanType is an attribute of the element, so without a plan the loan is left out whatever its
  // amount.
  if (!loan?.planType) return "";
  return requiredAmount("StudentLoanRecovered", loan.amount, { PlanType: loan.planType });
}

/**
 * The miscarriage and postcode details only accompany the Northern Ireland amount. If that yields
 * no element, both are dropped, even when they are filled in.
 */
function bereavementPayInNorthernIreland({ spbpNIREYTD, spbpNIRE }: FpsPayment): string {
  const paid = amount("SPBPNIREYTD", spbpNIREYTD);
  if (paid === "") return "";
  return (
    paid +
    optionalText("MiscarriageNIRE", spbpNIRE?.miscarriage) +
    optionalText("EmployeeWorkplacePostcodeNIRE", spbpNIRE?.workplacePostcode)
  );
}

function flexibleDrawdownXml(paid: FpsPayment["flexibleDrawdown"]): string {
  if (!paid) return "";
  // Missing, zero, negative and non-numeric values all fail the comparison. With 500 taxable and 0
  // non-taxable, the group holds the type flag and TaxablePayment only.
  const aboveZero = (name: string, value: unknown) =>
    Number(value) > 0 ? amount(name, value) : "";
  // The type flag is written even if both amounts are left out.
  return element(
    "FlexibleDrawdown",
    textElement(FLEX_XML[paid.type], "yes") +
      aboveZero("TaxablePayment", paid.taxablePayment) +
      aboveZero("NontaxablePayment", paid.nontaxablePayment),
  );
}

function whenAndHowXml(payment: FpsPayment): string {
  const { payFreq, monthNo, weekNo, periodsCovered } = payment;
  // The order of these calls is the order of the elements in the XML, so a new field has to go in
  // at its place in the schema. PeriodsCovered falls back to 1 only when it is missing; a stored 0
  // is written as 0.
  return (
    optionalText("PayFreq", payFreq) +
    optionalText("PmtDate", payment.paymentDate) +
    optionalText("LateReason", payment.lateReason) +
    getPeriodElement(payFreq, monthNo, weekNo) +
    textElement("PeriodsCovered", periodsCovered ?? 1) +
    indicator("AggregatedEarnings", payment.aggregatedEarnings) +
    indicator("PmtAfterLeaving", payment.pmtAfterLeaving) +
    textElement("HoursWorked", getValidHoursWorked(payment.hoursWorked)) +
    taxCodeXml(payment)
  );
}

function payXml(payment: FpsPayment, schema: YearSchema): string {
  // The itemised benefits follow their total directly and exist only in the v2 schema. For other
  // versions the total stands alone.
  return (
    amount("TaxablePay", payment.taxablePay) +
    amount("NonTaxOrNICPmt", payment.nonTaxOrNICPmt) +
    amount("DednsFromNetPay", payment.dednsFromNetPay) +
    amount("PayAfterStatDedns", payment.payAfterStatDedns) +
    amount("BenefitsTaxedViaPayroll", payment.benefitsTaxedViaPayroll) +
    (schema.fpsSchemaVersion === "v2" ? buildBenefitsV2(payment.benefits) : "") +
    amount("EmpeePenContribnsPaid", payment.empeePenContribnsPaid) +
    amount("ItemsSubjectToClass1NIC", payment.itemsSubjectToClass1NIC) +
    amount("EmpeePenContribnsNotPaid", payment.empeePenContribnsNotPaid) +
    studentLoanXml(payment.studentLoanRecovered) +
    amount("PostgradLoanRecovered", payment.postgradLoanRecovered) +
    amount("TaxDeductedOrRefunded", payment.taxDeducted) +
    indicator("OnStrike", payment.onStrike)
  );
}

function statutoryPayXml(payment: FpsPayment): string {
  // The Northern Ireland group goes between SPBPYTD and SNCPYTD, because its up to three elements
  // belong at that point of the sequence.
  return (
    amount("SMPYTD", payment.smpYTD) +
    amount("SPPYTD", payment.sppYTD) +
    amount("SAPYTD", payment.sapYTD) +
    amount("ShPPYTD", payment.shPPYTD) +
    amount("SPBPYTD", payment.spbpYTD) +
    bereavementPayInNorthernIreland(payment) +
    amount("SNCPYTD", payment.sncpYTD)
  );
}

export function paymentXml(payment: FpsPayment, schema: YearSchema): string {
  // Each lump sum becomes an element of its own with its type as an attribute. A missing list adds
  // nothing.
  const lumpSums = (payment.trivialCommutationPayments ?? []).map(({ type, amount: paid }) =>
    requiredAmount("TrivialCommutationPayment", paid, { type }),
  );
  return element(
    "Payment",
    whenAndHowXml(payment) +
      payXml(payment, schema) +
      statutoryPayXml(payment) +
      lumpSums.join("") +
      flexibleDrawdownXml(payment.flexibleDrawdown),
  );
}
