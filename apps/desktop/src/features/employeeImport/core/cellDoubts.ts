/** Signs that the cells of a staff list don't mean what they seem to. */
import type { ImportField } from "./fields.ts";
import { dayPartOf } from "./readDay.ts";
import type { ImportTable } from "./table.ts";

type PlacedField = Pick<ImportField, "key" | "type"> & { column: number };

/** If some dates of the file can only be month first: the columns of dates, except those that are plainly day first. */
export function monthFirstColumns<Column extends PlacedField>(
  { rows }: ImportTable,
  columns: readonly Column[],
): Column[] {
  const dates = columns
    .filter(({ type }) => type === "date")
    .map((column) => ({
      column,
      parts: new Set(rows.map((row) => dayPartOf(row[column.column] ?? ""))),
    }));
  if (!dates.some(({ parts }) => parts.has("second"))) return [];
  return dates
    .filter(({ parts }) => parts.has("second") || !parts.has("first"))
    .map(({ column }) => column);
}

const THOUSANDS = /^£?\s*[1-9]\d{0,2}$/u;
const REST_OF_AMOUNT = /^\d{3}(?:\.\d+)?$/u;

const LEAVERS = /\bleavers?\b|\bleft\b|\bformer\b|\bayrıl/iu;

export const namesLeavers = (heading: string) => LEAVERS.test(heading);

/** For each person's row, the row with a single cell above it: "Kitchen", "Leavers" or "On maternity leave". */
export function headingsAbove(rows: readonly string[][]): (string | undefined)[] {
  let heading: string | undefined;
  return rows.map((cells) => {
    const [only = "", ...others] = cells.filter((cell) => cell.trim() !== "");
    if (others.length > 0) return heading;
    heading = only.trim() || undefined;
    return undefined;
  });
}

/** True if the row has a cell too many: 28,800.00 without quotes gives "28" and "800.00". */
export function hasMovedCells(
  { headers, rows }: ImportTable,
  row: number,
  columns: readonly PlacedField[],
): boolean {
  const cells = rows[row] ?? [];
  if (cells.length <= headers.length) return false;
  // Some programs end each row with a separator, so an empty cell too many says nothing by itself.
  const isSplit = columns.some(
    ({ key, column }) =>
      (key === "fixedSalary" || key === "hourlyPrice") &&
      THOUSANDS.test(cells[column] ?? "") &&
      REST_OF_AMOUNT.test(cells[column + 1] ?? ""),
  );
  return isSplit || cells.slice(headers.length).some(Boolean);
}
