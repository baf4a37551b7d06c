/** One person's employment as the ledger knows it, and the pay that is due for it so far. Amounts are pence. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { type Employer, weekdayOf } from "./employer.ts";
import { daysPaidBy } from "./paidTime.ts";
import {
  aweOf,
  type BasicPay,
  type Group,
  type Item,
  type Leave,
  LEAVES,
  type Person,
} from "./story.ts";

interface Sickness {
  start: Day;
  end: Day | null;
}

export interface Period {
  range: DayRange;
  payday: Day;
  /** More than 1 if one payment paid for missed periods too. Each day then has the same pay. */
  count: number;
  group: Group;
  /** As the record had them when the period was paid. */
  pay: BasicPay;
  weekdays: readonly number[];
  /** True if the clerk typed the salary or the hours. */
  hasTypedPay: boolean;
  /** What was entered in place of the usual pay. Nothing is taken off it: it is what was really earned. */
  entered?: number;
}

export interface LeaveTaken {
  type: Leave;
  start: Day;
  end: Day;
  awe: number;
  /** True if the ledger works them out, as the program does. */
  isAverage?: boolean;
  paidElsewhereUpTo: Day | null;
}

type Absences = Pick<Account, "lastDay" | "leaves" | "sickness">;

export interface Account {
  employer: Employer;
  person: Person;
  group: Group;
  pay: BasicPay;
  weekdays: readonly number[];
  /** The first day that this payroll has to pay. */
  since: Day;
  lastDay: Day | null;
  taxCode: string;
  /**
   * The tax year in which the code has a week 1 or month 1 basis. The next year begins without one (HMRC, P9X). The
   * basis of a starter declaration holds for the first year with pay.
   */
  nonCumulativeIn: number | "first with pay" | null;
  sickness: Sickness[];
  leaves: LeaveTaken[];
  extras: { payday: Day; item: Item; pence: number }[];
  /** By payday: the pence of a salary, or hours. */
  entered: Map<Day, { type: BasicPay["type"]; amount: number }>;
  /** Basic pay that earlier payments had too little, and that was paid on a day of its own. */
  owed: number;
  /** Hours from the employer's phone, by the first day of their period. */
  phoneHours: Map<Day, number>;
  /** Sick days that still have their salary, because the last payment was too small to take it off. */
  waitingDays: ReadonlySet<Day>;
  /** Days that the review left to the clerk, with what the payrolls have paid for them. */
  byHand: Map<Day, { hasWages: boolean; hasSickPay: boolean }>;
  /** By payday. */
  holidays: Map<Day, { hours: number; isOwed: boolean }>;
  /** What the office knew at the last payment. */
  knownThen: Absences;
  /** What really happened, also where the office hears of it later. Only a timesheet knows it in time. */
  inTheEnd: Absences;
  /** Those that a payment should have paid, by their first day. */
  periods: Map<Day, Period>;
}

const SSP_WEEKLY = 12_325;
/** The most sick pay of absences that count together, because no more than 8 weeks lie between them (SSCBA 1992 s. 152 and 155). */
const MOST_SICK_WEEKS = 28;
const MOST_DAYS_BETWEEN = 56;
/** GOV.UK, Rates and thresholds for employers. The week that begins before the change keeps its rate. */
const leaveWeekly = (week: Day) => (week < "2026-04-05" ? 18_718 : 19_432);

const earliest = (days: readonly Day[]): Day => days.toSorted()[0] ?? "";
const latest = (days: readonly Day[]): Day => days.toSorted().at(-1) ?? "";

/** The hours as they are worked out, to the hundredth. */
export const payOfHours = (hours: number, rate: number) =>
  Math.round(hours * Math.round(rate * 100));

export const sum = (amounts: readonly number[]) => amounts.reduce((all, one) => all + one, 0);

export function workingDays({ start, end }: DayRange, weekdays: readonly number[]): Day[] {
  const days: Day[] = [];
  for (let day = start; day <= end; day = addDays(day, 1)) {
    if (weekdays.includes(weekdayOf(day))) days.push(day);
  }
  return days;
}

/** The days that a period's pay is for. The tax year's last week can have no working day, and is paid all the same. */
export function paidDays(range: DayRange, weekdays: readonly number[]): Day[] {
  const days = workingDays(range, weekdays);
  return days.length > 0 ? days : workingDays(range, [0, 1, 2, 3, 4, 5, 6]);
}

export function isEmployed({ person, lastDay }: Account, day: Day): boolean {
  return day >= person.startedOn && (lastDay === null || day <= lastDay);
}

/** Maternity, adoption and neonatal care pay. What the others pay comes on top, unless the clerk lowers the salary. */
export const isInPlaceOfSalary = (type: Leave) => ["smp", "sap", "sncp"].includes(type);

