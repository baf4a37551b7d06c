/**
 * The account of hours that an employer enters on the phone: what was entered for some days, less what all payments have paid for
 * them. The server and the desktop tell by it what is still owed.
 */
import type { DayRange } from "@quorvex/contracts/payPeriod";
import type { PaidHours } from "@quorvex/contracts/payroll";
import { daysBetween } from "../calendar/days.ts";
import { toPenny } from "../money/pounds.ts";
import { areSameWeeks } from "./sameWeeks.ts";

export interface HoursFor extends DayRange {
  hours: number;
}

const WEEK_DAYS = 7;
const lengthOf = ({ start, end }: DayRange) => daysBetween(start, end) + 1;

/**
 * True if a payment for the days of `paid` has paid these, too: they are the same weeks, and `paid` is hardly longer.
 * A payment for several weeks doesn't tell how many hours were for one of them, and one for a week doesn't for the single day that ends
 * the tax year.
 */
export function isPaidWith(days: DayRange, paid: DayRange): boolean {
  const length = lengthOf(days);
  return areSameWeeks(days, paid) && lengthOf(paid) < length + Math.min(length, WEEK_DAYS);
}

/** False for a week and its month: somebody's pay frequency can have changed between them. */
export const isSamePeriod = (a: DayRange, b: DayRange) => isPaidWith(a, b) && isPaidWith(b, a);

/**
 * `paid` is in the order of the paydays. After a change of pay frequency, periods can overlap: weeks that were paid before their month
 * are a part of it, and those after it come on top. Late hours tell by `entered` that they have settled just their own days.
 */
function paymentsFor(days: DayRange, paid: readonly PaidHours[]): PaidHours[] {
  const first = paid.findIndex((one) => isSamePeriod(days, one));
  const isOnTop = (one: PaidHours) =>
    !isSamePeriod(days, one) || (one.entered !== undefined && one.start !== days.start);
  return paid.filter(
    (one, index) => isPaidWith(days, one) && (first < 0 || index <= first || !isOnTop(one)),
  );
}

/**
 * What was paid for the days in all. Undefined if nothing was. Hours that no payment has, and that somebody has called settled, were paid
 * elsewhere. If the phone has fewer by now, they were a mistake.
 */
export function hoursPaidFor(entered: HoursFor, paid: readonly PaidHours[]): number | undefined {
  const own = paymentsFor(entered, paid);
  if (own.length === 0) return undefined;
  const elsewhere = ({ entered: settled = 0 }: PaidHours) =>
    settled <= entered.hours ? settled : 0;
  return own.reduce((sum, one) => toPenny(sum + one.hours) || elsewhere(one), 0);
}

/**
 * What the next payment has to add for the days of `entered`, or to take off if it is less than 0. Nothing once somebody has answered
 * that these hours are settled.
 */
export function hoursOwed(entered: HoursFor, paid: readonly PaidHours[]): number {
  const answer = paymentsFor(entered, paid).findLast(
    (one) => one.entered !== undefined && isSamePeriod(entered, one),
  );
  if (answer?.entered === entered.hours) return 0;
  return toPenny(entered.hours - (hoursPaidFor(entered, paid) ?? 0));
}
