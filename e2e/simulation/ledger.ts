/**
 * What everybody should have got. Of the product's rules the ledger knows only the calendar: each working day of an
 * employment is paid once, what was entered is paid as entered, and tax and National Insurance follow their published
 * formulas. Amounts are pence. They are compared to date, so that a day which two payments look right about is still
 * paid only once.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { addYearsMonths } from "@quorvex/rules/calendar/monthSteps";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import {
  type Account,
  basicPayDue,
  isEmployed,
  isOnLeave,
  lateChange,
  paidDays,
  payOfHours,
  payOfPeriod,
  shareOf,
  sicknessOn,
  sickPayDue,
  sum,
  workingDays,
} from "./account.ts";
import { averageEarnings } from "./averages.ts";
import {
  basicPayOf,
  type Fault,
  type Judged,
  judgePayment,
  type Paid,
  type Payslip,
  type YearFigures,
  yearFigures,
} from "./judgement.ts";
import { clerkOf, isLeavePaidOn, isPaidOn } from "./clerk.ts";
import { openDues } from "./due.ts";
import { type Employer, monthlyPaydays, weekdayOf } from "./employer.ts";
import {
  addForgottenPeriod,
  addPeriods,
  isEarlyInMonth,
  nextPeriod,
  sickDaysThatWait,
} from "./periods.ts";
import {
  endOfLeave,
  type Event,
  type EventOf,
  type Group,
  type Leave,
  MONDAY_TO_FRIDAY,
} from "./story.ts";

export interface PaidRun {
  group: Group;
  payday: Day;
  payslips: readonly Payslip[];
  /** Set if it was made between the paydays, for no pay period. Whose payment is for a payday that had forgotten them, and for which. */
  madeUp?: ReadonlyMap<number, Day>;
  /** Who was refused, and the code. */
  refused: ReadonlyMap<number, string>;
}

const NOTHING_TYPED = { periodsCovered: 1, hasTypedPay: false, warnings: new Map() };
const NOTHING_PAID = { hasWages: false, hasSickPay: false };
const NO_ABSENCES = { lastDay: null, leaves: [], sickness: [] };

function opened({ person, day }: EventOf<"hired">, employer: Employer): Judged {
  const { opening, startedOn, declaration, group, pay } = person;
  const firstDay = opening ? addDays(periodRange(opening.lastPayday, group).end, 1) : day;
  return {
    employer,
    person,
    group,
    pay,
    weekdays: person.weekdays ?? MONDAY_TO_FRIDAY,
    since: person.p45 || declaration ? startedOn : firstDay,
    lastDay: null,
    taxCode: declaration === "C" ? "BR" : "1257L",
    // Without the year's pay so far, the allowances of the earlier months can't be given.
    nonCumulativeIn:
      declaration === "B" || person.isEarlierPayOpen === true ? "first with pay" : null,
    sickness: [],
    leaves: [],
    extras: [],
    entered: new Map(),
    owed: 0,
    phoneHours: new Map(),
    waitingDays: new Set(),
    byHand: new Map(),
    knownThen: NO_ABSENCES,
    inTheEnd: NO_ABSENCES,
    periods: new Map(),
    payments: [],
    unpaidOn: null,
    withoutWork: new Set(),
    forgotten: new Set(),
    unpaid: new Set(),
    seenPay: null,
    standingOrder: null,
    holidays: new Map(),
    touched: day,
    late: 0,
    lateSickPay: 0,
    leftToClerk: {},
    sickHoursLeft: 0,
    askedNext: [],
    settled: { "basic pay": 0, "sick pay": 0, "leave pay": 0 },
  };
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
  if (event.kind !== "newAddress") account.touched = event.day;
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
      const { start, type, awe, paidBefore } = event;
      const paidElsewhereUpTo = paidBefore?.lastDay ?? null;
      account.leaves = account.leaves.filter((one) => one.start !== start);
      const end = endOfLeave(event);
      const isAverage = awe === null;
      account.leaves.push({ type, start, end, awe: awe ?? 0, isAverage, paidElsewhereUpTo });
      break;
    }
    case "moreWeeks": {
      const { type, start, from, more } = event;
      const first = account.leaves.find((one) => one.type === type && one.start === start);
      if (first) account.leaves.push({ ...first, start: from, end: addDays(from, more * 7 - 1) });
      break;
    }
    case "noEarlierPay":
      account.nonCumulativeIn = null;
      break;
    case "codingNotice":
      account.taxCode = event.code;
      account.nonCumulativeIn = null;
      account.person = { ...account.person, p45: event.previous };
      break;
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
    case "noWork":
      account.withoutWork.add(event.payday);
      break;
    case "forgotten":
      account.forgotten.add(event.payday);
      break;
    case "standingOrder":
      account.standingOrder = { from: event.payday, pence: Math.round(event.pounds * 100) };
      break;
    case "unpaid":
      for (const payday of event.paydays) {
        account.unpaid.add(payday);
        account.entered.set(payday, { type: "fixed", amount: 0 });
      }
      break;
    case "holiday":
      account.holidays.set(event.payday, event);
      break;
    case "hired":
    case "newAddress":
    case "payday":
    case "allowance":
    case "betweenPaydays":
    case "yearEnd":
      break;
  }
}