export function isOnLeave({ leaves }: Account, day: Day): boolean {
  return leaves.some(({ start, end }) => day >= start && day <= end);
}

/** Sickness without a last day ends the day before one of these leaves (SSCBA 1992 s. 153). */
export function sicknessBeforeLeaves({ sickness, leaves }: Account): Sickness[] {
  return sickness.map((one) => {
    const starts = leaves.flatMap(({ type, start }) =>
      isInPlaceOfSalary(type) && start > one.start ? start : [],
    );
    const isOpen = one.end === null && starts.length > 0;
    return isOpen ? { ...one, end: addDays(earliest(starts), -1) } : one;
  });
}

/**
 * There is no sick pay during a leave. But nobody knows yet whether an open sickness ends before it, and the review says
 * that the payment assumes the sickness. Maternity, adoption and neonatal care pay take its place in any case.
 */
export function sicknessOn(account: Account, day: Day): Sickness | undefined {
  const { leaves } = account;
  const found = sicknessBeforeLeaves(account).find(
    ({ start, end }) => day >= start && (end === null || day <= end),
  );
  const isReplaced = leaves.some(
    ({ type, start, end }) => isInPlaceOfSalary(type) && day >= start && day <= end,
  );
  return isReplaced || (found?.end && isOnLeave(account, day)) ? undefined : found;
}

/** A period's basic pay for this share of its working days. */
export function shareOf(pay: BasicPay, group: Group, days: number, all: number): number {
  if (pay.type === "hourly") {
    return Math.round((Math.round((pay.hours * 100 * days) / all) * pay.rate * 100) / 100);
  }
  const whole = Math.round((pay.yearly * 100) / (group === "M1" ? 12 : 52));
  return Math.round((whole * days) / all);
}

function hasWages(account: Account, day: Day): boolean {
  const { waitingDays, byHand } = account;
  return waitingDays.has(day) || (byHand.get(day)?.hasWages ?? !sicknessOn(account, day));
}

function hasSickPay(account: Account, day: Day): boolean {
  const { waitingDays, byHand } = account;
  const isSick = isEmployed(account, day) && sicknessOn(account, day) !== undefined;
  return !waitingDays.has(day) && (byHand.get(day)?.hasSickPay ?? isSick);
}

/** The working days that a period's usual pay is for. */
const basicPayDays = ({ employer }: Account, period: Period): Day[] =>
  paidDays(daysPaidBy(employer, period), period.weekdays);

/**
 * The usual pay of a period with leave pay. If no work follows the leave, it counts only for the days with leave pay, beside
 * what was earned before them. They can be earlier ones whose payday was left out.
 */
export function usualPayOnLeave(
  account: Account,
  { range, count, pay, group }: Period,
  { earned, unpaidSince }: { earned: number; unpaidSince: Day },
): number {
  const { start, end } = range;
  const whole = shareOf(pay, group, count, 1);
  const leave = account.leaves.find((one) => one.start <= end && one.end >= unpaidSince);
  const next = addDays(leave?.end ?? end, 1);
  if (!leave || next > end || isEmployed(account, next)) return whole;
  const withLeavePay = daysBetween(latest([leave.start, unpaidSince]), next);
  const part = shareOf(pay, group, withLeavePay * count, daysBetween(start, end) + 1);
  return Math.min(whole, earned + part);
}

/** The pay of the hours that the employer has counted, without the days on which the employee didn't work. */
export function payOfTimesheet(account: Account, period: Period): number {
  const days = basicPayDays(account, period);
  const worked = days.filter(
    (day) => isEmployed(account, day) && !isOnLeave(account, day) && !sicknessOn(account, day),
  );
  const pence = shareOf(period.pay, period.group, worked.length, days.length);
  return Math.max(0, pence - payOfHoliday(account, period));
}

/** Hourly staff don't work on a holiday, and get holiday pay for it. A salary goes on. */
function payOfHoliday({ holidays }: Account, { pay, payday }: Period): number {
  const { hours, isOwed } = holidays.get(payday) ?? { hours: 0, isOwed: false };
  return pay.type === "hourly" && !isOwed ? payOfHours(hours, pay.rate) : 0;
}

/**
 * A period's basic pay, without the days on which somebody was absent or not employed. Sick days come off the payment of
 * the period that has their sick pay, whichever days the salary is for.
 */
