/** A bonus, expenses or the like that were paid by themselves: the basic pay of their pay period is easily forgotten. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PaymentAdjustments } from "@quorvex/contracts/payroll";
import { earlierInSamePeriod } from "@quorvex/rules/pay/samePeriod";
import { PAID_ON_TOP } from "@quorvex/rules/pay/salaryInputs";
import { hasBasicPayOn } from "./payTimes.ts";
import { type Earlier, type Facts, hadBasicPay } from "./runRow.ts";

/** Somebody on leave or off sick can have an allowance free of tax beside that pay each month. */
function hadJustTaxFreeLines({ adjustments, inPeriod }: Earlier): boolean {
  const { nonTaxOrNIC = [] }: Partial<PaymentAdjustments> = adjustments ?? {};
  return nonTaxOrNIC.length > 0 && !inPeriod?.pensionEarnings;
}

const isOnTop = (paid: Earlier) =>
  paid.extrasUsed.some((extra) => PAID_ON_TOP.includes(extra)) || hadJustTaxFreeLines(paid);

/** Leave pay comes on the payday, in place of basic pay. */
export function isOnTopOnly(paid: Earlier): boolean {
  return isOnTop(paid) && !hadBasicPay(paid) && !paid.statutoryPaid;
}

/** True if somebody who expects basic pay has had only such payments in the payday's pay period. */
export function paidOnTopOnly(facts: Facts, paymentDate: Day): boolean {
  const earlier = earlierInSamePeriod(facts.recentPayrolls, paymentDate, facts.payrollType);
  return (
    earlier.length > 0 &&
    earlier.every((paid) => isOnTop(paid) && !hadBasicPay(paid)) &&
    hasBasicPayOn(facts, paymentDate)
  );
}
