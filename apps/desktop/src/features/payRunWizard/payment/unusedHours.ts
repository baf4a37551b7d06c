/**
 * Hours from the phone that a payment leaves out, and the buttons that add them.
 *
 * A payment's own hours are those of the days that it pays. All others are late: a period was forgotten, or the employer has corrected it
 * since. If October was paid with 100 hours and the phone now has 120, November's payment offers "Add 20 hours".
 */
import type { DayRange } from "@quorvex/contracts/payPeriod";
import type { SettledAdvice } from "@quorvex/contracts/payroll";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { linesTotals } from "@quorvex/rules/hours/hourLines";
import { aboutLateHours } from "@quorvex/rules/hours/lateHours";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import { toPenny } from "@quorvex/rules/money/pounds";
import { type Advice, advisedPay, isSettled } from "./advice.ts";
import type { RowWithUsual } from "./followRecord.ts";
import { mayBeAdditional, type OnPayday, periodsAfter, usualWorkStart } from "./hoursHabit.ts";
import {
  hoursBefore,
  isCorrection,
  paymentsSettling,
  wasPaidByTheHour,
} from "./hoursPaidBefore.ts";
import type { EnteredHours } from "./phoneHours.ts";
import type { Facts, RunRow } from "./runRow.ts";

type RowOnPayday = RowWithUsual & { basis: OnPayday };

/** Whoever enters hours on the phone may count overtime with the others. */
export function workedHoursOf({ workingHours, hourLines }: RunRow): number {
  return toPenny((workingHours ?? 0) + linesTotals(hourLines).hours.overtime / 100);
}

/** True for hours that are due on this payday by the employer's habit. What was settled before is a correction. */
export function isUsuallyPaid(entered: EnteredHours, facts: Facts, basis: OnPayday): boolean {
  const start = usualWorkStart(facts, basis);
  return (
    start !== undefined &&
    periodsAfter(start, entered) === 0 &&
    paymentsSettling(entered, facts).length === 0
  );
}

/**
 * True if the payment pays the days that the hours were entered for. Usual and typed hours are for the payday's own period, or for the one
 * that the employer pays then.
 */
export function paysSameDays(
  { row: { hourLines, hoursPeriod }, basis }: Pick<RowOnPayday, "row" | "basis">,
  facts: Facts,
  entered: EnteredHours,
): boolean {
  if (hourLines && hoursPeriod) return areSameWeeks(hoursPeriod, entered);
  return entered.end >= basis.paymentDate || isUsuallyPaid(entered, facts, basis);
}

export function unusedHours(
  pay: RowOnPayday,
  facts: Facts,
  entered: readonly EnteredHours[],
): EnteredHours[] {
  const { row, usual, basis } = pay;
  if (row.supplementary || entered.length === 0) return [];
  if (row.salaryType !== "hourly") return entered.filter((one) => wasPaidByTheHour(one, facts));

  const { hourLines, hoursPeriod, linesEdited } = row;
  const used = entered.find(({ importId }) => importId === row.timesheetImportId);
  const isUsual = row.workingHours === usual.workingHours;
  // An employer who pays in arrears can have entered newer hours already.
  const workStart = usualWorkStart(facts, basis);
  const isForNextPayday = (one: EnteredHours) =>
    workStart !== undefined && periodsAfter(workStart, one) > 0;
  const due = entered.find((one) => isUsuallyPaid(one, facts, basis));
  function isOwn(one: EnteredHours): boolean {
    if (hourLines) return one === used || areSameWeeks(hoursPeriod, one);
    if (due || isForNextPayday(one)) return one === due;
    // The usual hours can be as many as those of another period.
    return !(isUsual ? wasPaidByTheHour(one, facts) : isCorrection(one, facts));
  }

  const { workingHours: late } = advisedPay(row);
  const isPaid = ({ hours }: EnteredHours) =>
    [row.workingHours ?? 0, workedHoursOf(row)].includes(toPenny(hours + late));

  return entered.filter((one) => {
    const paid = hoursBefore(one, facts);
    // Nothing was due for an earlier period, and nothing was paid.
    if (one.hours === 0 && paid === undefined && !paysSameDays(pay, facts, one)) return false;
    // The employer has corrected the imported hours since, unless the user did.
    if (isOwn(one)) return !isPaid(one) && !(hourLines && linesEdited);
    return paid !== one.hours && !isForNextPayday(one);
  });
}

/**
 * True if the payment has the hours of a payday that was missed, because somebody has answered which late ones it pays, or if the
 * employer entered 0 for it. `own` is the pay period of this payday.
 */
export function hasHoursOfMissed(
  { row, basis }: Pick<RowOnPayday, "row" | "basis">,
  facts: Facts,
  { missed, own, entered }: { missed: DayRange; own: DayRange; entered: readonly EnteredHours[] },
): boolean {
  const workStart = usualWorkStart(facts, basis) ?? own.start;
  const missedStart = addDays(workStart, -daysBetween(missed.start, own.start));
  const isForMissed = (days: DayRange) => periodsAfter(missedStart, days) === 0;
  if (entered.some((one) => one.hours === 0 && isForMissed(one))) return true;
  const answered = entered.filter(({ start, hours }) =>
    isSettled(row, aboutLateHours(start, hours)),
  );
  if (answered.length === 0) return false;
  return [...answered, row.hoursPeriod].some((days) => days && isForMissed(days));
}

/** What brings a payment to the hours that the employer entered for its own days, where there is nothing to import. */
export function ownHoursAdvice(
  { start, hours, phoneImport }: EnteredHours,
  paid: number,
): Advice | undefined {
  if (phoneImport) return undefined;
  return {
    about: aboutLateHours(start, hours),
    changes: [{ workingHours: toPenny(hours - paid) }],
  };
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
 * What the buttons would have settled, if somebody has typed their sum: the hours that the employer entered for this payday, and all late
 * ones.
 */
export function typedLateHours(
  pay: RowOnPayday,
  facts: Facts,
  entered: readonly EnteredHours[],
): SettledAdvice[] {
  const { row } = pay;
  const own = entered.find((one) =>
    row.hourLines ? one.importId === row.timesheetImportId : paysSameDays(pay, facts, one),
  );
  // Without them, the payday's own hours can be as many more.
  if (!own) return [];
  const added = toPenny((row.workingHours ?? 0) - own.hours - advisedPay(row).workingHours);
  if (added === 0) return [];
  const open = unusedHours(pay, facts, entered)
    .filter((one) => one !== own)
    .map((one) => lateHoursAdvice(one, hoursBefore(one, facts), pay))
    // Without a button, nobody knows how many are owed.
    .filter(({ about, changes }) => changes.length > 0 && !isSettled(row, about));
  // Where there are two buttons, the first one adds the hours, and the last one takes them for the total.
  const answers = [0, -1].map((button) =>
    open.map(({ about, changes }) => ({ about, ...changes.at(button) })),
  );
  return answers.find((advice) => advisedPay({ advice }).workingHours === added) ?? [];
}
