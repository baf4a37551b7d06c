/**
 * What was entered in a discarded run is kept for that run only. Another run for the same period would pay without it, and a later
 * one would be worked out without it.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { isInPeriodOf, isOvertaken, isSameYear } from "./rejectedPayments.ts";
import type { Facts } from "./runRow.ts";

/**
 * The payday of the run that has to be made again, or deleted, before another one pays this person on the payday. `own` is the
 * payday of the one that is being made again.
 */
export function keptPayday(facts: Facts, paymentDate: Day, own?: Day): Day | null {
  const isPassed = (day: Day) =>
    day < paymentDate &&
    isSameYear(day, paymentDate) &&
    !isOvertaken({ paymentDate: day, range: null }, facts);
  const isTaken = (day: Day) =>
    day === paymentDate || isInPeriodOf(paymentDate, facts, { start: day, end: day });
  const others = facts.keptPaydays?.filter((day) => day !== own) ?? [];
  return others.find((day) => isPassed(day) || (!own && isTaken(day))) ?? null;
}
