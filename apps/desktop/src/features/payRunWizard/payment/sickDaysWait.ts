/** Sick days of a payment's own HMRC month that are left to the next one. */
import type { CalculatedPayment } from "@quorvex/contracts/paymentResult";
import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { employedDays, isOnLeave } from "@quorvex/rules/pay/payment/employedDays";
import { sickActiveOn } from "@quorvex/rules/statutory/sickAbsences";
import { settledDays } from "@quorvex/rules/statutory/settledSickDays";
import { payTimesOf } from "./payTimes.ts";
import { type Facts, ordinaryPayrolls } from "./runRow.ts";

/** HMRC's months begin on the 6th. A payday before it has most of that month's sickness behind it. */
const FIRST_DAY = "06";

/** True if the last payment took off sick days of its own HMRC month, as older desktops do. Those of this month go on so. */
function hasBegunOtherwise(facts: Facts, payday: Day): boolean {
  const last = ordinaryPayrolls(facts).findLast(({ paymentDate }) => paymentDate < payday);
  const start = last?.period?.start;
  if (!last || !start) return false;
  const { settled, taken } = settledDays([last]);
  return [...settled, ...taken].some((day) => day >= start);
}

/** A salary that is paid on the 6th to the 17th can be for the month before, and was earned before those sick days. */
export function doSickDaysWait(facts: Facts, payday: Day): boolean {
  return (
    normaliseFreq(facts.payrollType) === "M1" &&
    payday.slice(8) >= FIRST_DAY &&
    payTimesOf(payday, { payrollType: "M1", salaryType: "fixed" }).length > 1 &&
    !hasBegunOtherwise(facts, payday)
  );
}

/** The first day whose sickness counts in the next payment. Null if nobody is sick from then on. */
export function sicknessWaitsFrom(facts: Facts, { payroll }: CalculatedPayment): Day | null {
  const { sickDaysWait, period } = payroll.payment;
  if (!sickDaysWait || !period || facts.offPayrollWorker) return null;
  const isSick = employedDays(facts, period).employed.some(
    (day) => sickActiveOn(facts.statutorySickPay, day) && !isOnLeave(day, facts),
  );
  return isSick ? period.start : null;
}
