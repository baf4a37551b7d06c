/** Payments that HMRC has rejected, and that no other run has replaced. People can have the money. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { normaliseFreq, overlaps, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import type { Facts } from "./runRow.ts";

type Rejected = NonNullable<Facts["rejectedPayments"]>[number];

/** The states in which a run is sent, or may be. */
export const WITH_HMRC: readonly unknown[] = ["submitting", "pending", "accepted"];

/** True if some of the days are in this person's pay period of the payday. */
export function isInPeriodOf(
  paymentDate: Day,
  { payrollType }: Pick<Facts, "payrollType">,
  days: DayRange | null,
): boolean {
  const freq = normaliseFreq(payrollType);
  return freq !== null && overlaps(days, periodRange(paymentDate, freq));
}

/** Those of earlier paydays. A new payment on the same payday replaces the rejected one. */
export function rejectedBefore({ rejectedPayments = [] }: Facts, paymentDate: Day): Rejected[] {
  return rejectedPayments.filter(({ paymentDate: day }) => day < paymentDate);
}

/** True if an ordinary payment on this later payday is for the same period, and so replaces the rejected one. */
export function isReplacedOn(
  { range, needsSameDay }: Rejected,
  facts: Facts,
  paymentDate: Day,
): boolean {
  return !needsSameDay && isInPeriodOf(paymentDate, facts, range);
}

export const isSameYear = (a: Day, b: Day) => taxYearOf(a).label === taxYearOf(b).label;

/** True if it is too late for the rejected payment to be counted. */
export function isOvertaken(
  { paymentDate: day, isOvertaken: isKnown }: Rejected,
  facts: Facts,
): boolean {
  return (
    isKnown === true ||
    facts.recentPayrolls.some(
      ({ paymentDate, submissionStatus }) =>
        paymentDate > day && isSameYear(paymentDate, day) && WITH_HMRC.includes(submissionStatus),
    )
  );
}

/**
 * The payday of the first rejected payment that has to count before this person is paid again. Without it, the year's sums
 * would be wrong, and once HMRC has the new payment, the rejected one can't be sent any more.
 */
export function uncountedPayday(facts: Facts, paymentDate: Day): Day | null {
  const open = rejectedBefore(facts, paymentDate).filter(
    (one) =>
      isSameYear(one.paymentDate, paymentDate) &&
      !isReplacedOn(one, facts, paymentDate) &&
      !isOvertaken(one, facts),
  );
  return open.map(({ paymentDate: day }) => day).toSorted()[0] ?? null;
}
