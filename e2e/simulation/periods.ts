/** Which periods a payment pays for, and what was entered in place of their usual pay. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import {
  type Account,
  payOfHours,
  payOfTimesheet,
  type Period,
  sicknessOn,
  workingDays,
} from "./account.ts";
import { weekdayOf } from "./employer.ts";
import type { Judged, Payslip } from "./judgement.ts";
import { isPaidBehind } from "./paidTime.ts";
import type { Group } from "./story.ts";

/** True if somebody is paid for hours that the employer has already counted. */
export const hasTimesheet = ({ employer, group, pay }: Account) =>
  pay.type === "hourly" && isPaidBehind(employer, { group });

/** What was entered in place of the usual basic pay. */
export function enteredPay(account: Account, payday: Day): number | undefined {
  const { pay, group, entered, phoneHours } = account;
  const { type, amount } = entered.get(payday) ?? {};
  if (pay.type === "fixed") return type === "fixed" ? amount : undefined;
  const hours = type === "hourly" ? amount : phoneHours.get(periodRange(payday, group).start);
  return hours === undefined ? undefined : payOfHours(hours, pay.rate);
}

/** The first period that is still to be paid. */
export function nextPeriod({ periods, group, since }: Judged): DayRange {
  const last = [...periods.values()].at(-1);
  if (!last) return periodRange(since, group);
  const next = periodRange(addDays(last.range.end, 1), group);
  // With the change to monthly pay, the office agrees to settle the days up to the first whole month by hand.
  return next.start > last.range.end ? next : periodRange(addDays(next.end, 1), group);
}

type PaymentTerms = Pick<Payslip, "periodsCovered" | "hasTypedPay" | "warnings">;

/** True if somebody left before the payday's own period. */
export const hasLeftBefore = (
  { lastDay, group }: Pick<Account, "lastDay" | "group">,
  payday: Day,
): boolean => lastDay !== null && lastDay < periodRange(payday, group).start;

/**
 * Whoever works out a payment includes the days that no payment has had: those since the start, those that the last run
 * couldn't pay, and for a leaver, who has no other payment to come, all that are still owed.
 */
export function isMissedDue(account: Judged, payday: Day): boolean {
  const { payments, unpaidOn } = account;
  return payments.length === 0 || unpaidOn !== null || hasLeftBefore(account, payday);
}

/** True if the last payment took off the sick days of its own month, as the payday was later in it. */
function wereSickDaysTaken(account: Judged): boolean {
  const { payments, group, weekdays, waitingDays } = account;
  const last = payments.findLast(({ payslip }) => !payslip.isExtra);
  const then = { ...account, sickness: last?.sickness ?? [] };
  const days = last ? workingDays(periodRange(last.payday, group), weekdays) : [];
  return days.some((day) => sicknessOn(then, day) && !waitingDays.has(day));
}

export function isEarlyInMonth(payday: Day, group: Group): boolean {
  const date = Number(payday.slice(8));
  return group === "M1" && date >= 6 && date <= 17;
}

/**
 * Monthly pay that comes early in its month is mostly for the month before. The sick days since the 6th come off the next
 * payment, with their sick pay, unless the sickness has begun otherwise. A final payment settles everything.
 */
export function sickDaysThatWait(account: Judged, payday: Day, isFinal: boolean): Day[] {
  const { group, weekdays } = account;
  const doWait = isEarlyInMonth(payday, group) && !wereSickDaysTaken(account) && !isFinal;
  return doWait
    ? workingDays(periodRange(payday, group), weekdays).filter((day) => sicknessOn(account, day))
    : [];
}

/** The payday in a week, or none: the last week of a tax year can be a single day. */
function paydayIn({ start, end }: DayRange, payday: Day): Day | null {
  const day = addDays(start, (weekdayOf(payday) - weekdayOf(start) + 7) % 7);
  return day <= end ? day : null;
}

/** Adds the period of a payday that had forgotten somebody, whose pay comes on a day of its own. */
export function addForgottenPeriod(account: Judged, payday: Day): void {
  const { group, pay, weekdays, periods } = account;
  const range = periodRange(payday, group);
  periods.set(range.start, { range, payday, count: 1, group, pay, weekdays, hasTypedPay: false });
}

/** Adds the payday's period, and those before it that nobody has paid. */
export function addPeriods(account: Judged, payday: Day, terms: PaymentTerms): void {
  const { periodsCovered, hasTypedPay, warnings } = terms;
  const { group, pay, weekdays, periods, inTheEnd } = account;
  const own = periodRange(payday, group);
  const amount = enteredPay(account, payday);
  const isDue = isMissedDue(account, payday) && amount === undefined;
  // What is owed can be just the usual pay, so that nothing has to be typed.
  const hasMissed =
    isDue && (hasTypedPay || account.unpaidOn !== null || hasLeftBefore(account, payday));
  const period = { count: 1, group, pay, weekdays, hasTypedPay };
  const timesheetOf = (one: Period) =>
    hasTimesheet(account) ? payOfTimesheet({ ...account, ...inTheEnd }, one) : undefined;
  const missed: Day[] = [];
  for (let range = nextPeriod(account); range.start < own.start; range = nextPeriod(account)) {
    // Nobody knows how many hours somebody worked for whom none were entered. The review names a missed salary.
    const then = group === "W1" ? paydayIn(range, payday) : range.start;
    const isByHand = !hasMissed && (pay.type === "hourly" || warnings.has("missed"));
    const one = { ...period, range, payday: then ?? range.start };
    const timesheet = isDue ? timesheetOf(one) : undefined;
    const entered = then ? (timesheet ?? (isByHand ? 0 : undefined)) : 0;
    periods.set(range.start, { ...one, ...(entered !== undefined && { entered }) });
    missed.push(range.start);
  }
  const covered = periodsCovered > 1 ? missed.slice(1 - periodsCovered) : [];
  for (const start of covered) periods.delete(start);
  const range = { start: covered[0] ?? own.start, end: own.end };
  const now = { ...period, range, payday, count: periodsCovered };
  const entered = amount ?? timesheetOf(now);
  periods.set(own.start, { ...now, ...(entered !== undefined && { entered }) });
}
