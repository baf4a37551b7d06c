/** What earlier payments have paid of the hours that the employer entered on the phone. */
import type { DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import { settledTogether } from "@quorvex/rules/hours/settledTogether";
import { coveredBy, payrollOf } from "@quorvex/rules/statutory/paidPeriods";
import { daysPaid, mayBeAdditional, ownWait, periodsAfter } from "./hoursHabit.ts";
import type { EnteredHours } from "./phoneHours.ts";
import { type Earlier, type Facts, ordinaryPayrolls, type RunRow } from "./runRow.ts";

/** The earlier payments that settled what the employer had entered for these days before. */
export function paymentsSettling({ start }: EnteredHours, facts: Facts): Earlier[] {
  return ordinaryPayrolls(facts).filter(({ settledHours = [] }) =>
    settledHours.some(({ periodStart }) => periodStart === start),
  );
}

/** The earlier payments that can have had hours of these days. */
export function paymentsFor(entered: EnteredHours, facts: Facts): Earlier[] {
  const settling = paymentsSettling(entered, facts);
  if (settling.length > 0) return settling;
  const wait = ownWait(facts);
  return ordinaryPayrolls(facts).filter((paid) => {
    const isByRecord = !paid.hoursPeriod && !paid.timesheetImportId;
    return wait !== undefined && isByRecord
      ? periodsAfter(addDays(paid.paymentDate, -wait), entered) === 0
      : areSameWeeks(daysPaid(paid), entered);
  });
}

const lengthOf = ({ start, end }: DayRange) => daysBetween(start, end) + 1;

/** False for a payment of several weeks with one week's hours, for example: how many of its hours were for that week isn't known. */
function isForOnePeriod(paid: Earlier, entered: EnteredHours): boolean {
  const { settledHours = [] } = paid;
  const days = paid.hoursPeriod ?? coveredBy(paid);
  const share = days ? lengthOf(days) / lengthOf(entered) : 1;
  const isAlone = settledHours.every(({ periodStart }) => periodStart === entered.start);
  return isAlone && share > 0.5 && share < 2;
}

/** The earlier payment that had the hours of these days, and no others. */
export function onlyPaymentFor(entered: EnteredHours, facts: Facts): Earlier | undefined {
  const [paid, ...others] = paymentsFor(entered, facts);
  return paid && others.length === 0 && isForOnePeriod(paid, entered) ? paid : undefined;
}

/** The hours that were paid for these days, or that the employer had entered for them. Undefined if nobody knows the total. */
export function hoursBefore(entered: EnteredHours, facts: Facts): number | undefined {
  const paid = onlyPaymentFor(entered, facts);
  if (paid) return paid.workingHours;
  const settled = paymentsFor(entered, facts).map(({ settledHours = [] }) => settledHours);
  const hours = (settledTogether(settled, entered.start) ?? []).map((one) => one ?? Number.NaN);
  const last = hours.at(-1) ?? Number.NaN;
  // Otherwise the last ones may have been additional.
  return last * 2 > Math.max(...hours) ? last : undefined;
}

/** True if an earlier payment has paid other hours of these days, so that there is nothing to import. */
export const isCorrection = (entered: EnteredHours, facts: Facts) =>
  !entered.phoneImport && paymentsFor(entered, facts).length > 0;

/** True if the period was paid by the hour, so that a later salary doesn't cover its hours. */
export function wasPaidByTheHour({ start }: EnteredHours, { recentPayrolls }: Facts): boolean {
  const paid = payrollOf(start, recentPayrolls);
  return paid !== undefined && !paid.dayPay && paid.typedPay?.salary === undefined;
}

/**
 * False if typed hours settled those of an earlier period: they can have been those, because the employer pays in arrears. Corrections
 * of what was paid before come on top.
 */
function hadOwnHours({ paymentDate, settledHours = [] }: Earlier, facts: Facts): boolean {
  const before = ordinaryPayrolls(facts).filter((paid) => paid.paymentDate < paymentDate);
  const settled = new Set(
    before.flatMap((paid) => paid.settledHours ?? []).map(({ periodStart }) => periodStart),
  );
  return settledHours.every(({ periodStart }) => settled.has(periodStart));
}

/**
 * The payment that may have had the hours which this one takes from the phone: its hours were typed before the employer entered any,
 * so only the user knows whether they were for the same days.
 */
export function mayHavePaid(
  { timesheetImportId, hourLines, linesEdited }: RunRow,
  facts: Facts,
  entered: readonly EnteredHours[] = [],
): { used: EnteredHours; paid: Earlier } | null {
  if (!hourLines || linesEdited) return null;
  const used = entered.find(({ importId }) => importId === timesheetImportId);
  if (!used) return null;
  const paid = paymentsFor(used, facts).find((one) => {
    const { workingHours = 0 } = one;
    return (
      workingHours > 0 && (hadOwnHours(one, facts) || mayBeAdditional(used.hours, workingHours))
    );
  });
  return paid ? { used, paid } : null;
}
