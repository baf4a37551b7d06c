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

/** True if an ordinary payment on this other payday is for the same period, and so replaces the rejected one. */
export function isReplacedOn(
  { range, needsSameDay }: Rejected,
  facts: Facts,
  paymentDate: Day,
): boolean {
  return !needsSameDay && isInPeriodOf(paymentDate, facts, range);
}

/** The rejected payment that one on this payday replaces, without what was entered there. */
export function replacedOn(facts: Facts, paymentDate: Day): Rejected | undefined {
  return facts.rejectedPayments?.find(
    (one) => one.paymentDate === paymentDate || isReplacedOn(one, facts, paymentDate),
  );
}

/**
 * True if a payment of this day has to reach HMRC before one on the payday is made. Once HMRC has a later one of the same tax
 * year, it is too late.
 */
export function countsBefore(
  day: Day,
  paymentDate: Day,
  { recentPayrolls }: Pick<Facts, "recentPayrolls">,
): boolean {
  const isLaterInYear = (other: Day) =>
    other > day && taxYearOf(other).label === taxYearOf(day).label;
  return (
    isLaterInYear(paymentDate) &&
    !recentPayrolls.some(
      (paid) => isLaterInYear(paid.paymentDate) && WITH_HMRC.includes(paid.submissionStatus),
    )
  );
}

/**
 * The first rejected payment that has to count before this person is paid again. Without it, the year's sums
 * would be wrong, and once HMRC has the new payment, the rejected one can't be sent any more.
 */
export function uncountedPayment(facts: Facts, paymentDate: Day): Rejected | null {
  const { rejectedPayments = [] } = facts;
  const open = rejectedPayments.filter(
    (one) =>
      countsBefore(one.paymentDate, paymentDate, facts) &&
      !one.isOvertaken &&
      !isReplacedOn(one, facts, paymentDate),
  );
  return open.toSorted((a, b) => a.paymentDate.localeCompare(b.paymentDate))[0] ?? null;
}
