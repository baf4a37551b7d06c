/** The input fields of opening year-to-date figures from previous software, and their validation errors. */
import type { OpeningNicBlock, OpeningYtd } from "@quorvex/contracts/employee";
import { poundsOf } from "../money/pounds.ts";
import { penceTyped } from "../money/typedAmounts.ts";
import { niCategories } from "../taxYear/niCategories.ts";
import type { Answers } from "./typedAnswers.ts";

/**
 * Derived from the contract, so a key that is no longer in OpeningYtd stops compiling in
 * OPENING_FIELDS. The reverse is not checked: a new amount there also needs a row in that list to
 * be read and compared.
 */
type MoneyField = Exclude<keyof OpeningYtd, "taxYearStart" | "lastPayDate" | "nic" | "nicEarlier">;
export type NicField = Exclude<keyof OpeningNicBlock, "letter">;

/**
 * Binding Key to the rule lets readFigures return a record with exactly the keys of the list it
 * was given.
 */
interface FieldRule<Key extends string> {
  key: Key;
  label: string;
  /** Set for tax, which can be negative after a refund. */
  mayBeNegative?: true;
  /** The FPS carries it in whole pounds. */
  whole?: true;
}

/** In the order in which they are checked. */
export const OPENING_FIELDS: readonly FieldRule<MoneyField>[] = [
  { key: "taxablePay", label: "Taxable pay to date" },
  { key: "tax", label: "Tax to date", mayBeNegative: true },
  { key: "studentLoan", label: "Student loan deductions to date", whole: true },
  { key: "postgradLoan", label: "Postgraduate loan deductions to date", whole: true },
  { key: "pensionPaid", label: "Employee pension (net pay arrangement) to date" },
  { key: "pensionNotPaid", label: "Employee pension (not under net pay) to date" },
  { key: "benefits", label: "Benefits taxed via payroll to date" },
  { key: "smp", label: "SMP to date" },
  { key: "spp", label: "SPP to date" },
  { key: "sap", label: "SAP to date" },
  { key: "shpp", label: "ShPP to date" },
  { key: "spbp", label: "SPBP to date" },
  { key: "spbpNIRE", label: "Northern Ireland SPBP to date" },
  { key: "sncp", label: "SNCP to date" },
  { key: "ssp", label: "SSP to date" },
];

export const OPENING_NIC_FIELDS: readonly FieldRule<NicField>[] = [
  { key: "grossEarnings", label: "Gross earnings for NICs to date" },
  { key: "atLEL", label: "Earnings at the LEL to date" },
  { key: "lelToPT", label: "Earnings LEL to PT to date" },
  { key: "ptToUEL", label: "Earnings PT to UEL to date" },
  { key: "employeeNIC", label: "Employee NICs to date" },
  { key: "employerNIC", label: "Employer NICs to date" },
];

/** The letters that a record can hold, and so an earlier block too. */
export const OPENING_NIC_LETTERS: readonly string[] = Object.keys(niCategories).toSorted();

export type OpeningReason =
  | "missing"
  | "lastPayDate"
  | "lastPayDateFuture"
  | "lastPayDateBeforeStart"
  | "money"
  | "negative"
  | "loanWhole"
  | "atLELWhole"
  | "bandTooLarge"
  | "nicLetterNoEmployeeNic"
  | "nicLetterGender"
  | "bandsOverEarnings"
  | "nicEarningsMissing"
  | "earlierLetter"
  | "earlierLetterDuplicate"
  | "earlierTooMany";

export interface OpeningProblem {
  ok: false;
  reason: OpeningReason;
  /** The path of the invalid input, such as "nicEarlier.0.letter". */
  field?: string;
}

/**
 * Amounts are held in pence while they are checked, so whole pounds can be tested with a
 * remainder: 3354.50 is 335450, and % 100 leaves 50.
 */
export type Pence<Key extends string> = Record<Key, number>;

/**
 * Spreading false adds nothing, so without a field the key is absent and not present as undefined.
 */
export function problem(reason: OpeningReason, field?: string): OpeningProblem {
  return { ok: false, reason, ...(field !== undefined && { field }) };
}

/**
 * Looks for the reason key, since figures and lists of blocks have no ok flag to test. A field key
 * named "reason" would therefore make valid figures look like a problem.
 */
export function isProblem(result: object): result is OpeningProblem {
  return "reason" in result;
}

/**
 * Stops at the first invalid field in list order, so the order of the list decides which error the
 * user sees. The path is put before the key as it is and must bring its own dot: "nic." and
 * "atLEL" give "nic.atLEL".
 */
export function readFigures<Key extends string>(
  answers: Answers,
  fields: readonly FieldRule<Key>[],
  path: string,
): Pence<Key> | OpeningProblem {
  const figures: Partial<Pence<Key>> = {};
  for (const { key, mayBeNegative = false } of fields) {
    // Null means text that is not an amount, such as "abc" or "10.123". An empty field is read as
    // 0.
    const pence = penceTyped(answers[key]);
    if (pence === null) return problem("money", path + key);
    if (pence < 0 && !mayBeNegative) return problem("negative", path + key);
    figures[key] = pence;
  }
  // The cast holds because the loop either returned a problem or filled the key of every field in
  // the list.
  return figures as Pence<Key>;
}

/**
 * Comes last, after all checks in pence: 54050 becomes 540.5. Running a pence check on its result
 * would be wrong by a factor of 100.
 */
export function inPounds<Key extends string>(figures: Pence<Key>): Record<Key, number> {
  return Object.fromEntries(
    Object.entries<number>(figures).map(([key, pence]) => [key, poundsOf(pence)]),
  ) as Record<Key, number>;
}
