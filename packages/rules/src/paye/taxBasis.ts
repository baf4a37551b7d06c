/** Whether a payment is taxed cumulatively or on the Week1/Month1 basis. */

export interface TaxBasisFacts {
  /** The Week1/Month1 flag of the employee's record. */
  basisNonCumulative?: boolean | null;
  /** An earlier payroll of this tax year, or opening year-to-date figures, exist. */
  hasPrior: boolean;
  /** The starter statement: A, B or C. */
  starterLetter?: string | null;
  startedThisTaxYear: boolean;
  /** Paid here last tax year, and neither started in this one nor left before it. */
  continuingFromLastYear: boolean;
  /** The flag was last set before 6 April of the payment's year. */
  basisSetBeforeTaxYear: boolean;
  /** How the employee was set up; empty on older records. */
  starterSource?: string | null;
  /** The year-to-date figures here reach back to the start of the year, or of the employment. */
  historyFromYearStart?: boolean;
  /** The flag was last set on or after the start date. */
  basisSetSinceStart?: boolean;
  firstPeriodOfYear?: boolean;
}

/** Starters whose flag was decided when they were set up. */
const DECIDED_AT_START: ReadonlySet<string> = new Set(["checklist", "p45", "none", "seconded"]);

/** True for the Week1/Month1 basis, false for the cumulative one. */
export function resolveTaxBasis({
  basisNonCumulative,
  hasPrior,
  starterLetter,
  startedThisTaxYear,
  continuingFromLastYear,
  basisSetBeforeTaxYear,
  starterSource,
  historyFromYearStart = true,
  basisSetSinceStart = false,
  firstPeriodOfYear = false,
}: TaxBasisFacts): boolean {
  // A Week1/Month1 marking ends with its tax year.
  const isLastYearsFlag = continuingFromLastYear && basisSetBeforeTaxYear;
  if (basisNonCumulative === true && !isLastYearsFlag) return true;
  if (DECIDED_AT_START.has(starterSource ?? "")) return false;
  if (starterSource === "existing" && !hasPrior && firstPeriodOfYear) return false;
  if (startedThisTaxYear && starterLetter === "B" && !basisSetSinceStart) return true;
  const isYearToDateKnown =
    (hasPrior && historyFromYearStart) ||
    continuingFromLastYear ||
    (startedThisTaxYear && starterLetter === "A");
  return !isYearToDateKnown;
}