/** An extra payment has no sick pay, and takes nothing off for sick days: the next ordinary one does. */
function unsettledSickDays(account: Judged, isBonusRun: boolean): ReadonlySet<Day> {
  const { periods, waitingDays, knownThen, weekdays } = account;
  const before = { ...account, sickness: knownThen.sickness };
  const all = [...periods.values()];
  const days = all.flatMap(({ range, pay }, index) => {
    const isLast = index === all.length - 1;
    const isNew = !isBonusRun && isLast;
    // Hours are those that were worked. Nothing was taken off earlier ones for a late note.
    if (pay.type === "hourly" && isLast) return [];
    return workingDays(range, weekdays).filter(
      (day) =>
        sicknessOn(account, day) && (isNew || waitingDays.has(day) || !sicknessOn(before, day)),
    );
  });
  return new Set(days);
}

/** Days that the payments of earlier periods took for sick days. */
function removedSickDays(account: Judged, payday: Day): Day[] {
  const { periods, group, knownThen, byHand, askedNext, waitingDays } = account;
  const before = { ...account, sickness: knownThen.sickness };
  const { start } = periodRange(payday, group);
  const paidBefore = [...periods.values()].filter(({ range }) => range.start < start);
  const days = paidBefore.flatMap(({ range, weekdays }) => workingDays(range, weekdays));
  return days.filter(
    (day) =>
      !byHand.has(day) &&
      !waitingDays.has(day) &&
      !sicknessOn(account, day) &&
      (sicknessOn(before, day) || askedNext.includes(day)),
  );
}

/**
 * Sick days before the payment's period that the review leaves to the next payment or to the clerk. Hours come off with
 * one click, but not off typed hours or a salary, and not for a day of a payment that had typed hours.
 */
function noteEarlierSickDays(
  account: Judged,
  { payday, payslip }: Pick<Paid, "payday" | "payslip">,
  isBonusRun: boolean,
): void {
  const { periods, byHand } = account;
  const { earlierSickDays, warnings, isExtra } = payslip;
  const periodOf = (day: Day) =>
    [...periods.values()].find(({ range }) => day >= range.start && day <= range.end);
  const { waiting, withoutDeduction, named, removed } = earlierSickDays;
  // An extra payment doesn't ask about sickness that the record has no more. The next ordinary one does.
  for (const day of account.askedNext) byHand.delete(day);
  account.askedNext = isExtra ? removedSickDays(account, payday) : [];
  for (const day of account.askedNext) byHand.set(day, { hasWages: false, hasSickPay: true });
  // A day waits only if its salary is more than what this payment has left.
  const isTooMuch = (day: Day) => {
    const then = periodOf(day);
    const days = then ? paidDays(then.range, then.weekdays).length : 0;
    return then && basicPayOf(payslip) <= shareOf(then.pay, then.group, then.count, days);
  };
  account.waitingDays = isExtra
    ? unsettledSickDays(account, isBonusRun)
    : new Set([
        ...waiting.filter(isTooMuch),
        ...sickDaysThatWait(account, payday, payslip.reported?.hasLeft ?? false),
      ]);
  const dueNow = () => ({ pay: basicPayDue(account), sickPay: sickPayDue(account) });
  const leaveToClerk = (warning: string, days: readonly Day[], paid: [boolean, boolean]) => {
    const [hasWages, hasSickPay] = paid;
    if (!warnings.has(warning)) return;
    for (const day of days) if (!byHand.has(day)) byHand.set(day, { hasWages, hasSickPay });
  };
  // Nothing is left that could take them off a salary, and their sick pay is the clerk's to enter.
  const afterAll = basicPayDue({ ...account, waitingDays: new Set() });
  leaveToClerk("unpaidSickPay", [...account.waitingDays], [true, false]);
  // Without basic pay, they have come off what the last month still owed.
  if (warnings.has("unpaidSickPay") && basicPayOf(payslip) === 0) {
    const { payments, settled } = account;
    const paid = sum(payments.map((one) => basicPayOf(one.payslip))) + settled["basic pay"];
    settled["basic pay"] += Math.max(0, basicPayDue(account) - Math.max(paid, afterAll));
  }
  // The clerk has settled the end of a sickness by hand, and now some of its days are sick days again.
  const returned = named.filter((day) => byHand.get(day)?.hasSickPay);
  const unpaid = returned.map((day) => [day, NOTHING_PAID] as const);
  const sickPayAgain =
    sickPayDue(account) - sickPayDue({ ...account, byHand: new Map([...byHand, ...unpaid]) });
  const before = dueNow();
  // No payment had wages for days before the first one.
  leaveToClerk("sickDaysByHand", named, [account.payments.length > 0, false]);
  const withoutNamed = dueNow();
  // Days between the weekly and the monthly pay had none. The review names those of a leave without a sum.
  const hadUsualPay = (day: Day) => {
    const then = periodOf(day);
    return then !== undefined && then.entered === undefined && !isOnLeave(account, day);
  };
  // The clerk has added what the last payment took off for days of a leave, but not to an unpaid month.
  const isTyped = payslip.hasTypedPay && account.late > 0 && !account.unpaid.has(payday);
  leaveToClerk("endedSickness", removed.filter(hadUsualPay), [isTyped, true]);
  const withoutRemoved = dueNow();
  leaveToClerk("endedSickness", removed, [isTyped, true]);
  account.leftToClerk = {
    sickDaysByHand: before.sickPay - withoutNamed.sickPay + sickPayAgain,
    // What was taken off for them, less their sick pay.
    endedSickness: Math.max(
      0,
      withoutNamed.pay - withoutRemoved.pay + withoutNamed.sickPay - withoutRemoved.sickPay,
    ),
  };
  const now = [...periods.values()].at(-1);
  // With one click, or because the clerk has worked out the hours of this payment. A month on leave has none.
  const isTakenOff =
    now?.pay.type === "hourly" &&
    now.entered === undefined &&
    payOfPeriod({ ...account, sickness: [] }, now) > 0;
  const withHours = withoutDeduction.filter((day) => {
    const then = periodOf(day);
    return then?.pay.type === "hourly" && (!isTakenOff || then.hasTypedPay);
  });
  leaveToClerk("lateSickHours", withHours, [true, true]);
}

