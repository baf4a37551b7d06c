/** HMRC's notices of a new tax code. */
import type { StarterSource } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { normaliseTaxCode, parseTaxCode } from "../paye/taxCode.ts";
import { isNoAllowanceCode } from "./starterSetup.ts";

export interface CodeAndBasis {
  taxCode?: string;
  basisNonCumulative?: boolean;
}

/** False for BR, 0T and the D codes. Null for a code that isn't complete yet. */
export function hasAllowance(taxCode: string | undefined): boolean | null {
  if (!normaliseTaxCode(taxCode).ok) return null;
  return !isNoAllowanceCode(taxCode) && parseTaxCode(taxCode)?.kind !== "D";
}

export function startedInYearOf(today: Day, startedOn: Day | null): boolean {
  return (startedOn ?? "") >= taxYearOf(today).start;
}

/**
 * True if the tax turns cumulative in the job's first tax year, or gets an allowance. HMRC's notice then also has the pay and tax of
 * the year's other job. Without them, the next payment gives back the allowance of those months.
 */
export function settlesEarlierMonths(
  startedOn: Day | null,
  before: CodeAndBasis,
  now: CodeAndBasis,
  today: Day,
): boolean {
  const getsAllowance =
    hasAllowance(before.taxCode) === false && hasAllowance(now.taxCode) === true;
  const endsMonth1 = before.basisNonCumulative === true && startedInYearOf(today, startedOn);
  return now.basisNonCumulative !== true && (getsAllowance || endsMonth1);
}

/** True for this year's starter without a P45: choosing it in the starter information takes the notice's pay and tax. */
export function mayHavePreviousPay(
  { source, startedOn }: { source: StarterSource | undefined; startedOn: Day | null },
  before: CodeAndBasis,
  now: CodeAndBasis,
  today: Day,
): boolean {
  const isWithoutP45 = source === "checklist" || source === "none";
  return (
    isWithoutP45 &&
    startedInYearOf(today, startedOn) &&
    settlesEarlierMonths(startedOn, before, now, today)
  );
}
