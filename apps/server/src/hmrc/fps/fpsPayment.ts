/** A payroll's payment and year-to-date figures for the FPS, taken from the payroll's own snapshots. */
import type { Employee } from "@quorvex/contracts/employee";
import type { FpsFiguresToDate, FpsNiBlock, FpsPayment } from "@quorvex/contracts/fps";
import type { NiLetterBlock } from "@quorvex/contracts/niFigures";
import type { Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import { fpsBenefitsV2 } from "@quorvex/rules/benefits/fpsBenefits";
import { fpsPeriodElement } from "@quorvex/rules/calendar/payPeriods";
import { asArray } from "@quorvex/rules/pensions/pensionPayments";
import { recordInputs } from "@quorvex/rules/pay/payrollSnapshot";
import { isYes } from "@quorvex/rules/rti/finalSubmission";
import { isGiven } from "../govtalk/xml.ts";
import { getValidHoursWorked } from "./hoursWorked.ts";

export type FpsFigures = Pick<
  Payroll,
  "payment" | "figuresToDate" | "niLetterBlocks" | "NIlettersAndValues"
>;
type TaxedEmployee = Pick<Employee, "taxCode" | "basisNonCumulative">;

/** In the order of the FPS. */
export const NI_BLOCK_KEYS = [
  "niLetter",
  "grossEarningsForNICsInPd",
  "grossEarningsForNICsYTD",
  "atLELYTD",
  "LELtoPTYTD",
  "PTtoUELYTD",
  "totalEmpNICInPd",
  "totalEmpNICYTD",
  "empeeContribnsInPd",
  "empeeContribnsYTD",
] as const satisfies readonly (keyof NiLetterBlock)[];

const YEAR_TO_DATE = [
  "taxablePay",
  "totalTax",
  "studentLoansTD",
  "postgradLoansTD",
  "empeePenContribnsPaidYTD",
  "empeePenContribnsNotPaidYTD",
] as const satisfies readonly (keyof FpsFiguresToDate)[];

const AS_PAID = [
  "lateReason",
  "periodsCovered",
  "taxablePay",
  "payAfterStatDedns",
  "empeePenContribnsPaid",
  "empeePenContribnsNotPaid",
  "studentLoanRecovered",
  "postgradLoanRecovered",
  "taxDeducted",
  "flexibleDrawdown",
] as const satisfies readonly (keyof PayrollPayment & keyof FpsPayment)[];

/** These items are omitted when zero, never reported as 0.00. */
const ABOVE_ZERO = [
  "nonTaxOrNICPmt",
  "dednsFromNetPay",
  "itemsSubjectToClass1NIC",
  "smpYTD",
  "sppYTD",
  "sapYTD",
  "shPPYTD",
  "spbpYTD",
  "spbpNIREYTD",
  "sncpYTD",
] as const satisfies readonly (keyof PayrollPayment & keyof FpsPayment)[];

/** FPS flags are "yes" or absent; there is no "no". */
export function yes(flag: unknown): "yes" | undefined {
  return isYes(flag) ? "yes" : undefined;
}

/** Picks the keys whose value passes `counts`. */
function held<T extends object, Key extends keyof T>(
  source: T | null | undefined,
  keys: readonly Key[],
  counts: (value: T[Key]) => boolean = isGiven,
): Partial<Pick<T, Key>> {
  const found: Partial<Pick<T, Key>> = {};
  for (const key of keys) {
    if (source && counts(source[key])) found[key] = source[key];
  }
  return found;
}

/** One block for each NI letter of the tax year. */
export function fpsNiBlocks(
  payroll: Pick<FpsFigures, "payment" | "niLetterBlocks" | "NIlettersAndValues">,
): FpsNiBlock[] {
  const { payment, niLetterBlocks, NIlettersAndValues: single } = payroll;
  // Legacy payrolls store a single block. It is omitted if the pay isn't liable to NICs.
  const onlyOne = single && payment.niLiable !== false ? [single] : [];
  const blocks = niLetterBlocks?.length ? niLetterBlocks : onlyOne;
  return blocks.map((block) => held(block, NI_BLOCK_KEYS));
}

/**
 * Payrolled benefits. From 2027-28 they are itemised, with a total that may be 0.00. In earlier years the
 * amount is reported when there is one, and its year to date from then on.
 */
function benefitsOf({ payment, figuresToDate }: FpsFigures): {
  payment: Pick<FpsPayment, "benefits" | "benefitsTaxedViaPayroll">;
  benefitsTaxedViaPayrollYTD?: number;
} {
  if (payment.bik) {
    const benefits = fpsBenefitsV2(payment.bik);
    if (!benefits) return { payment: {} };
    return {
      payment: { benefits, benefitsTaxedViaPayroll: benefits.periodTotal },
      benefitsTaxedViaPayrollYTD: payment.bik.total.ytd,
    };
  }
  return {
    payment: { benefitsTaxedViaPayroll: payment.benefitsTaxedViaPayroll || undefined },
    benefitsTaxedViaPayrollYTD: figuresToDate?.benefitsTaxedViaPayrollYTD ?? undefined,
  };
}

/**
 * The tax code that was operated. Only a legacy payroll without a snapshot falls back to the employee record.
 */
function taxCodeOf(
  { taxCode, basisNonCumulative, paymentDate }: PayrollPayment,
  employee: TaxedEmployee,
): Pick<FpsPayment, "taxCode" | "basisNonCumulative"> {
  return {
    taxCode: taxCode ?? (recordInputs(employee, paymentDate).taxCode || undefined),
    basisNonCumulative: basisNonCumulative ?? employee.basisNonCumulative === true,
  };
}

/** `payment` and `figuresToDate` of the FPS entry. */
export function fpsFigures(
  payroll: FpsFigures,
  employee: TaxedEmployee,
): { payment: FpsPayment; figuresToDate: FpsFiguresToDate } {
  const { payment, figuresToDate } = payroll;
  const { payFreq, paymentDate, period, spbpNIRE } = payment;
  const benefits = benefitsOf(payroll);
  const lumpSums = asArray(payment.trivialCommutationPayments);
  const amounts = held(payment, ABOVE_ZERO, (amount) => Number(amount) > 0);
  return {
    payment: {
      payFreq,
      paymentDate,
      ...(period?.number ? fpsPeriodElement(period) : held(payment, ["weekNo", "monthNo"])),
      ...held(payment, AS_PAID),
      ...amounts,
      ...taxCodeOf(payment, employee),
      ...benefits.payment,
      aggregatedEarnings: yes(payment.aggregatedEarnings),
      pmtAfterLeaving: yes(payment.pmtAfterLeaving),
      onStrike: yes(payment.onStrike),
      paymentToANonIndividual: yes(payment.paymentToANonIndividual),
      hoursWorked: getValidHoursWorked(payment.hoursWorked),
      ...(amounts.spbpNIREYTD && { spbpNIRE }),
      ...(lumpSums.length > 0 && { trivialCommutationPayments: [...lumpSums] }),
    },
    figuresToDate: {
      ...held(figuresToDate, YEAR_TO_DATE),
      benefitsTaxedViaPayrollYTD: benefits.benefitsTaxedViaPayrollYTD,
    },
  };
}
