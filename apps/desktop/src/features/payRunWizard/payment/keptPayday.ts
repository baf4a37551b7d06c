/** What was entered in a discarded run is kept for that run only. Another run for the same period would pay without it. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { isInPeriodOf } from "./rejectedPayments.ts";
import type { Facts } from "./runRow.ts";

/** The payday of the run that has to be made again, or deleted, before another one pays this person on the payday. */
export function keptPayday(facts: Facts, paymentDate: Day): Day | null {
  const isTaken = (day: Day) =>
    day === paymentDate || isInPeriodOf(paymentDate, facts, { start: day, end: day });
  return facts.keptPaydays?.find(isTaken) ?? null;
}
