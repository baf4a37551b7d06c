/** Which periods a payment pays for, and what was entered in place of their usual pay. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import type { Account } from "./account.ts";
import type { Judged, Payslip } from "./judgement.ts";

export const payOfHours = (hours: number, rate: number) =>
  Math.round(hours * Math.round(rate * 100));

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

/** Adds the payday's period, and those before it that nobody has paid. */
export function addPeriods(account: Judged, payday: Day, terms: PaymentTerms): void {
  const { periodsCovered, hasTypedPay, warnings } = terms;
  const { group, pay, weekdays, periods, payments } = account;
  const own = periodRange(payday, group);
  const amount = enteredPay(account, payday);
  // Whoever works out a first payment includes the days since the start, or what the last run couldn't pay.
  const isMissedDue = payments.length === 0 || account.unpaidOn !== null;
  const hasMissed = isMissedDue && hasTypedPay && amount === undefined;
  const period = { count: 1, group, pay, weekdays, hasTypedPay };
  const missed: Day[] = [];
  for (let range = nextPeriod(account); range.start < own.start; range = nextPeriod(account)) {
    // Nobody knows how many hours somebody worked for whom none were entered. The review names a missed salary.
    const isByHand = !hasMissed && (pay.type === "hourly" || warnings.has("missed"));
    periods.set(range.start, { ...period, range, ...(isByHand && { entered: 0 }) });
    missed.push(range.start);
  }
  const covered = periodsCovered > 1 ? missed.slice(1 - periodsCovered) : [];
  for (const start of covered) periods.delete(start);
  const typed = amount === undefined ? {} : { entered: amount };
  const range = { start: covered[0] ?? own.start, end: own.end };
  periods.set(own.start, { ...period, range, count: periodsCovered, ...typed });
}
