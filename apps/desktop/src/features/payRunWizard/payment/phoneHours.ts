/** Hours that the employer entered on the phone, beside what the run pays. */
import type { Json } from "@quorvex/contracts/api/route";
import type { MobileHours, MobileHoursAnswer } from "@quorvex/contracts/api/timesheetImports";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { linesTotals } from "@quorvex/rules/hours/hourLines";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import { toPenny } from "@quorvex/rules/money/pounds";
import { coveredBy, payrollOf } from "@quorvex/rules/statutory/paidPeriods";
import type { RowWithUsual } from "./followRecord.ts";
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

/** The earlier payment that had the hours of these days. */
export function payerOf({ start, end }: EnteredHours, facts: Facts): Earlier | undefined {
  const payrolls = ordinaryPayrolls(facts);
  return (
    payrolls.find(({ settledHours = [] }) =>
      settledHours.some(({ periodStart }) => periodStart === start),
    ) ??
    payrolls.find(
      (paid) =>
        !paid.settledHours?.length &&
        areSameWeeks(paid.hoursPeriod ?? coveredBy(paid), { start, end }),
    )
  );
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

/**
 * The entered hours that the payment leaves out. Where it pays an earlier period's hours, the employer pays in
 * arrears, and the newer hours are for the next payday.
 */
export function unusedHours(
  { row, usual }: RowWithUsual,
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
  return entered.filter((one) => {
    // Imported hours can be the same as those of another period, and so can the usual ones.
    const isLate = isUsual && facts !== undefined && wasPaidByTheHour(one, facts);
    const isOwn = row.hourLines ? one === used || areSameWeeks(row.hoursPeriod, one) : !isLate;
    const isSame = [row.workingHours ?? 0, workedHoursOf(row)].includes(one.hours);
    if (isOwn && isSame) return false;
    if (!row.hourLines) return true;
    // The employer has corrected the hours since, unless the user did.
    if (isOwn) return !row.linesEdited;
    if (facts && payerOf(one, facts)?.workingHours === one.hours) return false;
    return from === undefined || one.start < from;
  });
}
