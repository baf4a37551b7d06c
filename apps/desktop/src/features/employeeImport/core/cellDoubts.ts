/** Signs that the cells of a staff list don't mean what they seem to. */
import { amount } from "./coerce.ts";
import type { ImportField } from "./fields.ts";
import { _norm } from "./headers.ts";
import { dayPartOf } from "./readDay.ts";
import { isSurelyName } from "./splitName.ts";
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

/** In percent. No pension scheme has more. */
const HIGHEST_CONTRIBUTION = 40;

/**
 * Contributions such as 95, and 6.71 and 10.50, which differ from person to person, are pounds. A rate of 28.68 is that of
 * everybody.
 */
function arePounds(cells: readonly string[]): boolean {
  const numbers = new Set(cells.map(Number).filter((number) => number > 0));
  if ([...numbers].some((number) => number > HIGHEST_CONTRIBUTION)) return true;
  const hasOddPence = cells.some((cell) => /\.(?!25$|75$)\d[1-9]$/u.test(cell));
  return numbers.size > 1 && hasOddPence && ![...numbers].some(Number.isInteger);
}

/** The columns of pension contributions whose numbers are pounds, and no rates. */
export function columnsInPounds(
  { headers, rows, textRows = rows }: ImportTable,
  columns: readonly PlacedField[],
): Set<number> {
  const found = columns.filter(({ type, column }) => {
    const isRate = type === "percent" || type === "pension";
    if (!isRate || /%|percent|\brate\b/iu.test(headers[column] ?? "")) return false;
    const texts = textRows.map((row) => row[column]?.trim() ?? "");
    if (texts.some((text) => text.includes("%"))) return false;
    return texts.some((text) => text.startsWith("£")) || arePounds(texts);
  });
  return new Set(found.map(({ column }) => column));
}

const THOUSANDS = /^£?\s*[1-9]\d{0,2}$/u;
const REST_OF_AMOUNT = /^\d{3}(?:\.\d+)?$/u;
/** A column without a heading has its number. */
const HAS_TEXTS = /^\d+$|note|comment|remark/u;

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

/** To a spreadsheet, this number is a day in 1954. */
const FIRST_DAY = 20_000;

/** True for small numbers, which are no dates: a spreadsheet would show 8 as 8 January 1900. */
export function isColumnOfCounts(rows: readonly string[][], column: number): boolean {
  const cells = rows.flatMap((row) => row[column]?.trim() || []);
  return cells.length > 0 && cells.every((cell) => (amount(cell) ?? Infinity) < FIRST_DAY);
}

const HOW_OFTEN = /(?<!\p{L})(?:(?:4|four)[ -]?)?(?:week|month|fortnight)ly(?!\p{L})/giu;

/** "Weekly paid drivers" says how often the people below it are paid. */
export function frequencyInHeading(heading = ""): string | undefined {
  const [said, another] = heading.match(HOW_OFTEN) ?? [];
  return another ? undefined : said;
}

/** True for the row that adds up those above it. */
export const isTotal = (cells: readonly string[]) =>
  cells.some((cell) => /^(?:grand |sub-?)?totals?\b|^toplam/iu.test(cell));

/** A name and two details. */
const FEWEST_CELLS = 3;

/** By row: true for such a heading. In a list of names and little else, a person may have only one cell, too. */
export function areHeadings(rows: readonly string[][]): boolean[] {
  const filled = rows.map((cells) => cells.filter((cell) => cell.trim() !== ""));
  const others = filled.filter(({ length }) => length > 1);
  const hasDetails =
    others.filter(({ length }) => length >= FEWEST_CELLS).length * 2 > others.length;
  const lastPerson = filled.findLastIndex(({ length }) => length > 1);
  return filled.map(
    (cells, row) =>
      hasDetails && row < lastPerson && cells.length === 1 && !isSurelyName(cells[0] ?? ""),
  );
}

/** True if the row has a cell too many: 28,800.00 without quotes gives "28" and "800.00". */
export function hasMovedCells(
  { headers, rows }: ImportTable,
  row: number,
  columns: readonly PlacedField[],
): boolean {
  const cells = rows[row] ?? [];
  const isLonger = cells.length > headers.length;
  // Some programs end each row with a separator, so an empty cell too many says nothing by itself.
  const isSplit = columns.some(
    ({ key, column }) =>
      (key === "fixedSalary" || (key === "hourlyPrice" && isLonger)) &&
      THOUSANDS.test(cells[column] ?? "") &&
      REST_OF_AMOUNT.test(cells[column + 1] ?? "") &&
      // The headings may end with a separator, too, and the row may leave out its last cells.
      (isLonger || HAS_TEXTS.test(_norm(headers[column + 1]))),
  );
  return isSplit || cells.slice(headers.length).some(Boolean);
}
