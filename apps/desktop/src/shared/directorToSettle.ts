/** Directors whose National Insurance of a tax year isn't settled, unless they are paid again. */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { type OpenDirectorYear, openDirectorYear } from "@quorvex/rules/pay/directorSettlement";
import { idText } from "@quorvex/rules/rti/fieldText";
import { fullName } from "./formats/names.ts";

export interface DirectorToSettle extends OpenDirectorYear {
  id: string;
  name: string;
  hasLeft: boolean;
  leavingDateReported: boolean;
}

/** Null for everybody else. */
export function directorToSettle(
  row: PayrollCreateRow,
  startYear: number,
  rates: TaxYearRates,
): DirectorToSettle | null {
  const open = openDirectorYear(row, startYear, rates);
  if (!open) return null;
  const { leavingDetails, leavingDateReported = false } = row;
  const hasLeft = leavingDetails?.status === true;
  return { ...open, id: idText(row._id), name: fullName(row), hasLeft, leavingDateReported };
}

/**
 * Whether to advise a payment of £0.00. The final payment of a leaver would also give back tax that a new employer may have given
 * back. Their profile names another way.
 */
export function isSettledByPayment({
  hasLeft,
  leavingDateReported,
  tax,
}: Pick<DirectorToSettle, "hasLeft" | "leavingDateReported" | "tax">): boolean {
  return !hasLeft || leavingDateReported || tax >= 0;
}
