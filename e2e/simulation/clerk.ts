/**
 * What the clerk knows and types: part months by the employer's own months, and who isn't paid yet. It only answers where
 * the program asks, unless nothing could tell the program to ask.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import {
  basicPayDue,
  isInPlaceOfSalary,
  lateChange,
  leavePayDue,
  payOfPeriod,
  type Period,
  shareOf,
  sum,
} from "./account.ts";
import { salaryDays } from "./employer.ts";
import { basicPayOf, type Judged } from "./judgement.ts";
import { addPeriods, enteredPay } from "./periods.ts";
import type { Event } from "./story.ts";

/** The periods that a payment on this day would add. */
function periodsAddedOn(account: Judged, payday: Day): Period[] {
  const next = { ...account, periods: new Map(account.periods) };
  addPeriods(next, payday, { periodsCovered: 1, hasTypedPay: true, warnings: new Map() });
  return [...next.periods.values()].slice(account.periods.size);
}

/**
 * The basic pay that the clerk works out for a payday, with what earlier payments had too much or too little, and the days
 * before a first payment. Sick days come off a salary by themselves, and hours are those that were worked.
 */
function basicPayOn(account: Judged, payday: Day): number {
  const added = periodsAddedOn(account, payday);
  const isMissedDue = account.payments.length === 0 || account.unpaidOn !== null;
  const [own, missed] = [added.slice(-1), isMissedDue ? added.slice(0, -1) : []];
  const isFixed = account.pay.type === "fixed";
  const now = isFixed
    ? { ...account, sickness: [], byHand: new Map(), waitingDays: new Set<Day>() }
    : account;
  const due = (of: Judged, periods: readonly Period[]) =>
    sum(periods.map((one) => payOfPeriod(of, one)));
  return Math.max(0, due(now, own) + due(account, missed) + lateChange(account));
}

/** True if the payday's basic pay is for at least one day of the employment. */
export function isPaidOn(account: Judged, payday: Day): boolean {
  const everyDay = {
    ...account,
    sickness: [],
    leaves: [],
    byHand: new Map(),
    entered: new Map(),
    phoneHours: new Map(),
  };
  const added = periodsAddedOn(everyDay, payday);
  return added.some((one) => payOfPeriod(everyDay, one) > 0);
}

/** True if leave pay is due for the payday's period, also after the employment. */
export function isLeavePaidOn(account: Judged, payday: Day): boolean {
  const added = periodsAddedOn(account, payday).map((one) => [one.range.start, one] as const);
  const periods = new Map([...account.periods, ...added]);
  return leavePayDue({ ...account, periods }) > leavePayDue(account);
}

