/** Hours as files write them: "37,5", "37½", "37:30", "37h 30" and, if the user says that these are minutes, "37.30". */
import { withDecimals } from "@quorvex/rules/hoursImport/cells/cellValues";
import { amount } from "./coerce.ts";
import type { FieldKey } from "./fields.ts";
import type { MatchedTable } from "./matchedTable.ts";
import { hoursAndRemark, MOST_WEEKLY_HOURS, periodInCell } from "./readHours.ts";
import { isUnitOfHours } from "./readPay.ts";

const FIELDS: readonly FieldKey[] = ["hoursBand", "hoursTotal"];
const CLOCK = /^(\d{1,3})\s*(?::|h(?:(?:ou)?rs?)?\s*)([0-5]\d)(?::00|\s*m(?:ins?)?)?$/iu;
const DECIMAL = /^(\d{1,3})[.,](\d{1,2})$/u;

const columnsOf = ({ headers, matches }: MatchedTable) =>
  FIELDS.map((key) => headers.indexOf(matches[key] ?? "")).filter((column) => column >= 0);

/** A spreadsheet stores 37.30 as 37.3. */
const minutesIn = (cell: string) => Number(DECIMAL.exec(cell.trim())?.[2]?.padEnd(2, "0") ?? 0);

/** Turns "37:30" into "37.5". Any other text only loses its unit. */
export function decimalHours(written: string, areMinutes = false): string {
  const cell = withDecimals(hoursAndRemark(written).hours).trim();
  const found = CLOCK.exec(cell) ?? (areMinutes ? DECIMAL.exec(cell) : null);
  const [, hours, minutes = ""] = found ?? [];
  if (hours) return String(Number(hours) + Number(minutes.padEnd(2, "0")) / 60);
  return cell.replace(DECIMAL, "$1.$2");
}

/** The column of hours whose decimals may all be minutes, as in "22.30" beside "37.30", with the first such cell. */
export function unclearHours(table: MatchedTable): { header: string; cell: string } | undefined {
  const { headers, rows, textRows = rows } = table;
  const column = columnsOf(table).find((one) => {
    const minutes = new Set(rows.map((row) => minutesIn(row[one] ?? "")));
    return (
      minutes.size > (minutes.has(0) ? 1 : 0) &&
      [...minutes].every((few) => few < 60 && few % 15 === 0)
    );
  });
  if (column === undefined) return undefined;
  const first = rows.findIndex((row) => minutesIn(row[column] ?? "") > 0);
  return { header: headers[column] ?? "", cell: textRows[first]?.[column] ?? "" };
}

/**
 * The column "Per" behind the hours, if it is theirs: some hours are too many for a week, or the pay can't have that unit.
 * Otherwise it is -1.
 */
export function hoursUnitColumn(table: MatchedTable, column: number): number {
  const { headers, rows, matches } = table;
  const unit = column + 1;
  if (column < 0 || !/^(?:per|unit)$/iu.test(headers[unit] ?? "")) return -1;
  const pay = [matches.fixedSalary, matches.hourlyPrice].map((header = "") =>
    headers.indexOf(header),
  );
  const areTheirs = rows.some((cells, row) => {
    const period = periodInCell(`1 (${cells[unit] ?? ""})`);
    const isLong = period !== "W1" && (amount(cells[column] ?? "") ?? 0) > MOST_WEEKLY_HOURS;
    const amounts = pay.map((one) => amount(cells[one] ?? "") ?? 0).filter((pounds) => pounds > 0);
    const isNotOfPay = amounts.some((pounds) => isUnitOfHours(table, row, unit, pounds));
    return period !== undefined && (isLong || isNotOfPay);
  });
  return areTheirs ? unit : -1;
}

/** The table with 37.5 in place of 37:30. */
export function withDecimalHours<Rows extends MatchedTable>(table: Rows): Rows {
  const { rows, textRows = rows, areMinutes } = table;
  const columns = columnsOf(table);
  if (columns.length === 0) return table;
  const units = new Map(columns.map((column) => [column, hoursUnitColumn(table, column)]));
  /** "80" beside "fortnight" below "Per". */
  const withUnit = (cell: string, column: number, row: number) => {
    const unit = rows[row]?.[units.get(column) ?? -1]?.trim() ?? "";
    return cell && periodInCell(`1 (${unit})`) ? `${cell} (${unit})` : cell;
  };
  return {
    ...table,
    textRows: textRows.map((row, index) =>
      row.map((cell, column) => withUnit(cell, column, index)),
    ),
    rows: rows.map((row) =>
      row.map((cell, column) => (columns.includes(column) ? decimalHours(cell, areMinutes) : cell)),
    ),
  };
}
