/** Hours that the employer entered on the phone, beside what the run pays. */
import type { Json } from "@quorvex/contracts/api/route";
import type { MobileHours, MobileHoursAnswer } from "@quorvex/contracts/api/timesheetImports";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SettledAdvice } from "@quorvex/contracts/payroll";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { linesTotals } from "@quorvex/rules/hours/hourLines";
import { aboutLateHours } from "@quorvex/rules/hours/lateHours";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import { settledTogether } from "@quorvex/rules/hours/settledTogether";
import { toPenny } from "@quorvex/rules/money/pounds";
import { coveredBy, payrollOf } from "@quorvex/rules/statutory/paidPeriods";
import type { RowWithUsual } from "./followRecord.ts";
import { type Advice, advisedPay, isSettled } from "./advice.ts";
import { type Earlier, type Facts, ordinaryPayrolls, type RunRow } from "./runRow.ts";

export type PhoneImport = Json<MobileHours>;
type NotWorked = Json<MobileHoursAnswer>["notWorked"][number];

/** One employee's hours of one pay period. */
export interface EnteredHours {
  importId: string;
  /** Undefined if there is nothing to import. */
  phoneImport?: PhoneImport;
  hours: number;
  start: Day;
  end: Day;
}

/** The oldest period first. */
export function phoneImportsOf(answer: Json<MobileHoursAnswer> | undefined): PhoneImport[] {
  return [...(answer?.earlier ?? []), ...(answer?.items ?? [])].toSorted((a, b) =>
    (a.period.start ?? "") < (b.period.start ?? "") ? -1 : 1,
  );
}

export function enteredByEmployee(
  imports: readonly PhoneImport[],
  notWorked: readonly NotWorked[] = [],
): ReadonlyMap<string, EnteredHours[]> {
  const byEmployee = new Map<string, EnteredHours[]>();
  const all: (NotWorked & Pick<EnteredHours, "phoneImport">)[] = [
    ...imports.map((phoneImport) => ({ ...phoneImport, phoneImport })),
    ...notWorked,
  ];
  for (const { importId, phoneImport, period, people } of all) {
    const { start = "", end = "" } = period;
    for (const { employeeId, hours } of people) {
      const entered = { importId, phoneImport, hours, start, end };
      byEmployee.set(employeeId, [...(byEmployee.get(employeeId) ?? []), entered]);
    }
  }
  return byEmployee;
}

/** Whoever enters hours on the phone may count overtime with the others. */
export function workedHoursOf({ workingHours, hourLines }: RunRow): number {
  return toPenny((workingHours ?? 0) + linesTotals(hourLines).hours.overtime / 100);
}

/** True if the payment pays the days that the hours were entered for. Typed hours are for the payday's own period. */
export function paysSameDays(
  { hourLines, hoursPeriod }: RunRow,
  { start, end }: EnteredHours,
  paymentDate: Day,
): boolean {
  return hourLines && hoursPeriod ? areSameWeeks(hoursPeriod, { start, end }) : end >= paymentDate;
}

const sumOf = (hours: readonly number[]) => hours.reduce((sum, one) => sum + one, 0);

/** The phone asks for the total. Far fewer hours than before can be additional ones all the same. */
export const mayBeAdditional = (hours: number, before: number) => hours > 0 && hours * 2 <= before;

/** The days whose hours a payment had. Those that it took from the phone can have been additional ones, beside its own period's. */
function daysPaid(paid: Earlier): DayRange | null {
  const { hoursPeriod, settledHours = [], workingHours = 0 } = paid;
  const isFromPhone = settledHours.some(({ periodStart }) => periodStart === hoursPeriod?.start);
  const settled = sumOf(settledHours.map(({ hours = Number.NaN }) => hours));
  if (!hoursPeriod || (isFromPhone && mayBeAdditional(settled, workingHours)))
    return coveredBy(paid);
  return hoursPeriod;
}

