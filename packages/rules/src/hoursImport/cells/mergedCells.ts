/**
 * Cells that are merged over several rows of a workbook. Only the first of the rows holds the value, but people read it as
 * the value of each: a name beside five days, or one pension rate beside four people.
 */
import type {
  FileCell,
  FileCells,
  ImportCell,
  ImportCells,
  MergedCell,
  RowMarks,
} from "@quorvex/contracts/hoursImport";
import { isNumber } from "./cellValues.ts";

/** As the spreadsheet library gives it: start and end, row and column, from 0. */
export interface MergedRange {
  s: { r: number; c: number };
  e: { r: number; c: number };
}

export interface SharedCell {
  column: number;
  /** The rows that have a cell of their own beside it. */
  rows: number[];
}

/**
 * The cells that several rows share. A row that holds nothing else is only the height of the row above. Ranges of a
 * damaged file may overlap: each cell is looked at once.
 */
export function sharedCells<Cell>(
  rows: readonly (readonly Cell[] | undefined)[],
  ranges: readonly MergedRange[],
  isFilled: (cell: Cell | undefined) => boolean,
): SharedCell[] {
  const covered = new Map<number, Set<number>>();
  const nextFree = new Map<number, number>();
  const tall: MergedRange[] = [];
  for (const range of ranges.toSorted((a, b) => a.s.r - b.s.r)) {
    const { s: start, e: end } = range;
    const last = Math.min(end.r, rows.length - 1);
    if (last <= start.r || start.r < (nextFree.get(start.c) ?? 0)) continue;
    if (!isFilled(rows[start.r]?.[start.c])) continue;
    nextFree.set(start.c, last + 1);
    tall.push({ s: start, e: { r: last, c: end.c } });
    for (let row = start.r + 1; row <= last; row += 1) {
      const columns = covered.get(row) ?? new Set();
      covered.set(row, columns.add(start.c));
    }
  }
  const hasOwn = (row: number) =>
    rows[row]?.some((cell, column) => isFilled(cell) && !covered.get(row)?.has(column)) ?? false;
  return tall.flatMap(({ s: { r: first, c: column }, e: end }) => {
    const length = end.r - first + 1;
    const sharing = Array.from({ length }, (_, index) => first + index).filter(hasOwn);
    return sharing.length > 1 ? { column, rows: sharing } : [];
  });
}

const MOST_HEADING_ROWS = 4;

/**
 * The headings of each column, if they take more than the row `first` (from 0): "Hours" is merged above "Mon" and "Tue", and
 * "Name" over both rows. Then they are "Name", "Hours Mon" and "Hours Tue". `rows` has the text of a merged cell in each of
 * its rows.
 */
export function tallHeadings(
  rows: readonly (readonly string[])[],
  ranges: readonly MergedRange[],
  first: number,
): { last: number; headings: string[] } | null {
  const end = first + MOST_HEADING_ROWS;
  const merged = ranges.filter(({ s }) => s.r >= first && s.r < end);
  const textAt = (row: number, column: number) => rows[row]?.[column] ?? "";
  const rangeAt = (row: number, column: number) =>
    merged.find(({ s, e }) => s.r <= row && e.r >= row && s.c <= column && e.c >= column);
  /** "Wk 1", "Wk 2" and "x1.5" above the first numbers. People's rows hold numbers, or one word twice: "off". */
  function headsNumbers(row: number, columns: readonly number[]): boolean {
    const texts = (rows[row] ?? []).filter(Boolean);
    return (
      new Set(texts).size === texts.length &&
      !texts.some(isNumber) &&
      columns.filter((column) => isNumber(textAt(row + 1, column))).length > 1
    );
  }
  /** True if the texts of the next row belong to the headings of this one. */
  function goesOn(row: number): boolean {
    const below = (rows[row + 1] ?? []).flatMap((text, column) => (text ? column : []));
    const belonging = below.filter((column) => rangeAt(row, column));
    const others = below.filter((column) => !belonging.includes(column) && textAt(row, column));
    if (belonging.length === 0 || others.length === 0) return belonging.length > 0;
    return others[0] !== below[0] && headsNumbers(row + 1, belonging);
  }
  let last = first;
  while (last + 1 < end && goesOn(last)) last += 1;
  if (last === first) return null;
  const taken = Array.from({ length: last - first + 1 }, (_, index) => first + index);
  const headings = Array.from({ length: Math.max(...taken.map((row) => rows[row]?.length ?? 0)) });
  return {
    last,
    headings: headings.map((_, column) => {
      const texts = taken.map(
        (row) => textAt(row, column) || textAt(row, rangeAt(row, column)?.s.c ?? column),
      );
      return [...new Set(texts)].filter(Boolean).join(" ");
    }),
  };
}

function isPlain(cell: FileCell | undefined): cell is ImportCell | undefined {
  return typeof cell !== "object" || cell === null;
}

export function isMerged(cell: FileCell | undefined): cell is MergedCell {
  return !isPlain(cell) && "merged" in cell;
}

export function marksOf(cells: FileCells): RowMarks {
  const last = cells.at(-1);
  return isPlain(last) || isMerged(last) ? {} : last;
}

export function plainCell(cell: FileCell | undefined): ImportCell {
  if (isPlain(cell)) return cell ?? null;
  return isMerged(cell) ? cell.merged : null;
}

export function plainCells(cells: FileCells): ImportCells {
  if (cells.every(isPlain)) return cells as ImportCells;
  return cells.filter((cell) => isPlain(cell) || isMerged(cell)).map(plainCell);
}
