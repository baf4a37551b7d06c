/**
 * What everybody should have got. Of the product's rules the ledger knows only the calendar: each working day of an
 * employment is paid once, what was entered is paid as entered, and tax and National Insurance follow their published
 * formulas. Amounts are pence. They are compared to date, so that a day which two payments look right about is still
 * paid only once.
 */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import {
  type Account,
  isEmployed,
  isOnLeave,
  payOfPeriod,
  shareOf,
  sicknessOn,
  paidDays,
  workingDays,
} from "./account.ts";
import {
  basicPayOf,
  type Fault,
  type Judged,
  judgePayment,
  openingPayday,
  type Payslip,
  type YearFigures,
  yearFigures,
} from "./judgement.ts";
import { type Event, type Group, LEAVES } from "./story.ts";

export interface PaidRun {
  group: Group;
  payday: Day;
  payslips: readonly Payslip[];
  /** Who was refused, and the code. */
  refused: ReadonlyMap<number, string>;
}

const MONDAY_TO_FRIDAY = [1, 2, 3, 4, 5];

function opened({ person, day }: Extract<Event, { kind: "hired" }>): Judged {
  const { opening, startedOn, declaration, group, pay } = person;
  const firstDay = opening
    ? addDays(periodRange(openingPayday(opening.months), group).end, 1)
    : day;
  return {
    person,
    group,
    pay,
    weekdays: MONDAY_TO_FRIDAY,
    since: person.p45 || declaration ? startedOn : firstDay,
    lastDay: null,
    taxCode: declaration === "C" ? "BR" : "1257L",
    nonCumulativeIn: declaration === "B" ? "first with pay" : null,
    sickness: [],
    leaves: [],
    extras: [],
    entered: new Map(),
    phoneHours: new Map(),
    waitingDays: new Set(),
    byHand: new Map(),
    periods: new Map(),
    payments: [],
    touched: day,
    settled: { "basic pay": 0, "sick pay": 0, "leave pay": 0 },
  };
}

const payOfHours = (hours: number, rate: number) => Math.round(hours * Math.round(rate * 100));

/** What was entered in place of the usual basic pay. */
function enteredPay(account: Account, payday: Day): number | undefined {
  const { pay, group, entered, phoneHours } = account;
  const { type, amount } = entered.get(payday) ?? {};
  if (pay.type === "fixed") return type === "fixed" ? amount : undefined;
  const hours = type === "hourly" ? amount : phoneHours.get(periodRange(payday, group).start);
  return hours === undefined ? undefined : payOfHours(hours, pay.rate);
}

/** The employer's phone asks for the hours of a period, also when it is paid already. */
function enterOnPhone({ group, phoneHours, periods }: Account, payday: Day, hours: number): void {
  const { start } = periodRange(payday, group);
  phoneHours.set(start, hours);
  const paid = periods.get(start);
  if (paid?.pay.type === "hourly") paid.entered = payOfHours(hours, paid.pay.rate);
}

