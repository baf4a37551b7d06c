/** Employee data that the FPS requires. Missing values are refused, never guessed. */
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import type { FiguresToDate } from "@quorvex/contracts/payroll";
import type { Refusal } from "@quorvex/contracts/refusal";
import { lettersOf } from "../../ni/letterBlocks.ts";
import { needsWorkplacePostcode, normaliseUkPostcode } from "../../rti/postcode.ts";
import { isWholePounds } from "../salaryInputs.ts";
import type { PaymentNic } from "./nationalInsurance.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { refused } from "./refused.ts";

/**
 * Turns gaps in the data for a payment into errors, and works out the hours band and workplace
 * postcode, with the last payroll as a fallback. recordErrors runs both lookups and treats null as
 * needed but absent; undefined, which only the postcode lookup returns on purpose, means not
 * needed. It then adds errors for loan totals to date that aren't whole pounds. The keys here are
 * the codes that recordErrors passes to refused.
 */
export const recordRefusals = {
  HOURS_BAND_REQUIRED: {
    code: "HOURS_BAND_REQUIRED",
    tr: "haftalık normal çalışma saati aralığı yok; çalışan kaydında seçin.",
    en: "there is no band of normal weekly hours; choose it on the employee record.",
  },
  WORKPLACE_POSTCODE_REQUIRED: {
    code: "WORKPLACE_POSTCODE_REQUIRED",
    tr: "Freeport ya da Investment Zone NI harfi için iş yerinin özel vergi alanındaki posta kodu gerekli; çalışan kaydına girin.",
    en: "a Freeport or Investment Zone NI letter needs the postcode of the workplace in the special tax site; enter it on the employee record.",
  },
} as const satisfies Record<string, Refusal>;

/**
 * For a payment after leaving, falls back to the last payroll's hours band if the employee record has none.
 */
export function hoursBandOf({ facts, pal, prior }: PaymentSetup): string | number | null {
  if (facts.hoursBandEffective !== null) return facts.hoursBandEffective;
  const last = prior && "hoursWorked" in prior.payment ? prior.payment.hoursWorked : null;
  // Without `pal` the last payroll's band is ignored, so an empty record gives null and
  // recordErrors refuses the payment.
  return pal === null ? null : (last ?? null);
}

/**
 * Needed only in a year with a Freeport or Investment Zone letter. Falls back to the last payroll's postcode.
 */
export function workplacePostcodeOf(
  { facts, prior }: PaymentSetup,
  { blocks }: PaymentNic,
): string | null | undefined {
  // Undefined and not null, because recordErrors compares with null and would otherwise refuse a
  // payment that needs no postcode.
  if (!needsWorkplacePostcode(lettersOf(blocks))) return undefined;
  const before = prior && "workplacePostcode" in prior ? prior.workplacePostcode : null;
  return normaliseUkPostcode(facts.workplacePostcode) ?? normaliseUkPostcode(before);
}

/**
 * yearToDate leaves out a loan total when there is nothing to report, so an absent one counts as 0
 * here.
 */
function loanErrors({
  studentLoansTD = 0,
  postgradLoansTD = 0,
}: FiguresToDate): CalculationError[] {
  return [
    ...(isWholePounds(studentLoansTD) ? [] : refused("studentLoan", "LOAN_NOT_WHOLE_POUNDS")),
    ...(isWholePounds(postgradLoansTD) ? [] : refused("pgLoan", "LOAN_NOT_WHOLE_POUNDS")),
  ];
}

/**
 * Collects the errors of all checks instead of stopping at the first, so one attempt shows
 * everything to be corrected. An empty array means that nothing is refused.
 */
export function recordErrors(
  setup: PaymentSetup,
  nic: PaymentNic,
  toDate: FiguresToDate,
): CalculationError[] {
  const lacksBand = hoursBandOf(setup) === null;
  const lacksPostcode = workplacePostcodeOf(setup, nic) === null;
  return [
    ...(lacksBand ? refused("hoursBand", "HOURS_BAND_REQUIRED") : []),
    ...(lacksPostcode ? refused("workplacePostcode", "WORKPLACE_POSTCODE_REQUIRED") : []),
    ...loanErrors(toDate),
  ];
}
