/** Payments that HMRC has rejected, and that no other run has replaced. People can have the money. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { normaliseFreq, overlaps, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import type { Facts } from "./runRow.ts";

type Rejected = NonNullable<Facts["rejectedPayments"]>[number];

const AT_HMRC: readonly (SubmissionStatus | null | undefined)[] = [
  "submitting",
  "pending",
  "accepted",
];

/** Those of earlier paydays. A new payment on the same payday replaces the rejected one. */
export function rejectedBefore({ rejectedPayments = [] }: Facts, paymentDate: Day): Rejected[] {
  return rejectedPayments.filter(({ paymentDate: day }) => day < paymentDate);
}

/** True if an ordinary payment on this later payday is for the same period, and so replaces the rejected one. */
export function isReplacedOn(
  { range, needsSameDay }: Rejected,
  { payrollType }: Facts,
  paymentDate: Day,
): boolean {
  const freq = normaliseFreq(payrollType);
  return !needsSameDay && freq !== null && overlaps(range, periodRange(paymentDate, freq));
}

const isSameYear = (a: Day, b: Day) => taxYearOf(a).label === taxYearOf(b).label;

/** True if it is too late for the rejected payment to be counted. */
function isOvertaken({ paymentDate: day, isOvertaken: isKnown }: Rejected, facts: Facts): boolean {
  return (
    isKnown === true ||
    facts.recentPayrolls.some(
      ({ paymentDate, submissionStatus }) =>
        paymentDate > day && isSameYear(paymentDate, day) && AT_HMRC.includes(submissionStatus),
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