export function payOfPeriod(account: Account, period: Period): number {
  const { range, count, group, pay, weekdays, entered } = period;
  if (entered !== undefined) return entered;
  const isPresent = (day: Day) => isEmployed(account, day) && !isOnLeave(account, day);
  const share = (days: readonly Day[], all: readonly Day[]) => (days.length * count) / all.length;
  const [paid, inRange] = [basicPayDays(account, period), paidDays(range, weekdays)];
  const sick = inRange.filter(
    (day) =>
      // What a payment took off for a day that the review leaves to the clerk stays so, also if it became one of a leave. Of
      // its own month, the leave takes that day off already.
      (isPresent(day) || (account.byHand.has(day) && !paid.includes(day))) &&
      !hasWages(account, day) &&
      // Sickness on other days changes nothing.
      weekdays.includes(weekdayOf(day)),
  );
  const worked = share(paid.filter(isPresent), paid) - share(sick, inRange);
  return Math.max(0, shareOf(pay, group, Math.max(0, worked), 1) - payOfHoliday(account, period));
}

/**
 * What earlier payments have paid too little for a start, a leaving or a leave that the office has entered since. Negative
 * if they have paid too much.
 */
export function lateChange(account: Account): number {
  const { lastDay, leaves, sickness: known } = account.knownThen;
  const now = { ...account, sickness: sicknessBeforeLeaves(account) };
  // An open sickness went on for a payment that didn't know of the leave.
  const sickness = account.sickness.map((one, index) =>
    known.some(({ start }) => start === one.start) ? one : (now.sickness[index] ?? one),
  );
  const then = { ...account, lastDay, leaves, sickness };
  return sum(
    [...account.periods.values()].map(
      (period) => payOfPeriod(now, period) - payOfPeriod(then, period),
    ),
  );
}

/** The basic pay of all periods so far. */
export function basicPayDue(account: Account): number {
  const ofPeriods = [...account.periods.values()].map((period) => payOfPeriod(account, period));
  return account.owed + sum(ofPeriods);
}

/**
 * The previous software paid the period of its last payday. It couldn't know of an absence that began after that day.
 */
export function isPaidElsewhere(account: Account, day: Day): boolean {
  const { opening } = account.person;
  if (!opening || day >= account.since) return false;
  return (sicknessOn(account, day)?.start ?? day) <= opening.lastPayday;
}

/**
 * Statutory sick pay from April 2026 on: every working day, its share of the week's rate, for 28 weeks. Days between the last weekly
 * and the first monthly period have no wages, but sick pay is due for them too, with the next payment.
 */
export function sickPayDue(account: Account): number {
  const weeks = new Map<Day, number>();
  let [weeksPaid, lastSickDay] = [0, ""];
  const { opening } = account.person;
  let next: Day | null = opening ? addDays(opening.lastPayday, 1) : null;
  for (const { range, weekdays } of account.periods.values()) {
    const sincePrevious = { start: next ?? range.start, end: range.end };
    next = addDays(range.end, 1);
    const days = workingDays(sincePrevious, weekdays);
    for (const day of days) {
      if (!hasSickPay(account, day) || isPaidElsewhere(account, day)) continue;
      if (lastSickDay && daysBetween(lastSickDay, day) - 1 > MOST_DAYS_BETWEEN) weeksPaid = 0;
      [weeksPaid, lastSickDay] = [weeksPaid + 1 / weekdays.length, day];
      if (weeksPaid > MOST_SICK_WEEKS + 1e-6) continue;
      const sunday = addDays(day, -weekdayOf(day));
      const rate = Math.min(SSP_WEEKLY, aweOf(account.person) * 0.8);
      weeks.set(sunday, Math.min(rate, (weeks.get(sunday) ?? 0) + rate / weekdays.length));
    }
  }
  return sum([...weeks.values()].map((pence) => Math.ceil(pence - 1e-6)));
}

/**
 * The flat rate or 90% of the earnings, if that is less. Six weeks of maternity and adoption are at 90% in any case. A
 * day is a seventh of a week.
 */
export function leavePayDue({ leaves, periods }: Account): number {
  const until = latest([...periods.values()].map(({ range }) => range.end));
  const weeks = leaves.flatMap(({ type, start, end, awe, paidElsewhereUpTo }) =>
    Array.from({ length: LEAVES[type] }, (_, week) => {
      const from = latest([
        addDays(start, week * 7),
        paidElsewhereUpTo ? addDays(paidElsewhereUpTo, 1) : "",
      ]);
      const to = earliest([addDays(start, week * 7 + 6), end, until]);
      const days = daysBetween(from, to) + 1;
      if (days <= 0) return 0;
      const high = awe * 0.9;
      const isAtEarnings = week < 6 && ["smp", "sap"].includes(type);
      const rate = isAtEarnings ? high : Math.min(high, leaveWeekly(addDays(start, week * 7)));
      return Math.ceil((rate * days) / 7 - 1e-6);
    }),
  );
  return sum(weeks);
}
