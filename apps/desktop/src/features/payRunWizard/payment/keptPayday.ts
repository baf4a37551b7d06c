/**
 * What was entered in a discarded run is kept for that run only. Another run for the same period would pay without it, and a later
 * one would be worked out without it.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { countsBefore, isInPeriodOf } from "./rejectedPayments.ts";
import type { Facts } from "./runRow.ts";

/**
 * The payday of the first run that has to be made again, or deleted, before this person is paid on the payday. `own` is the
 * earlier payday of the run that is being made again now.
 */
export function keptPayday(facts: Facts, paymentDate: Day, own?: Day): Day | null {
  const { keptPaydays = [] } = facts;
  // Two runs of the same period would otherwise wait for each other.
  const isMadeAgain = own !== undefined && keptPaydays.includes(own);
  const isTaken = (day: Day) =>
    day === paymentDate || isInPeriodOf(paymentDate, facts, { start: day, end: day });
  const inTheWay = keptPaydays.filter(
    (day) =>
      day !== own && (countsBefore(day, paymentDate, facts) || (!isMadeAgain && isTaken(day))),
  );
  return inTheWay.toSorted()[0] ?? null;
}