/**
 * What the clerk typed was right then. What is recorded later about these days is settled by hand, but for sick days that come off
 * the next payment's hours in any case.
 */
function keepTypedPay(account: Judged): void {
  const last = [...account.periods.values()].at(-1);
  if (!last?.hasTypedPay) return;
  const doSickDaysWait = last.pay.type === "hourly" && isEarlyInMonth(last.payday, last.group);
  if (!doSickDaysWait) last.entered ??= payOfPeriod(account, last);
}

/** True if the clerk knows the record's pay from now on: it was paid, typed or named. */
function isPaySeen({ pay, group }: Judged, payslip: Payslip): boolean {
  const basicPay = basicPayOf(payslip);
  const isWhole = Math.abs(basicPay - shareOf(pay, group, 1, 1)) <= 1;
  return payslip.warnings.has("newPay") || isWhole || (basicPay > 0 && !payslip.hasTypedPay);
}

/** True if a leave touches the payday's period. */
function hasLeaveOn({ leaves, group }: Judged, payday: Day): boolean {
  const { start, end } = periodRange(payday, group);
  return leaves.some((one) => one.start <= end && one.end >= start);
}

/** What the office knows of somebody at the end of the story. */
function inTheEndOf(events: readonly Event[], hired: EventOf<"hired">, by: Employer) {
  const account = opened(hired, by);
  for (const event of events) {
    if ("who" in event && event.who === hired.who) change(account, event);
  }
  const { lastDay, leaves, sickness } = account;
  return { lastDay, leaves, sickness };
}

/** The first block of a leave decides for the others. */
function workOutAverages(account: Judged): void {
  const first = (type: Leave) =>
    account.leaves.find((one) => one.type === type && one.isAverage)?.start ?? "";
  account.leaves = account.leaves.map((one) =>
    one.isAverage ? { ...one, awe: averageEarnings(account, one.type, first(one.type)) } : one,
  );
}

