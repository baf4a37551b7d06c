/**
 * Compares a payment with the hours that the employer entered on the phone.
 *
 * Its own hours are for the days that the payday pays (`daysPaid.ts`). Earlier ones are late: a period was forgotten, or the employer has
 * corrected it since. If October was paid with 100 hours and the phone now has 120, November's payment offers "Add 20 hours".
 *
 * `owedHours` finds what the review names, `owedAdvice` gives its buttons, and `paidHoursOf` says for which days the payment has how many
 * hours. That is stored, and all later payments are compared with it.
 */
import type { DayRange } from "@quorvex/contracts/payPeriod";
import type { PaidHours, SettledAdvice } from "@quorvex/contracts/payroll";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { linesTotals } from "@quorvex/rules/hours/hourLines";
import { hoursOwed, hoursPaidFor, isPaidWith } from "@quorvex/rules/hours/hoursAccount";
import { hoursPaidBy } from "@quorvex/rules/hours/hoursWait";
import { aboutLateHours } from "@quorvex/rules/hours/lateHours";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import { toPenny } from "@quorvex/rules/money/pounds";
import type { UsualPay } from "@quorvex/rules/pay/usualPay";
import { coveredBy, payrollOf } from "@quorvex/rules/statutory/paidPeriods";
import { type Advice, advisedPay } from "./advice.ts";
import { areDaysKnown, areDaysSaid, areSameDays, daysPaidOn, type OnPayday } from "./daysPaid.ts";
import { hasUsualPay } from "./followRecord.ts";
import type { EnteredHours } from "./phoneHours.ts";
import type { Facts, RunRow } from "./runRow.ts";

interface Payment {
  row: RunRow;
  facts: Facts;
  basis: OnPayday;
}

export interface OwedHours extends EnteredHours {
  /** True for the days of the payment's own hours. */
  isOwn: boolean;
  /** What earlier payments had for these days. Undefined if none had any. */
  paid: number | undefined;
  /** What this payment has for them, without what a button has added. */
  paying: number;
  /** What has to be added to the payment, or taken off. A button that was pressed doesn't change it. */
  owed: number;
  /** How many hours can be taken off. The next payment is asked about the rest. */
  most: number;
}

/** True if its imported hours, the company's record or the clerk say its days. */
const saysItsDays = ({ row, facts, basis }: Payment) =>
  row.hourLines !== undefined || areDaysSaid(facts, basis);

/**
 * True if its days are said or can be assumed. Just after a payday, no question is open, so an extra payment can't assume any.
 */
const canBeCompared = (payment: Payment) =>
  saysItsDays(payment) ||
  (!payment.row.supplementary && areDaysKnown(payment.facts, payment.basis));

/** The phone asks for the total. Far fewer hours than before can be additional ones all the same. */
export const mayBeAdditional = (hours: number, paid = 0) => hours > 0 && hours * 2 <= paid;

const mayComeOnTop = ({ isOwn, hours, paid }: OwedHours) => !isOwn && mayBeAdditional(hours, paid);

/** Whoever enters hours on the phone may count overtime with the others. */
export function workedHoursOf({ workingHours, hourLines }: RunRow): number {
  return toPenny((workingHours ?? 0) + linesTotals(hourLines).hours.overtime / 100);
}

/** For which days the payments since the first of `entered` had hours. */
export function paidSince(
  entered: readonly EnteredHours[],
  facts: Facts,
  basis: OnPayday,
): PaidHours[] {
  const [first] = entered.map(({ start }) => start).toSorted();
  return facts.recentPayrolls.flatMap((paid) => {
    if (!first || paid.paymentDate < first) return [];
    const payrollType = paid.period?.freq ?? facts.payrollType;
    const due = daysPaidOn(paid.paymentDate, { payrollType }, basis);
    return hoursPaidBy({ ...paid, covered: coveredBy(paid) }, due);
  });
}

const answerTo = ({ advice = [] }: RunRow, { start, hours }: EnteredHours) =>
  advice.find(({ about }) => about === aboutLateHours(start, hours));

/** What a button has added for these hours. */
const addedFor = (row: RunRow, one: EnteredHours) => answerTo(row, one)?.workingHours ?? 0;

/**
 * The payment's hours without those that buttons have added for other days. The employer may count overtime, and the days off that were
 * taken from the hours: if one of these counts is what the phone has, it is the right one.
 */
function ownHoursOf(row: RunRow, added: number, owed: number | undefined): number {
  const worked = workedHoursOf(row);
  const counts = [worked, row.workingHours ?? 0, row.hoursBeforeReduce ?? worked];
  const total = counts.find((hours) => toPenny(hours - added) === owed) ?? worked;
  return toPenny(total - added);
}

