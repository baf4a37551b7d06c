/**
 * Converts opening figures from previous software to a prior payroll for the first payment to continue from.
 */
import type { Employee, OpeningNicBlock, OpeningYtd } from "@quorvex/contracts/employee";
import type { NiLetterBlock, StoredNiLetterBlock } from "@quorvex/contracts/niFigures";
import type { FiguresToDate, NiLettersAndValues } from "@quorvex/contracts/payroll";
import type { Refusal } from "@quorvex/contracts/refusal";
import { addPounds, toPenny } from "../money/pounds.ts";
import { sumBlocks, zeroPeriod } from "../ni/letterBlocks.ts";
import { niLetterOf } from "../ni/niLetters.ts";
import { NI_BEREAVEMENT_FROM } from "../rti/statutoryRecovery.ts";
import {
  openingNicLetters,
  type OpeningPayment,
  openingPaymentFor,
  openingYtdFor,
} from "./openingYtd.ts";

export interface OpeningPrior extends OpeningPayment {
  _id: null;
  createdAt: null;
  figuresToDate: FiguresToDate;
  /** The totals over all letters, under the current one. */
  NIlettersAndValues: NiLettersAndValues;
  /** Only where the year had more letters than one. */
  niLetterBlocks?: NiLetterBlock[];
  /**
   * Set if the current block and an earlier block have the same letter, which makes their figures ambiguous.
   */
  openingLetterConflict?: string;
}

export const openingLetterConflictRefusal: Refusal = {
  code: "OPENING_LETTER_CONFLICT",
  tr: "Çalışanın NI harfi, önceki yazılımdan devreden toplamlardaki eski bir harfle aynı; devreden toplamları düzeltin.",
  en: "The employee's NI letter is also an earlier letter of the brought-forward figures; correct those figures.",
};

function bereavementPay(opening: OpeningYtd): Pick<FiguresToDate, "spbpYTD" | "spbpNIREYTD"> {
  if (opening.taxYearStart < NI_BEREAVEMENT_FROM) {
    return { spbpYTD: addPounds(opening.spbp, opening.spbpNIRE) };
  }
  return {
    spbpYTD: toPenny(opening.spbp),
    ...(opening.spbpNIRE > 0 && { spbpNIREYTD: toPenny(opening.spbpNIRE) }),
  };
}

/** Benefit and pension totals of 0 are left out: once a total is present, the FPS carries it all year. */
export function openingToDate(opening: OpeningYtd): FiguresToDate {
  const { benefits, pensionPaid, pensionNotPaid } = opening;
  return {
    taxablePay: toPenny(opening.taxablePay),
    totalTax: toPenny(opening.tax),
    studentLoansTD: toPenny(opening.studentLoan),
    postgradLoansTD: toPenny(opening.postgradLoan),
    ...(benefits > 0 && { benefitsTaxedViaPayrollYTD: toPenny(benefits) }),
    ...(pensionPaid > 0 && { empeePenContribnsPaidYTD: toPenny(pensionPaid) }),
    ...(pensionNotPaid > 0 && { empeePenContribnsNotPaidYTD: toPenny(pensionNotPaid) }),
    smpYTD: toPenny(opening.smp),
    sppYTD: toPenny(opening.spp),
    sapYTD: toPenny(opening.sap),
    shPPYTD: toPenny(opening.shpp),
    ...bereavementPay(opening),
    sncpYTD: toPenny(opening.sncp),
    sspYTD: toPenny(opening.ssp),
  };
}

function letterBlockOf(nic: OpeningNicBlock): StoredNiLetterBlock {
  return {
    niLetter: nic.letter,
    grossEarningsForNICsYTD: nic.grossEarnings,
    atLELYTD: nic.atLEL,
    LELtoPTYTD: nic.lelToPT,
    PTtoUELYTD: nic.ptToUEL,
    totalEmpNICYTD: nic.employerNIC,
    empeeContribnsYTD: nic.employeeNIC,
  };
}

/** Stands in for the prior payroll at an employee's first payment in this system, built from the opening figures. */
export function openingAsPrior(
  employee:
    | Pick<Employee, "openingYtd" | "starterType" | "payrollType" | "nicCategory">
    | null
    | undefined,
  payDay: unknown,
): OpeningPrior | null {
  const opening = openingYtdFor(employee, payDay);
  const payment = openingPaymentFor(employee, payDay);
  if (!employee || !opening || !payment) return null;
  // The record's letter may have been corrected since the figures were entered.
  const niLetter = niLetterOf(employee.nicCategory || opening.nic.letter);
  const current = { ...opening.nic, letter: niLetter };
  const nicLetters = openingNicLetters({ ...opening, nic: current });
  const blocks = zeroPeriod(nicLetters.map(letterBlockOf));
  const totals = sumBlocks(blocks);
  const isConflict = blocks.slice(0, -1).some((block) => block.niLetter === niLetter);
  return {
    _id: null,
    createdAt: null,
    ...payment,
    figuresToDate: openingToDate(opening),
    NIlettersAndValues: {
      niLetter,
      ...totals,
      grossNicsYTD: addPounds(totals.empeeContribnsYTD, totals.totalEmpNICYTD),
    },
    ...(blocks.length > 1 && { niLetterBlocks: blocks }),
    ...(isConflict && { openingLetterConflict: niLetter }),
  };
}