export function clerkOf(accounts: ReadonlyMap<number, Judged>) {
  /** The basic pay that is right after sick days. Null if the story says what is typed. */
  function basicPayLeft(who: number, payday: Day): number | null {
    const account = accounts.get(who);
    if (!account || enteredPay(account, payday) !== undefined) return null;
    // Days that were paid as sickness, and aren't any more, are another question of the program.
    const sickness = [...account.sickness, ...account.knownThen.sickness];
    // Days that were too much for the last payment come off this one.
    const earlier = basicPayDue({ ...account, sickness, waitingDays: new Set() });
    const now = sum(periodsAddedOn(account, payday).map((one) => payOfPeriod(account, one)));
    const paid = sum(account.payments.map(({ payslip }) => basicPayOf(payslip)));
    const due = earlier + now - paid - account.settled["basic pay"];
    return Math.max(0, due);
  }

  /**
   * The salary or the hours that the clerk types for somebody. Null if the usual ones are right, or the program has to
   * know better itself. `isAsked`: the program has a question about them.
   */
  function partPay(
    who: number,
    payday: Day,
    isAsked: boolean,
  ): { salary: number } | { workingHours: number } | null {
    const account = accounts.get(who);
    if (!account || enteredPay(account, payday) !== undefined) return null;
    const { pay, group, employer, leaves } = account;
    const isUnusual = pay.type === "fixed" && group === "M1" && employer.salaryFor !== "this month";
    // Nothing tells HMRC's months from calendar months. Paydays for the month before are early in their month, so the
    // program can ask. It asked about a leave that is paid on top when it paid that.
    const onTop = leaves.filter(({ type }) => !isInPlaceOfSalary(type));
    const isKnown = employer.salaryFor === "tax month" || onTop.length > 0;
    // The last payment had the whole pay of such a leave, whose last days are in this calendar month.
    const period = periodRange(payday, group);
    const isPaidBefore = onTop.some(
      ({ end }) => end < period.start && end >= addDays(period.start, -5),
    );
    if (!isAsked && !(isUnusual && isKnown) && !isPaidBefore && account.unpaidOn === null)
      return null;
    const pence = basicPayOn(account, payday);
    // The program leaves out the days of a leave with pay in place of the salary, by calendar months.
    const others = isUnusual ? account : { ...account, leaves: onTop };
    const isUsual =
      lateChange(account) === 0 && basicPayOn(others, payday) === shareOf(pay, group, 1, 1);
    const isNearLeave = leaves.some(
      ({ start, end }) => addDays(payday, 40) >= start && addDays(payday, -40) <= end,
    );
    if (isUsual && !(isUnusual && isNearLeave)) return null;
    // Sick days come off a salary by themselves, but not off hours.
    return pay.type === "fixed"
      ? { salary: pence / 100 }
      : { workingHours: Math.round((basicPayLeft(who, payday) ?? 0) / pay.rate) / 100 };
  }

  /** True if the employee leaves, and no later payday pays for any day of the employment. */
  function isLastPayment(who: number, payday: Day): boolean {
    const account = accounts.get(who);
    if (!account?.lastDay) return false;
    const { group, pay, lastDay, employer } = account;
    const next = periodRange(addDays(periodRange(payday, group).end, 1), group);
    const isMonthlySalary = group === "M1" && pay.type === "fixed";
    return lastDay < (isMonthlySalary ? salaryDays(employer, next) : next).start;
  }

  /** False for somebody whose first salary comes with a later payday. */
  function isPaidYet(who: number, payday: Day): boolean {
    const account = accounts.get(who);
    return !account || account.payments.length > 0 || isPaidOn(account, payday);
  }

  /** What the clerk types where the program has no usual pay, in pence. */
  function basicPay(who: number, payday: Day): number {
    const account = accounts.get(who);
    return account ? (enteredPay(account, payday) ?? basicPayOn(account, payday)) : 0;
  }

  const overtimePay = (who: number, payday: Day) =>
    sum(
      (accounts.get(who)?.extras ?? []).flatMap((one) =>
        one.payday === payday && one.item === "overtimePay" ? one.pence : [],
      ),
    );

  const hasEnteredPay = (who: number, payday: Day) => {
    const account = accounts.get(who);
    return account !== undefined && enteredPay(account, payday) !== undefined;
  };

  /** Leaves that the previous software has paid up to another day than its last payday. */
  function leavePaidElsewhere(who: number): Event[] {
    const { leaves = [], person } = accounts.get(who) ?? {};
    return leaves.flatMap(({ type, start, awe, paidElsewhereUpTo: lastDay }): Event[] =>
      lastDay === null || lastDay === person?.opening?.lastPayday
        ? []
        : [
            {
              day: start,
              kind: "leave",
              who,
              type,
              start,
              awe,
              paidBefore: { lastDay, isEntered: true },
            },
          ],
    );
  }

  const hasBeenPaid = (who: number) => (accounts.get(who)?.payments.length ?? 0) > 0;

  return {
    partPay,
    basicPay,
    basicPayLeft,
    overtimePay,
    hasEnteredPay,
    leavePaidElsewhere,
    isLastPayment,
    isPaidYet,
    hasBeenPaid,
  };
}
