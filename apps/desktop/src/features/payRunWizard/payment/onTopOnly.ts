/** A bonus or the like that was paid by itself: the basic pay of its pay period is easily forgotten. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { earlierInSamePeriod } from "@quorvex/rules/pay/samePeriod";
import { PAID_ON_TOP } from "@quorvex/rules/pay/salaryInputs";
import { hasBasicPayOn } from "./payTimes.ts";
import { type Earlier, type Facts, hadBasicPay } from "./runRow.ts";

const isOnTop = ({ extrasUsed }: Earlier) =>
  extrasUsed.some((extra) => PAID_ON_TOP.includes(extra));

export function isOnTopOnly(paid: Earlier): boolean {
  return isOnTop(paid) && !hadBasicPay(paid);
}

/** True if somebody who expects basic pay has had only such payments in the payday's pay period. */
export function paidOnTopOnly(facts: Facts, paymentDate: Day): boolean {
  const earlier = earlierInSamePeriod(facts.recentPayrolls, paymentDate, facts.payrollType);
  return earlier.some(isOnTop) && !earlier.some(hadBasicPay) && hasBasicPayOn(facts, paymentDate);
}