/** The days of a file needn't be a pay period. */
const ownAmong = (entered: readonly EnteredHours[], days: DayRange, { hourLines }: RunRow) =>
  entered.find((one) => areSameDays(one, days)) ??
  (hourLines && entered.find((one) => isPaidWith(one, days)));

/**
 * The payment's own days and hours, what the phone has for them (`own`), and its earlier hours (`late`). Newer ones wait for their payday.
 */
function accountOf({ row, facts, basis }: Payment) {
  const due = daysPaidOn(basis.paymentDate, facts, basis);
  const days = (row.hourLines && row.hoursPeriod) || due;
  const entered = basis.entered?.get(row.id) ?? [];
  const paid = paidSince(entered, facts, basis);
  const isHourly = row.salaryType === "hourly";
  const ownEntered = isHourly && days ? ownAmong(entered, days, row) : undefined;
  const owedBefore = ownEntered && hoursOwed(ownEntered, paid);
  const ownAdded = ownEntered ? addedFor(row, ownEntered) : 0;
  const hours = isHourly ? ownHoursOf(row, advisedPay(row).workingHours - ownAdded, owedBefore) : 0;
  const paying = toPenny(hours - ownAdded);
  const own: OwedHours | undefined = ownEntered && {
    ...ownEntered,
    isOwn: true,
    paid: hoursPaidFor(ownEntered, paid),
    paying,
    owed: toPenny((owedBefore ?? 0) - paying),
    most: toPenny((row.workingHours ?? 0) - ownAdded),
  };
  // Hours that the payment has too many of can't be taken off for another period as well.
  const tooMany = own && !answerTo(row, own) ? Math.max(0, -own.owed) : 0;
  const late = entered
    // A week can end within the first month of somebody who was paid weekly before.
    .filter((one) => one !== ownEntered && days && (one.start <= days.start || one.end <= days.end))
    .map((one): OwedHours => ({
      ...one,
      isOwn: false,
      paid: hoursPaidFor(one, paid),
      paying: 0,
      owed: hoursOwed(one, paid),
      // Of a salary, the clerk takes off their pay.
      most: isHourly ? toPenny((row.workingHours ?? 0) - tooMany - addedFor(row, one)) : Infinity,
    }))
    // A month comes before its weeks, which are on top of it (`hoursPaidFor`).
    .toSorted((a, b) => daysBetween(b.start, b.end) - daysBetween(a.start, a.end));
  return { days, hours, own, late };
}

/** True if a later salary doesn't cover the hours of the period: it was paid by the hour, or its payday was missed. */
function isBesideSalary({ start, end }: DayRange, { facts, basis }: Payment): boolean {
  const paid = payrollOf(start, facts.recentPayrolls);
  if (!paid) return end < basis.paymentDate;
  return !paid.dayPay && paid.typedPay?.salary === undefined;
}

/** Somebody has seen the hours from the phone, and typed others. */
const isOverruled = ({ hourLines, linesEdited, timesheetImportId }: RunRow, one: EnteredHours) =>
  Boolean(hourLines && linesEdited) && timesheetImportId === one.importId;

/** What the payment leaves out or has too much: its own hours first, and then the late ones, the oldest first. */
export function owedHours(payment: Payment): OwedHours[] {
  const { row } = payment;
  if (row.supplementary || !canBeCompared(payment)) return [];
  const { own, late } = accountOf(payment);
  if (row.salaryType !== "hourly")
    return late.filter((one) => one.owed !== 0 && isBesideSalary(one, payment));
  // Until its own hours are known, nobody knows what the late ones come on top of.
  const isEmpty = row.workingHours === null && !row.pal && own?.hours !== 0;
  const all = [...(own && !isOverruled(row, own) ? [own] : []), ...(isEmpty ? [] : late)];
  return all.filter((one) => one.owed > 0 || (one.owed < 0 && (one.most > 0 || mayComeOnTop(one))));
}

export function owedAdvice(one: OwedHours): Advice {
  const { start, hours, owed, most } = one;
  const total = { workingHours: Math.max(owed, -most) };
  const onTop = mayComeOnTop(one) ? [{ workingHours: hours }] : [];
  // A payment without hours can only take additional ones.
  const changes = onTop.length > 0 && most <= 0 ? onTop : [...onTop, total];
  return { about: aboutLateHours(start, hours), changes, canBeAll: true };
}