/** Something that the office or the employer enters about somebody. */
function change(account: Judged, event: Event): void {
  account.touched = event.day;
  switch (event.kind) {
    case "left":
      account.lastDay = event.lastDay;
      break;
    case "newPay":
      account.pay = event.pay;
      break;
    case "paidMonthly":
      if (account.group === "W1" && account.pay.type === "hourly") {
        const hours = Math.round((account.pay.hours * 100 * 52) / 12) / 100;
        account.pay = { ...account.pay, hours };
      }
      account.group = "M1";
      break;
    case "newWeekdays":
      account.weekdays = event.weekdays;
      break;
    case "newTaxCode":
      account.taxCode = event.code;
      account.nonCumulativeIn = event.isNonCumulative ? taxYearOf(event.day).startYear : null;
      break;
    case "sick":
    case "notSick":
      account.sickness = account.sickness.filter(({ start }) => start !== event.start);
      if (event.kind === "sick") {
        account.sickness.push({ start: event.start, end: event.end });
      }
      break;
    case "leave": {
      const { start, type, awe } = event;
      account.leaves.push({ type, start, end: addDays(start, LEAVES[type] * 7 - 1), awe });
      break;
    }
    case "typed": {
      const { payday, item, pounds } = event;
      account.extras.push({ payday, item, pence: Math.round(pounds * 100) });
      break;
    }
    case "salary": {
      const { pay, group, entered } = account;
      const amount = Math.round(event.pounds * 100);
      // The box has the usual pay already, so typing the same changes nothing.
      const isUsual = amount === shareOf(pay, group, 1, 1);
      if (pay.type === "fixed" && !isUsual) entered.set(event.payday, { type: "fixed", amount });
      break;
    }
    case "hours": {
      const { payday, hours, overtime, source } = event;
      const isUsual = account.pay.type === "hourly" && hours === account.pay.hours;
      if (source === "phone") enterOnPhone(account, payday, hours);
      else if (source !== "typed" || !isUsual) {
        account.entered.set(payday, { type: "hourly", amount: hours });
      }
      if (overtime && account.pay.type === "hourly") {
        const pence = payOfHours(overtime * 1.5, account.pay.rate);
        account.extras.push({ payday, item: "overtimePay", pence });
      }
      break;
    }
    case "hired":
    case "payday":
    case "yearEnd":
      break;
  }
}

/** The first period that is still to be paid. */
function nextPeriod({ periods, group, since }: Judged): DayRange {
  const last = [...periods.values()].at(-1);
  if (!last) return periodRange(since, group);
  const next = periodRange(addDays(last.range.end, 1), group);
  // With the change to monthly pay, the office agrees to settle the days up to the first whole month by hand.
  return next.start > last.range.end ? next : periodRange(addDays(next.end, 1), group);
}

/** Adds the payday's period, and those before it that nobody has paid. */
function addPeriods(account: Judged, payday: Day, payslip: Payslip): void {
  const { periodsCovered, hasTypedPay, warnings } = payslip;
  const { group, pay, weekdays, periods } = account;
  const own = periodRange(payday, group);
  const period = { count: 1, group, pay, weekdays, hasTypedPay };
  const missed: Day[] = [];
  for (let range = nextPeriod(account); range.start < own.start; range = nextPeriod(account)) {
    // Nobody knows how many hours somebody worked for whom none were entered. The review names a missed salary.
    const isByHand = pay.type === "hourly" || warnings.has("missed");
    periods.set(range.start, { ...period, range, ...(isByHand && { entered: 0 }) });
    missed.push(range.start);
  }
  const covered = periodsCovered > 1 ? missed.slice(1 - periodsCovered) : [];
  for (const start of covered) periods.delete(start);
  const amount = enteredPay(account, payday);
  const typed = amount === undefined ? {} : { entered: amount };
  const range = { start: covered[0] ?? own.start, end: own.end };
  periods.set(own.start, { ...period, range, count: periodsCovered, ...typed });
}

/**
 * Sick days before the payment's period that the review leaves to the next payment or to the clerk. Hours come off with
 * one click, but not off typed hours or a salary, and not for a day of a payment that had typed hours.
 */
function noteEarlierSickDays(account: Judged, payslip: Payslip): void {
  const { periods, waitingDays, byHand } = account;
  const { earlierSickDays, warnings } = payslip;
  const periodOf = (day: Day) =>
    [...periods.values()].find(({ range }) => day >= range.start && day <= range.end);
  const { waiting, withoutDeduction, named, removed } = earlierSickDays;
  const isNamed = warnings.has("waitingSickDays");
  // A day waits only if its salary is more than what this payment has left.
  const isTooMuch = (day: Day) => {
    const then = periodOf(day);
    const days = then ? paidDays(then.range, then.weekdays).length : 0;
    return then && basicPayOf(payslip) <= shareOf(then.pay, then.group, then.count, days);
  };
  account.waitingDays = new Set(
    waiting.filter((day) => (isNamed || waitingDays.has(day)) && isTooMuch(day)),
  );
  const leaveToClerk = (warning: string, days: readonly Day[], paid: [boolean, boolean]) => {
    const [hasWages, hasSickPay] = paid;
    if (!warnings.has(warning)) return;
    for (const day of days) if (!byHand.has(day)) byHand.set(day, { hasWages, hasSickPay });
  };
  // No payment had wages for days before the first one.
  leaveToClerk("sickDaysByHand", named, [account.payments.length > 0, false]);
  leaveToClerk("endedSickness", removed, [false, true]);
  const now = [...periods.values()].at(-1);
  const hasClick = now?.pay.type === "hourly" && now.entered === undefined && !now.hasTypedPay;
  const withHours = withoutDeduction.filter((day) => {
    const then = periodOf(day);
    return then?.pay.type === "hourly" && (!hasClick || then.hasTypedPay);
  });
  leaveToClerk("earlierSickDays", withHours, [true, true]);
}

