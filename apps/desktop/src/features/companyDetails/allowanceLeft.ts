import type { HmrcLiability } from "@quorvex/contracts/hmrcLiability";
import type { Day } from "@quorvex/contracts/payPeriod";

/**
 * Whether the previous software used the Employment Allowance or a part of it, and none is left for a month that is still due. Nobody
 * here knows what that software used for people who weren't moved, or whether it was claimed there.
 */
export function isAllowanceUsedUp({ months, allowanceEndsIn }: HmrcLiability, today: Day): boolean {
  return months.some(({ month, dueDate }) => month === allowanceEndsIn && dueDate >= today);
}