export function openLedger(by: Employer, events: readonly Event[]) {
  const accounts = new Map<number, Judged>();
  const dues = openDues(by);

  function enter(event: Event): void {
    if (event.kind === "allowance" || event.kind === "hired") dues.enter(event);
    if (event.kind === "hired") {
      const inTheEnd = inTheEndOf(events, event, by);
      accounts.set(event.who, { ...opened(event, by), inTheEnd });
    }
    const account = "who" in event && accounts.get(event.who);
    if (!account) return;
    change(account, event);
    workOutAverages(account);
  }

  /** Judges the payments of a run that counts, and who is missing from it. */
  function judge({ group, payday, payslips, refused, madeUp }: PaidRun): Fault[] {
    const isBonusRun = madeUp !== undefined;
    return [...accounts].flatMap(([who, account]): Fault[] => {
      const payslip = payslips.find((one) => one.who === who);
      if (payslip) {
        workOutAverages(account);
        const before = { ...account, periods: new Map(account.periods) };
        account.late = lateChange(before);
        const { lastDay, leaves, sickness } = account;
        account.lateSickPay =
          sickPayDue({ ...account, ...account.knownThen, sickness }) - sickPayDue(account);
        // Leave pay is for the whole period, unless it comes late.
        const missed = madeUp?.get(who);
        if (missed) addForgottenPeriod(account, missed);
        else if (!isBonusRun || (payslip.leavePay > 0 && hasLeaveOn(account, payday))) {
          addPeriods(account, payday, payslip);
          account.unpaidOn = null;
        }
        noteEarlierSickDays(account, { payday, payslip }, isBonusRun);
        // Days of a late leave that were taken off as sickness stay so, beside what the leave takes off.
        account.late = lateChange(before);
        account.payments.push({ payday, payslip, sickness, isBetween: isBonusRun });
        const faults = judgePayment(account);
        if (isPaySeen(account, payslip)) account.seenPay = account.pay;
        keepTypedPay(account);
        account.knownThen = { lastDay, leaves: [...leaves], sickness };
        return faults;
      }
      if (account.unpaid.has(payday) && account.group === group && !isBonusRun) {
        // Only expenses were due, and they are paid already.
        addPeriods(account, payday, NOTHING_TYPED);
        return [];
      }
      // After a bonus by itself, a leave or a new tax basis makes a second payment impossible, and the program says so. The next
      // period has its pay.
      const { start } = periodRange(payday, group);
      const isPaidBefore = (account.payments.at(-1)?.payday ?? "") >= start;
      const isRefusedExtra = refused.has(who) && isPaidBefore;
      if (isRefusedExtra) payLater(who, payday);
      const isMissing =
        !isBonusRun &&
        !isRefusedExtra &&
        !account.withoutWork.has(payday) &&
        !account.forgotten.has(payday) &&
        account.unpaidOn !== payday &&
        account.group === group &&
        nextPeriod(account).start <= start &&
        (isPaidOn(account, payday) || isLeavePaidOn(account, payday));
      const found = refused.get(who) ?? "none";
      return isMissing
        ? [{ who, payday, what: "payment", expected: "one", found, warnings: [] }]
        : [];
    });
  }

  /**
   * Who was ticked on a payday of the weekly staff, and whether the program asked if the date is right. It can only tell
   * from earlier paydays, and monthly ones can be a few days early.
   */
  function judgeSelection(payday: Day, asked: ReadonlyMap<number, boolean>): Fault[] {
    const isFarFrom = (day: Day) => day > addDays(payday, 6);
    const next = monthlyPaydays(by).find((one) => one >= payday) ?? payday;
    return [...asked].flatMap(([who, isAsked]): Fault[] => {
      const account = accounts.get(who);
      // After a bonus by itself, the salary may still be to come.
      const isPayday = ({ payslip }: Paid) =>
        basicPayOf(payslip) + payslip.sickPay + payslip.leavePay > 0;
      const before = account?.payments.filter(isPayday).map((one) => one.payday) ?? [];
      const last = before.at(-1);
      const lastThree = before.slice(-3).filter((one) => weekdayOf(one) === weekdayOf(payday));
      const isUsualDay = lastThree.length === 3;
      const isOther =
        account?.person.group === "M1" &&
        last !== undefined &&
        isFarFrom(next) &&
        isFarFrom(addYearsMonths(last, 0, 1));
      return isOther && !isUsualDay && !isAsked
        ? [{ who, payday, what: "payday", expected: "asked", found: "none", warnings: [] }]
        : [];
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
   * The program has said that this person's basic pay has to wait for the next period. For directors and leaves it had to say so
   * before the bonus was paid.
   */
  function payLater(who: number, payday: Day): void {
    const account = accounts.get(who);
    if (!account) return;
    const before = { ...account, leaves: account.knownThen.leaves };
    if (!account.person.isDirector && !hasLeaveOn(before, payday)) account.unpaidOn = payday;
  }

  /** Basic pay that earlier payments had too little, and that is paid now. */
  function payOwed(who: number, pence: number): void {
    const account = accounts.get(who);
    if (account) account.owed += pence;
  }

  const groupOf = (who: number): Group => accounts.get(who)?.group ?? "M1";

  return {
    enter,
    judge,
    judgeDue: dues.judge,
    judgeSelection,
    judgeYear,
    payLater,
    payOwed,
    groupOf,
    clerk: clerkOf(accounts),
  };
}
export type Ledger = ReturnType<typeof openLedger>;
