/**
 * What the clerk knows and types: part months by the employer's own months, and who isn't paid yet. It only answers where
 * the program asks, unless nothing could tell the program to ask.
 */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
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
import { averageEarnings } from "./averages.ts";
import { basicPayOf, type Judged } from "./judgement.ts";
import { daysPaidBy, isPaidBehind } from "./paidTime.ts";
import {
  addPeriods,
  enteredPay,
  hasLeftBefore,
  hasTimesheet,
  isMissedDue,
  nextPeriod,
  sickDaysThatWait,
} from "./periods.ts";
import { type BasicPay, type Event, type EventOf, LOWER_EARNINGS_LIMIT } from "./story.ts";

const hoursOf = (pence: number, pay: BasicPay) =>
  pay.type === "hourly" ? Math.round(pence / pay.rate) / 100 : 0;

/** The periods that a payment on this day would add. */
function periodsAddedOn(account: Judged, payday: Day, periodsCovered = 1): Period[] {
  const next = { ...account, periods: new Map(account.periods) };
  addPeriods(next, payday, { periodsCovered, hasTypedPay: true, warnings: new Map() });
  return [...next.periods.values()].slice(account.periods.size);
}

/**
 * The basic pay that the clerk works out for a payday, with what earlier payments had too much or too little, and the days
 * before a first payment. Sick days come off a salary by themselves, and hours are those that were worked.
 */
