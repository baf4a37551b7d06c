/**
 * Hours from the phone that a payment leaves out, and the buttons that add them.
 *
 * A payment's own hours are those of the days that it pays. All others are late: a period was forgotten, or the employer has corrected it
 * since. If October was paid with 100 hours and the phone now has 120, November's payment offers "Add 20 hours".
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { SettledAdvice } from "@quorvex/contracts/payroll";
import { linesTotals } from "@quorvex/rules/hours/hourLines";
import { aboutLateHours } from "@quorvex/rules/hours/lateHours";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import { toPenny } from "@quorvex/rules/money/pounds";
import { type Advice, advisedPay, isSettled } from "./advice.ts";
import type { RowWithUsual } from "./followRecord.ts";
import {
  hoursBefore,
  isCorrection,
  isDueBy,
  mayBeAdditional,
  wasPaidByTheHour,
} from "./hoursPaidBefore.ts";
import type { EnteredHours } from "./phoneHours.ts";
import type { Facts, RunRow } from "./runRow.ts";

type RowOnPayday = RowWithUsual & { paymentDate: Day };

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

export function unusedHours(
  { row, usual, paymentDate }: RowOnPayday,
  facts: Facts,
  entered: readonly EnteredHours[],
): EnteredHours[] {
  if (row.supplementary) return [];
  if (row.salaryType !== "hourly") return entered.filter((one) => wasPaidByTheHour(one, facts));

  const { hourLines, hoursPeriod, linesEdited } = row;
  const used = entered.find(({ importId }) => importId === row.timesheetImportId);
  const isUsual = row.workingHours === usual.workingHours;
  function isOwn(one: EnteredHours): boolean {
    if (hourLines) return one === used || areSameWeeks(hoursPeriod, one);
    // The usual hours can be as many as those of another period.
    return !(isUsual ? wasPaidByTheHour(one, facts) : isCorrection(one, facts));
  }

  const { workingHours: late } = advisedPay(row);
  const isPaid = ({ hours }: EnteredHours) =>
    [row.workingHours ?? 0, workedHoursOf(row)].includes(toPenny(hours + late));

  // Where the payment has an earlier period's hours, the employer pays in arrears, and newer ones are for the next payday.
  const from = hoursPeriod?.start ?? used?.start;
  const isForNextPayday = (one: EnteredHours) =>
    hourLines && from !== undefined && one.start >= from && !isDueBy(paymentDate, one, facts);

  return entered.filter((one) => {
    // The employer has corrected the imported hours since, unless the user did.
    if (isOwn(one)) return !isPaid(one) && !(hourLines && linesEdited);
    return hoursBefore(one, facts) !== one.hours && !isForNextPayday(one);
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
 * What the buttons would have settled, if somebody has typed their sum: the hours that the employer entered for this payday, and all late
 * ones.
 */
export function typedLateHours(
  pay: RowOnPayday,
  facts: Facts,
  entered: readonly EnteredHours[],
): SettledAdvice[] {
  const { row, paymentDate } = pay;
  const own = entered.find((one) =>
    row.hourLines ? one.importId === row.timesheetImportId : paysSameDays(row, one, paymentDate),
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
