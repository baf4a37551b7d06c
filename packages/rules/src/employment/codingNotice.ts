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

/**
 * True if this year's starter without a P45 turns cumulative, or gets an allowance. HMRC's notice then also has the pay and tax
 * of the year's earlier job. Without them, the next payment gives back the allowance of those months.
 */
export function mayHavePreviousPay(
  starter: { source: StarterSource | undefined; startedOn: Day | null },
  before: CodeAndBasis,
  now: CodeAndBasis,
  today: Day,
): boolean {
  const isWithoutP45 = starter.source === "checklist" || starter.source === "none";
  const isThisYears = (starter.startedOn ?? "") >= taxYearOf(today).start;
  const getsAllowance =
    before.basisNonCumulative === true ||
    (hasAllowance(before.taxCode) === false && hasAllowance(now.taxCode) === true);
  return isWithoutP45 && isThisYears && now.basisNonCumulative !== true && getsAllowance;
}