/** What the clerk typed was right then. What is recorded later about these days is settled by hand. */
function keepTypedPay(account: Judged): void {
  const last = [...account.periods.values()].at(-1);
  if (last?.hasTypedPay) last.entered ??= payOfPeriod(account, last);
}

export function openLedger() {
  const accounts = new Map<number, Judged>();

  function enter(event: Event): void {
    if (event.kind === "hired") accounts.set(event.who, opened(event));
    const account = "who" in event && accounts.get(event.who);
    if (account) change(account, event);
  }

  /** Judges the payments of a run that counts, and who is missing from it. */
  function judge({ group, payday, payslips, refused }: PaidRun): Fault[] {
    const range = periodRange(payday, group);
    return [...accounts].flatMap(([who, account]): Fault[] => {
      const payslip = payslips.find((one) => one.who === who);
      if (payslip) {
        addPeriods(account, payday, payslip);
        noteEarlierSickDays(account, payslip);
        account.payments.push({ payday, payslip });
        const faults = judgePayment(account);
        keepTypedPay(account);
        return faults;
      }
      const isDue =
        account.group === group &&
        nextPeriod(account).start <= range.start &&
        workingDays(range, account.weekdays).some((day) => isEmployed(account, day));
      const found = refused.get(who) ?? "none";
      return isDue ? [{ who, payday, what: "payment", expected: "one", found, warnings: [] }] : [];
    });
  }

  /** Judges the P60s of a tax year. Null for somebody who gets none. */
  function judgeYear(day: Day, year: number, forms: ReadonlyMap<number, YearFigures | null>) {
    const end = `${year + 1}-04-05`;
    return [...accounts].flatMap(([who, account]): Fault[] => {
      const due = yearFigures(account, year);
      const isStaff = isEmployed(account, end) && (due.pay > 0 || due.tax !== 0);
      const form = forms.get(who) ?? null;
      const figures = isStaff ? due : null;
      return JSON.stringify(form) === JSON.stringify(figures)
        ? []
        : [
            {
              who,
              payday: day,
              what: "P60",
              expected: JSON.stringify(figures),
              found: JSON.stringify(form),
              warnings: [],
            },
          ];
    });
  }

  /**
   * The share of the period's basic pay for the days of the employment outside a leave, as the clerk types it. Hours are
   * those that were worked, and sick days come off a salary by themselves.
   */
  function partPay(who: number, payday: Day): { salary: number } | { workingHours: number } | null {
    const account = accounts.get(who);
    if (!account || enteredPay(account, payday) !== undefined) return null;
    const { pay, group, weekdays } = account;
    const all = paidDays(periodRange(payday, group), weekdays);
    const days = all.filter((day) => isEmployed(account, day) && !isOnLeave(account, day));
    if (pay.type === "fixed") {
      return { salary: shareOf(pay, group, days.length, all.length) / 100 };
    }
    const worked = days.filter((day) => !sicknessOn(account, day)).length;
    return { workingHours: Math.round((pay.hours * 100 * worked) / all.length) / 100 };
  }

  const groupOf = (who: number): Group => accounts.get(who)?.group ?? "M1";

  return { enter, judge, judgeYear, partPay, groupOf };
}
export type Ledger = ReturnType<typeof openLedger>;