/**
 * What the buttons would have settled, if somebody has typed their sum: the hours for this payday with those of one late period, or of all.
 * If the phone has none for this payday, these are the usual ones, or none. For example, it has 30 hours for this week, and 5 are late:
 * whoever types 35 has paid both.
 */
export function typedAnswers(payment: Payment & { usual: UsualPay }): SettledAdvice[] {
  const { row, usual } = payment;
  // A salary has no hours, and nothing was typed in an empty box.
  const isWithoutHours = row.salaryType !== "hourly" || row.workingHours === null;
  if (isWithoutHours || !saysItsDays(payment)) return [];
  const { own, late, hours } = accountOf(payment);
  const added = own ? -own.owed : usual.workingHours && toPenny(hours - usual.workingHours);
  const isTyped = row.hourLines ? row.linesEdited : !hasUsualPay(payment);
  if (!isTyped || own?.owed === 0 || (own && answerTo(row, own))) return [];
  const open = late.filter((one) => one.owed !== 0 && !answerTo(row, one));
  const lateHours = (one: OwedHours) => (mayComeOnTop(one) ? one.hours : one.owed);
  const settle = (one: OwedHours, workingHours: number): SettledAdvice => {
    return { about: aboutLateHours(one.start, one.hours), workingHours, isTyped: true };
  };
  // As many hours as for a late period can be the payday's own ones, unless the clerk says that no change is needed.
  const alone = own
    ? undefined
    : late.find((one) => lateHours(one) === hours && answerTo(row, one) && !addedFor(row, one));
  if (alone) return [settle(alone, hours)];
  const onTop = open.map((one) => settle(one, lateHours(one)));
  const allAsTotals = open.map((one) => settle(one, one.owed));
  const withoutTakingOff = onTop.filter(({ workingHours = 0 }) => workingHours > 0);
  // The first that gives the typed sum counts.
  const answers = [onTop, allAsTotals, withoutTakingOff, ...onTop.map((one) => [one])];
  return answers.find((advice) => advisedPay({ advice }).workingHours === added) ?? [];
}

/** An extra payment is for the days of which as many hours are owed. It settles a few that came on top, too. */
function extraHours(hours: number, days: DayRange, entered: readonly OwedHours[]): PaidHours {
  const settled = entered.find((one) => {
    const isOnTop = mayBeAdditional(one.hours, one.paid) && one.hours === hours;
    return isOnTop || toPenny(one.hours - (one.paid ?? 0)) === hours;
  });
  const { start, end } = settled ?? days;
  return { start, end, hours, ...(settled && { entered: settled.hours }) };
}

/** For which days the payment has how many hours. Empty as long as nobody knows. */
export function paidHoursOf(payment: Payment): PaidHours[] {
  const { row } = payment;
  const { days, hours, own, late } = accountOf(payment);
  const isWithoutHours = row.salaryType !== "hourly" && late.length === 0;
  if (!days || isWithoutHours || !canBeCompared(payment)) return [];
  if (row.supplementary) return [extraHours(hours, days, own ? [own, ...late] : late)];
  const { start, end } = days;
  const isSettled = (one: OwedHours) => {
    const isInSalary = row.salaryType !== "hourly" && !isBesideSalary(one, payment);
    if (isInSalary || isOverruled(row, one)) return true;
    const added = addedFor(row, one);
    // The payment had too little to take them all off, so the next one is asked about the rest.
    const isPart = added < 0 && added > one.owed;
    return answerTo(row, one) !== undefined && !isPart;
  };
  return [
    { start, end, hours, ...(own && isSettled(own) && { entered: own.hours }) },
    ...late.flatMap((one) => {
      const { workingHours: added = 0, isTyped } = answerTo(row, one) ?? {};
      const paid = { start: one.start, end: one.end, hours: added, ...(isTyped && { isTyped }) };
      if (isSettled(one)) return { ...paid, entered: one.hours };
      return paid.hours === 0 ? [] : paid;
    }),
  ];
}

/** True if the payment has the hours of a payday that was missed, or if the employer entered 0 for it. `own` is the payday's period. */
export function hasHoursOfMissed(
  { row, facts, basis }: Payment,
  { missed, own }: { missed: DayRange; own: DayRange },
): boolean {
  const payday = addDays(basis.paymentDate, -daysBetween(missed.start, own.start));
  const days = daysPaidOn(payday, facts, basis);
  return (basis.entered?.get(row.id) ?? []).some(
    (one) => areSameWeeks(days, one) && (one.hours === 0 || answerTo(row, one) !== undefined),
  );
}