/** The earlier payments that can have had hours of these days. */
export function payersOf({ start, end }: EnteredHours, facts: Facts): Earlier[] {
  const payrolls = ordinaryPayrolls(facts);
  const settling = payrolls.filter(({ settledHours = [] }) =>
    settledHours.some(({ periodStart }) => periodStart === start),
  );
  if (settling.length > 0) return settling;
  return payrolls.filter((paid) => areSameWeeks(daysPaid(paid), { start, end }));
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
export function payerOf(entered: EnteredHours, facts: Facts): Earlier | undefined {
  const [paid, ...others] = payersOf(entered, facts);
  return paid && others.length === 0 && isForOnePeriod(paid, entered) ? paid : undefined;
}

/** The hours that were paid for these days, or that the employer had entered for them. Undefined if nobody knows the total. */
export function hoursBefore(entered: EnteredHours, facts: Facts): number | undefined {
  const payer = payerOf(entered, facts);
  if (payer) return payer.workingHours;
  const settled = payersOf(entered, facts).map(({ settledHours = [] }) => settledHours);
  const hours = (settledTogether(settled, entered.start) ?? []).map((one) => one ?? Number.NaN);
  const last = hours.at(-1) ?? Number.NaN;
  // Otherwise the last ones may have been additional.
  return last * 2 > Math.max(...hours) ? last : undefined;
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
  const paid = payersOf(used, facts).find((one) => {
    const { workingHours = 0 } = one;
    return (
      workingHours > 0 && (hadOwnHours(one, facts) || mayBeAdditional(used.hours, workingHours))
    );
  });
  return paid ? { used, paid } : null;
}

/** True if the employer has entered 0 hours for the payday's period or the one before it. */
export function saidNoHours(entered: readonly EnteredHours[] = [], paymentDate: Day): boolean {
  return entered.some(
    ({ hours, start, end }) =>
      hours === 0 && addDays(end, daysBetween(start, end) + 1) >= paymentDate,
  );
}

/** True if the period was paid by the hour, so that a later salary doesn't cover its hours. */
function wasPaidByTheHour({ start }: EnteredHours, { recentPayrolls }: Facts): boolean {
  const paid = payrollOf(start, recentPayrolls);
  return paid !== undefined && !paid.dayPay && paid.typedPay?.salary === undefined;
}

/** True if an earlier payment has paid other hours of these days, so that there is nothing to import. */
const isCorrection = (entered: EnteredHours, facts: Facts) =>
  !entered.phoneImport && payersOf(entered, facts).length > 0;

/** How many pay periods before the payday these days ended. Negative if they haven't ended by then. */
const periodsAgo = (days: DayRange, payday: Day) =>
  Math.floor(daysBetween(days.end, payday) / lengthOf(days));

/** False if the employer usually pays later for such days, so that the hours wait for the next payday. */
function isDueBy(paymentDate: Day, entered: EnteredHours, facts: Facts | undefined): boolean {
  const ago = periodsAgo(entered, paymentDate);
  const before = (facts ? ordinaryPayrolls(facts) : []).flatMap((paid) => {
    // Imported hours are those of the pay period, unless the payment names other days.
    const days = paid.hoursPeriod ?? (paid.timesheetImportId ? coveredBy(paid) : null);
    return days ? periodsAgo(days, paid.paymentDate) : [];
  });
  const asSoon = before.filter((one) => one <= ago);
  return asSoon.length > 0 && asSoon.length * 2 >= before.length;
}

/**
 * The entered hours that the payment leaves out. Where it pays an earlier period's hours, the employer pays in
 * arrears, and the newer hours are for the next payday, unless they are late, too.
 */
export function unusedHours(
  { row, usual, paymentDate }: RowWithUsual & { paymentDate: Day },
  facts: Facts | undefined,
  entered: readonly EnteredHours[] = [],
): EnteredHours[] {
  if (row.supplementary) return [];
  if (row.salaryType !== "hourly") {
    return facts ? entered.filter((one) => wasPaidByTheHour(one, facts)) : [];
  }
  const used = entered.find(({ importId }) => importId === row.timesheetImportId);
  const isUsual = row.workingHours === usual.workingHours;
  const from = row.hoursPeriod?.start ?? used?.start;
  const { workingHours: late } = advisedPay(row);
  return entered.filter((one) => {
    // Imported hours can be the same as those of another period, and so can the usual ones.
    const isLate =
      facts !== undefined && (isUsual ? wasPaidByTheHour(one, facts) : isCorrection(one, facts));
    const isOwn = row.hourLines ? one === used || areSameWeeks(row.hoursPeriod, one) : !isLate;
    const isSame = [row.workingHours ?? 0, workedHoursOf(row)].includes(toPenny(one.hours + late));
    if (isOwn && isSame) return false;
    if (!isOwn && facts && hoursBefore(one, facts) === one.hours) return false;
    if (!row.hourLines) return true;
    // The employer has corrected the hours since, unless the user did.
    if (isOwn) return !row.linesEdited;
    return from === undefined || one.start < from || isDueBy(paymentDate, one, facts);
  });
}

/** What late hours add to the payment. Far fewer than before can come on top of those, or be the total. */
export function lateHoursAdvice(
  { start, hours }: EnteredHours,
  paid: number | undefined,
  { row, usual }: RowWithUsual,
): Advice {
  const about = aboutLateHours(start, hours);
  if (paid === undefined) {
    // The usual hours can be those of a period in arrears, which the entered ones would replace.
    const hasUsual = (usual.workingHours ?? 0) > advisedPay(row).workingHours;
    const isOnTop = row.hourLines || row.pal || !hasUsual;
    return { about, changes: isOnTop ? [{ workingHours: hours }] : [] };
  }
  const total = { workingHours: toPenny(hours - paid) };
  const isOpen = mayBeAdditional(hours, paid);
  return { about, changes: isOpen ? [{ workingHours: hours }, total] : [total] };
}

/**
 * Late hours that somebody has typed, together with those that the employer has entered for this payday. That is what their buttons
 * make.
 */
export function typedLateHours(
  pay: RowWithUsual & { paymentDate: Day },
  facts: Facts,
  entered: readonly EnteredHours[],
): SettledAdvice[] {
  const { row, paymentDate } = pay;
  // Without them, the payday's own hours can be as many more.
  const own = entered.find((one) =>
    row.hourLines ? one.importId === row.timesheetImportId : paysSameDays(row, one, paymentDate),
  );
  if (!own) return [];
  const added = toPenny((row.workingHours ?? 0) - own.hours - advisedPay(row).workingHours);
  const open = unusedHours(pay, facts, entered)
    .filter((one) => one !== own)
    .map((one) => lateHoursAdvice(one, hoursBefore(one, facts), pay))
    // Without a button, nobody knows how many are owed.
    .filter(({ about, changes }) => changes.length > 0 && !isSettled(row, about));
  const answers = [0, -1].map((answer) =>
    open.map(({ about, changes }) => ({ about, ...changes.at(answer) })),
  );
  const isTyped = (settled: readonly SettledAdvice[]) =>
    toPenny(sumOf(settled.map(({ workingHours = 0 }) => workingHours))) === added;
  return (added !== 0 && answers.find(isTyped)) || [];
}
