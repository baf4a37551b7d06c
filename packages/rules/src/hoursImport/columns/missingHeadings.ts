/** Lists without headings, or with a title in their place, and other files with columns that have no heading. */
import type { ImportCell, ImportCells } from "@quorvex/contracts/hoursImport";
import { isBlank, isNumber } from "../cells/cellValues.ts";
import { guessMapping } from "../words/guessMapping.ts";
import { letteredColumn } from "../cells/headers.ts";
import { COUNTS, hasIdColumn, hasNameColumn, withCornerNamed } from "./idColumn.ts";
import { nameKey } from "../people/matchEmployees.ts";
import { possibleNames } from "../people/namedPeople.ts";

/** A list without headings begins with a person, who has a number: then a title can be the header row, or 0 stands for none. */
export function headerRowAbove(
  headerRow: number,
  rows: readonly ImportCells[],
  employees: Parameters<typeof possibleNames>[0],
): number {
  const names = possibleNames(employees);
  // "May 2026" above the days is nobody.
  const isName = (cell: ImportCell) =>
    !/\d/u.test(String(cell)) && names.has(nameKey(String(cell ?? "")));
  const isPerson = (cells: ImportCells = []) => cells.some(isName) && cells.some(isNumber);
  if (!isPerson(rows[headerRow - 1])) return headerRow;
  const above = rows.slice(0, rows.findIndex(isPerson));
  return above.findLastIndex((cells) => !cells.every(isBlank)) + 1;
}

/** In characters. Titles and remarks are shorter, and some longer texts take minutes to read. */
const LONGEST_TEXT = 200;

/** Only whole words: "27/12/2026" isn't in 2020. */
function cutText(cell: ImportCell): ImportCell {
  if (typeof cell !== "string" || cell.length <= LONGEST_TEXT) return cell;
  const end = cell.slice(0, LONGEST_TEXT + 1).lastIndexOf(" ");
  return end > 0 ? cell.slice(0, end) : null;
}

/** What stands above the headings. "December hours" alone in the header row is a title, too. */
export function linesAbove(rows: readonly ImportCells[], headerRow = 1): readonly ImportCells[] {
  const headings = rows[headerRow - 1]?.filter((cell) => !isBlank(cell)) ?? [];
  return rows
    .slice(0, headings.length > 1 ? headerRow - 1 : headerRow)
    .map((cells) => cells.map(cutText));
}

/** Every column of a list with one heading or none can be chosen. */
function withColumnsNamed(headings: readonly string[], rows: readonly ImportCells[]): string[] {
  const width = Math.max(headings.length, ...rows.map((cells) => cells.length));
  const columns = Array.from({ length: width }, (_, index) => rows.map((cells) => cells[index]));
  const [title = ""] = headings;
  const numbersAt = columns.flatMap((cells, index) => (cells.some(isNumber) ? index : []));
  const titleAt = numbersAt.length === 1 ? numbersAt[0] : undefined;
  // "December hours" in the first column can be a title: it is the heading of the only numbers.
  const own = COUNTS.test(title)
    ? columns.map((_, index) => (index === titleAt ? title : ""))
    : headings;
  return columns.map((cells, index) => {
    const heading = own[index] ?? "";
    return heading.trim() === "" && !cells.every(isBlank) ? letteredColumn(index) : heading;
  });
}

/** A column without a heading can't be chosen, so the corner of a timesheet, or each column of a list, becomes "Column A". */
export function withMissingHeadings(
  headings: readonly string[],
  rows: readonly ImportCells[],
): string[] {
  const guessed = guessMapping(headings);
  if (hasIdColumn(guessed) || hasNameColumn(guessed)) return [...headings];
  const isList = headings.filter((heading) => heading.trim() !== "").length < 2;
  return isList ? withColumnsNamed(headings, rows) : withCornerNamed(headings, rows);
}
