import type { HmrcLiability } from "@quorvex/contracts/hmrcLiability";
import type { Day } from "@quorvex/contracts/payPeriod";

/**
 * Whether the previous software used a part of the Employment Allowance, and the rest ends in a month that is still due. Nobody
 * here knows what that software used for people who weren't moved.
 */
export function isAllowanceUsedUp(
  { months, allowanceUsedBefore = 0 }: HmrcLiability,
  today: Day,
): boolean {
  return (
    allowanceUsedBefore > 0 &&
    months.some(({ dueDate, breakdown: { employmentAllowance, erNI } }) => {
      return dueDate >= today && employmentAllowance > 0 && employmentAllowance < erNI;
    })
  );
}
