/** Hours that a file writes with their minutes: "37:30", "37h 30" and, if the user says so, "37.30". */
import type { FieldKey, Matches } from "./fields.ts";
import { hoursAndRemark } from "./readPay.ts";
import type { ImportTable } from "./table.ts";

type Table = ImportTable & { matches: Matches };

const FIELDS: readonly FieldKey[] = ["hoursBand", "hoursTotal"];
const CLOCK = /^(\d{1,3})\s*(?::|h(?:(?:ou)?rs?)?\s*)([0-5]\d)(?:\s*m(?:ins?)?)?$/iu;
const DECIMAL = /^(\d{1,3})\.(\d{1,2})$/u;

const FRACTIONS: Readonly<Record<string, string>> = { "¼": ".25", "½": ".5", "¾": ".75" };
/** "37½" is 37.5. */
const withoutFraction = (cell: string) =>
  cell.replace(/(?<=\d)\s*([¼½¾])/u, (_, sign: string) => FRACTIONS[sign] ?? sign);

const columnsOf = ({ headers, matches }: Table) =>
  FIELDS.map((key) => headers.indexOf(matches[key] ?? "")).filter((column) => column >= 0);

/** A spreadsheet stores 37.30 as 37.3. */
const minutesIn = (cell: string) => Number(DECIMAL.exec(cell.trim())?.[2]?.padEnd(2, "0") ?? 0);

/** The column of hours whose decimals may all be minutes, as in "22.30" beside "37.30", with the first such cell. */
export function unclearHours(table: Table): { header: string; cell: string } | undefined {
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

/** The table with 37.5 in place of 37:30. */
export function withDecimalHours<Rows extends Table & { areMinutes?: boolean }>(table: Rows): Rows {
  const { rows, textRows = rows, areMinutes = false } = table;
  const columns = columnsOf(table);
  const decimal = (written: string) => {
    const cell = withoutFraction(hoursAndRemark(written).hours);
    const found = CLOCK.exec(cell.trim()) ?? (areMinutes ? DECIMAL.exec(cell.trim()) : null);
    const [, hours, minutes = ""] = found ?? [];
    return hours ? String(Number(hours) + Number(minutes.padEnd(2, "0")) / 60) : cell;
  };
  if (columns.length === 0) return table;
  return {
    ...table,
    textRows,
    rows: rows.map((row) =>
      row.map((cell, column) => (columns.includes(column) ? decimal(cell) : cell)),
    ),
  };
}
