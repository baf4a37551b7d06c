/** What the user should look at again in a row, although it can be read. */
import { bareName } from "./absences.ts";
import type { Column } from "./cellValue.ts";
import { wordsAndDay } from "./coerce.ts";
import type { FieldKey } from "./fields.ts";
import { columnOf, hasOneNameColumn, type MatchedTable } from "./matchedTable.ts";
import { dayPartOf } from "./readDay.ts";
import { areLongHours, areShortHours, periodInHeading } from "./readHours.ts";
import { isPaidByHour, payCellAt, saysPayPeriod } from "./readPay.ts";
import type { Payload, ReadTable } from "./rowValues.ts";
import { isOddAmong, splitName } from "./splitName.ts";

/** What is doubtful if the names stand in one column: where the surname begins, or which of two names it is. */
export function nameDoubt(
  table: ReadTable,
  row: number,
  { lastName }: Payload,
): "begins" | "order" | undefined {
  if (!hasOneNameColumn(table) || !lastName) return undefined;
  const name = bareName(table.rows[row]?.[columnOf(table.headers, table.matches.lastName)] ?? "");
  if (splitName(name) === undefined) return "begins";
  return isOddAmong(name, table.usualOrder, table.nameOrder) ? "order" : undefined;
}

/** The dates that can be read day first and month first. `columns` are those that seem to write the month first. */
export function datesInDoubt(
  { rows, corrections }: MatchedTable,
  row: number,
  columns: readonly Column[],
): FieldKey[] {
  const inDoubt = columns.filter(({ key, column }) => {
    const isTyped = corrections?.get(row)?.[key] !== undefined;
    return !isTyped && dayPartOf(rows[row]?.[column] ?? "") === "either";
  });
  return inDoubt.map(({ key }) => key);
}

export function hasPayUnit(table: MatchedTable, row: number) {
  const { headers, matches, corrections } = table;
  return (["fixedSalary", "hourlyPrice"] as const).some((key) =>
    saysPayPeriod(
      corrections?.get(row)?.[key] ?? payCellAt(table, row, columnOf(headers, matches[key])),
    ),
  );
}

export function hasDoubtfulHours(
  { headers, rows, matches, corrections }: MatchedTable,
  row: number,
  payload: Payload,
  most: number,
): boolean {
  const { hoursTotal: header = "" } = matches;
  const hours = Number(rows[row]?.[columnOf(headers, header)]);
  // Otherwise they were calculated from those of a week.
  const isTyped = corrections?.get(row)?.hoursTotal !== undefined;
  if (isTyped || !isPaidByHour(payload)) return false;
  // More than a week has, and nothing says of which period they are.
  const inColumn = Number(rows[row]?.[columnOf(headers, matches.hoursBand)]);
  if (inColumn > 0 && payload.hoursTotal === undefined && payload.payrollType) return true;
  if (areLongHours(payload.hoursTotal, payload.payrollType)) return true;
  return (
    hours > 0 &&
    payload.hoursTotal === hours &&
    periodInHeading(header) === undefined &&
    areShortHours(header, { hours, most }, payload.payrollType)
  );
}

/** True if the file has the hours of a week, and those of a month are calculated from them as if somebody worked all year. */
export function hasHoursOfWeek(
  { headers, rows, matches, corrections }: MatchedTable,
  row: number,
  { hoursTotal }: Payload,
): boolean {
  const isTyped = corrections?.get(row)?.hoursTotal !== undefined;
  const inFile = [matches.hoursTotal, matches.hoursBand].map((header) =>
    Number.parseFloat(rows[row]?.[columnOf(headers, header)] ?? ""),
  );
  return !isTyped && inFile.some((hours) => hours > 0 && Number(hoursTotal) > hours);
}

export function hasUnreadRates({ headers, rows, matches, corrections }: MatchedTable, row: number) {
  const cell = rows[row]?.[columnOf(headers, matches.workplacePension)] ?? "";
  const isRate = /\d/u.test(cell) && wordsAndDay(cell).day === null;
  return corrections?.get(row)?.workplacePension === "opt-in" && isRate;
}