function basicPayOn(account: Judged, payday: Day): number {
  const added = periodsAddedOn(account, payday);
  const [own, missed] = [added.slice(-1), isMissedDue(account, payday) ? added.slice(0, -1) : []];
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
    const waitingDays = new Set(sickDaysThatWait(account, payday, isLastPayment(who, payday)));
    const onPayday = { ...account, waitingDays };
    const now = sum(periodsAddedOn(account, payday).map((one) => payOfPeriod(onPayday, one)));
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
    if (hasTimesheet(account)) return { workingHours: hoursOf(basicPayOn(account, payday), pay) };
    const isTaxMonth = group === "M1" && employer.salaryFor === "tax month";
    const isUnusual = pay.type === "fixed" && (isTaxMonth || isPaidBehind(employer, { group }));
    // Nothing tells HMRC's months from calendar months. Paydays for the month before are early in their month, so the
    // program can ask. It asked about a leave that is paid on top when it paid that.
    const onTop = leaves.filter(({ type }) => !isInPlaceOfSalary(type));
    const isKnown = isTaxMonth || onTop.length > 0;
    // The last payment had the whole pay of such a leave, whose last days are in this calendar month.
    const period = periodRange(payday, group);
    const isPaidBefore = onTop.some(
      ({ end }) => end < period.start && end >= addDays(period.start, -5),
    );
    if (!isAsked && !(isUnusual && isKnown) && !isPaidBefore && account.unpaidOn === null)
      return null;
    const pence = basicPayOn(account, payday);
    // The program leaves out the days of a leave with pay in place of the salary, by calendar months.
    const { knownThen } = account;
    const knownOnTop = knownThen.leaves.filter(({ type }) => !isInPlaceOfSalary(type));
    const withoutOthers = { leaves: onTop, knownThen: { ...knownThen, leaves: knownOnTop } };
    const others = isUnusual ? account : { ...account, ...withoutOthers };
    const isUsual =
      lateChange(account) === 0 && basicPayOn(others, payday) === shareOf(pay, group, 1, 1);
    const isNearLeave = leaves.some(
      ({ start, end }) => addDays(payday, 40) >= start && addDays(payday, -40) <= end,
    );
    // Sick days come off a salary by themselves, but not off hours.
    const left = basicPayLeft(who, payday) ?? 0;
    const isWhole = pay.type === "fixed" || left === shareOf(pay, group, 1, 1);
    if (isUsual && isWhole && !(isUnusual && isNearLeave)) return null;
    return pay.type === "fixed" ? { salary: pence / 100 } : { workingHours: hoursOf(left, pay) };
  }

  /** True if the employee leaves, and no later payday pays for any day of the employment. */
  function isLastPayment(who: number, payday: Day): boolean {
    const account = accounts.get(who);
    if (!account?.lastDay) return false;
    const { group, pay, lastDay, employer } = account;
    const range = periodRange(addDays(periodRange(payday, group).end, 1), group);
    return lastDay < daysPaidBy(employer, { group, pay, range, payday: addDays(payday, 7) }).start;
  }

  /** False for somebody whose first salary or leave pay comes with a later payday. */
  function isPaidYet(who: number, payday: Day): boolean {
    const account = accounts.get(who);
    if (!account || account.payments.length > 0) return true;
    return isPaidOn(account, payday) || isLeavePaidOn(account, payday);
  }

  /**
   * The salary for missed months too, where a part of them was a leave that is paid on top. Null if there was none: the program
   * leaves out the others itself, or asks.
   */
  function salaryForSeveral(
    who: number,
    payday: Day,
    { periodsCovered, isAsked }: { periodsCovered: number; isAsked: boolean },
  ): number | null {
    const account = accounts.get(who);
    if (!account || account.pay.type === "hourly") return null;
    const period = periodsAddedOn(account, payday, periodsCovered).at(-1);
    const everyDay = { ...account, sickness: [], byHand: new Map(), waitingDays: new Set<Day>() };
    const others = account.leaves.filter(({ type }) => isInPlaceOfSalary(type));
    if (!period) return null;
    const due = payOfPeriod(everyDay, period);
    const isKnown = !isAsked && due === payOfPeriod({ ...everyDay, leaves: others }, period);
    return isKnown ? null : due / 100;
  }

  /** What the clerk types for an extra payment, in pence. Hours are those that were worked. */
  function basicPay(who: number, payday: Day): number {
    const account = accounts.get(who);
    if (!account) return 0;
    const withoutWaiting = { ...account, waitingDays: new Set<Day>() };
    return enteredPay(account, payday) ?? basicPayOn(withoutWaiting, payday);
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

  const isOnTimesheet = (who: number) => {
    const account = accounts.get(who);
    return account !== undefined && hasTimesheet(account);
  };

  /** True if the hours of this time were entered for an earlier payday. They are those that were worked. */
  const hadEnteredHours = (who: number, { start }: DayRange) =>
    accounts.get(who)?.periods.get(start)?.entered !== undefined;

  /** True if a payday was left out by mistake, and neither for want of work nor for a leaver, whose pay the clerk works out. */
  const hasMissedPay = (who: number, payday: Day) => {
    const account = accounts.get(who);
    const last = account?.payments.at(-1)?.payday;
    if (!account || last === undefined || hasLeftBefore(account, payday)) return false;
    return [...account.withoutWork].every((one) => one < last);
  };

  /** True if somebody's average earnings give a right to leave pay. */
  function earnsEnough({ who, type, start, awe }: EventOf<"leave">): boolean {
    const account = accounts.get(who);
    const average = account && awe === null ? averageEarnings(account, type, start) : awe;
    return (average ?? 0) >= LOWER_EARNINGS_LIMIT;
  }

  /** What was paid for the hours of sick days, and no payment could take off yet. */
  const paidForSickHours = (who: number) => -(accounts.get(who)?.sickHoursLeft ?? 0);

  /** Nobody ticks them: there was no work, or they are forgotten. */
  function isLeftOut(who: number, payday: Day): boolean {
    const { withoutWork, forgotten } = accounts.get(who) ?? {};
    return Boolean(withoutWork?.has(payday) || forgotten?.has(payday));
  }

  const isUnpaid = (who: number, payday: Day) => accounts.get(who)?.unpaid.has(payday) ?? false;

  /** What a court takes off this payday's pay. It's new if no payment has had it yet. */
  function standingOrderOn(who: number, payday: Day): { pounds: number; isNew: boolean } | null {
    const { standingOrder, payments = [] } = accounts.get(who) ?? {};
    if (!standingOrder || payday < standingOrder.from) return null;
    const isNew = !payments.some(({ payslip }) => payslip.extras.courtOrder);
    return { pounds: standingOrder.pence / 100, isNew };
  }

  /** True if the payday had forgotten this person, and nobody has paid it since. */
  function isStillForgotten(who: number, payday: Day): boolean {
    const account = accounts.get(who);
    return (
      account !== undefined &&
      account.forgotten.has(payday) &&
      nextPeriod(account).start === periodRange(payday, account.group).start
    );
  }

  return {
    partPay,
    basicPay,
    basicPayLeft,
    salaryForSeveral,
    overtimePay,
    hasEnteredPay,
    leavePaidElsewhere,
    isLastPayment,
    isPaidYet,
    hasMissedPay,
    isLeftOut,
    isUnpaid,
    standingOrderOn,
    isStillForgotten,
    paidForSickHours,
    earnsEnough,
    isOnTimesheet,
    hadEnteredHours,
  };
}
