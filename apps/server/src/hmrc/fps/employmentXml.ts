/** One Employment element of the FPS, in the order of HMRC's schema. Calculates nothing. */
import type { SecondedStay } from "@quorvex/contracts/employee";
import type { FpsEntry, FpsFiguresToDate, FpsNiBlock, FpsStarter } from "@quorvex/contracts/fps";
import { element, optionalText, textElement } from "../govtalk/xml.ts";
import { type YearSchema, paymentXml } from "./paymentXml.ts";
import { amount, indicator, requiredAmount } from "./xmlValues.ts";

/**
 * Maps the stored code to the name of the element that states it. The Record type demands an entry
 * for each code, so a new kind of stay does not compile until it has a name here.
 */
export const SECONDED_XML: Readonly<Record<SecondedStay, string>> = {
  "183plus": "Stay183DaysOrMore",
  lt183: "StayLessThan183Days",
  inout: "InOutUK",
};

/** Exactly one kind of stay; without one there is no group. */
export function secondedXml(seconded: FpsStarter["seconded"]): string {
  // The own-property test keeps an unknown code, or an inherited name such as "toString", from
  // being taken for a kind of stay. In those cases, and without a secondment, stay is falsy.
  const stay =
    seconded && Object.hasOwn(SECONDED_XML, seconded.stay) && SECONDED_XML[seconded.stay];
  if (!stay) return "";
  // The citizenship indicator depends on the stay: if the code is not recognised, it is left out
  // along with the group.
  return element("Seconded", textElement(stay, "yes") + indicator("EEACitizen", seconded.eea));
}

/**
 * The amount goes through requiredAmount, so it is expected as soon as there is a pension; without
 * one the whole group is omitted.
 */
function occPensionXml(pension: FpsStarter["occPension"]): string {
  if (!pension) return "";
  return element(
    "OccPension",
    indicator("Bereaved", pension.bereaved) + requiredAmount("Amount", pension.amount),
  );
}

/**
 * Of the starter's own values only the start date is written unconditionally. The seconded and
 * pension groups close the element and vanish on their own when they don't apply.
 */
function starterXml(starter: FpsStarter | undefined): string {
  if (!starter) return "";
  return element(
    "Starter",
    textElement("StartDate", starter.startDate) +
      optionalText("StartDec", starter.startDec) +
      indicator("StudentLoan", starter.studentLoan) +
      indicator("PostgradLoan", starter.postgradLoan) +
      secondedXml(starter.seconded) +
      occPensionXml(starter.occPension),
  );
}

/**
 * The presence of payIdChgd is itself the signal of a change. The old ID is optional, so a change
 * can be reported without it, and the new ID stands in front as the ordinary PayId.
 */
function payIdXml({ payId, payIdChgd }: FpsEntry): string {
  const change =
    payIdChgd &&
    element(
      "PayIdChgd",
      textElement("PayrollIdChangedIndicator", "yes") +
        optionalText("OldPayrollId", payIdChgd.oldPayrollId),
    );
  return optionalText("PayId", payId) + (change ?? "");
}

/**
 * The element itself is written for every entry, as figures is not optional; each figure inside is
 * left to amount.
 */
function figuresToDateXml(figures: FpsFiguresToDate): string {
  return element(
    "FiguresToDate",
    amount("TaxablePay", figures.taxablePay) +
      amount("TotalTax", figures.totalTax) +
      amount("StudentLoansTD", figures.studentLoansTD) +
      amount("PostgradLoansTD", figures.postgradLoansTD) +
      amount("BenefitsTaxedViaPayrollYTD", figures.benefitsTaxedViaPayrollYTD) +
      amount("EmpeePenContribnsPaidYTD", figures.empeePenContribnsPaidYTD) +
      amount("EmpeePenContribnsNotPaidYTD", figures.empeePenContribnsNotPaidYTD),
  );
}

/** HMRC wants every figure of a block. One that is missing is left out, so that the schema check names it. */
const NI_FIGURES = [
  ["GrossEarningsForNICsInPd", "grossEarningsForNICsInPd"],
  ["GrossEarningsForNICsYTD", "grossEarningsForNICsYTD"],
  ["AtLELYTD", "atLELYTD"],
  ["LELtoPTYTD", "LELtoPTYTD"],
  ["PTtoUELYTD", "PTtoUELYTD"],
  ["TotalEmpNICInPd", "totalEmpNICInPd"],
  ["TotalEmpNICYTD", "totalEmpNICYTD"],
  ["EmpeeContribnsInPd", "empeeContribnsInPd"],
  ["EmpeeContribnsYTD", "empeeContribnsYTD"],
] as const satisfies readonly (readonly [string, keyof FpsNiBlock])[];

function niBlockXml(block: FpsNiBlock): string {
  // Both null and undefined leave the element out, but 0 does not: atLELYTD 0 is written, while an
  // undefined atLELYTD is skipped. A plain truthiness test would lose the zeros.
  const figures = NI_FIGURES.map(([name, key]) =>
    (block[key] ?? null) === null ? "" : requiredAmount(name, block[key]),
  );
  return element("NIlettersAndValues", optionalText("NIletter", block.niLetter) + figures.join(""));
}

/** One element for each NI letter of the tax year. Also accepts a single block. */
export function buildNiBlocksXML(
  blocks: readonly FpsNiBlock[] | FpsNiBlock | null | undefined,
): string {
  // Wrapping and then flattening by one level brings the accepted forms together: a list [a, b]
  // becomes [[a, b]] and then [a, b], a single block a becomes [a], and null or undefined ends as
  // an empty list and an empty string.
  return [blocks ?? []].flat().map(niBlockXml).join("");
}

/**
 * The order of these lines is the order in the message, so a new element has to go in at its place
 * in the schema, not at the end. Parts that don't apply return an empty string and leave the
 * sequence intact. The schema of the tax year matters only to paymentXml.
 */
export function buildEmploymentXML(entry: FpsEntry, schema: YearSchema): string {
  return element(
    "Employment",
    indicator("OffPayrollWorker", entry.offPayrollWorker) +
      indicator("OccPenInd", entry.occPenInd) +
      optionalText("DirectorsNIC", entry.directorsNIC) +
      optionalText("TaxWkOfApptOfDirector", entry.taxWkOfApptOfDirector) +
      starterXml(entry.starter) +
      optionalText("EmployeeWorkplacePostcode", entry.workplacePostcode) +
      payIdXml(entry) +
      indicator("PaymentToANonIndividual", entry.paymentToANonIndividual) +
      indicator("IrrEmp", entry.irrEmp) +
      optionalText("LeavingDate", entry.leavingDate) +
      figuresToDateXml(entry.figuresToDate) +
      paymentXml(entry.payment, schema) +
      buildNiBlocksXML(entry.NIlettersAndValues),
  );
}
