import * as XLSX from "@e965/xlsx";
import type { FileCell, ImportCell, RowMarks } from "@quorvex/contracts/hoursImport";
import { addDays } from "@quorvex/rules/calendar/days";
import { pence } from "@quorvex/rules/hours/hourLinesPence";
import {
  type MergedRange,
  plainCell,
  plainCells,
  sharedCells,
  tallHeadings,
} from "@quorvex/rules/hoursImport/cells/mergedCells";
import { monthIn } from "@quorvex/rules/hoursImport/words/olderDates";
import {
  crossedOutRows,
  notesOn,
  withHiddenNamed,
} from "@quorvex/rules/hoursImport/cells/sheetMarks";
import { detectHeaderRow, looksLikeHours } from "@quorvex/rules/hoursImport/columns/suggestMapping";
import { zipSync } from "fflate";
import { headersOf } from "../headerSignature.ts";
import { TimesheetError } from "../refusals.ts";
import { emptyRowsOf } from "./hiddenRows.ts";
import {
  MAX_CELL_CHARS,
  MAX_COLS,
  MAX_ROWS,
  MAX_SHEET_NAME_CHARS,
  type ReadingLimits,
} from "./limits.ts";
import { type Cells, checkTable, type FileToRead, hasRows, type Table } from "./table.ts";
import { nameUnsolved } from "./unsolvedFormulas.ts";
import { workbookParts } from "./workbookParts.ts";

/** A cell's type, stored value and number format. */
export type SheetCell = Pick<XLSX.CellObject, "t" | "v" | "z">;

const HEADINGS_LOOKED_AT = 20;
const SECONDS_IN_DAY = 86_400;
/**
 * The epoch of date serials. Workbooks in the 1904 date system (old Macs) count from four years and a day
 * later.
 */
const DAY_0 = "1899-12-30";
const DAYS_TO_1904 = 1_462;
/** 1 January 1901. A smaller serial is a duration, which may exceed a day. */
const FIRST_DATE = 367;
const LAST_DATE = 2_958_465;

const formats = XLSX.SSF as { is_date(format: string): boolean };
const datesByFormat = new Map<string, boolean>();

function showsDate(format: string): boolean {
  const known = datesByFormat.get(format);
  if (known !== undefined) return known;
  const isDate = formats.is_date(format);
  datesByFormat.set(format, isDate);
  return isDate;
}

/** Languages, colours and the like in brackets, and spaces as wide as a character. */
const NOT_SHOWN = /\[\$-[^\]]*\]|\[[^$][^\]]*\]|_.|\*./gu;
const unitsByFormat = new Map<string, string>();

/** Whatever else a spreadsheet writes behind a number, such as "hrs", "mins" or "(PT)", belongs to its column. */
const NOT_HOURS = /^(?:days?|jobs?|km|miles?|nights?|sessions?|shifts?|visits?|weeks?)$/iu;

/** "£" if the spreadsheet shows a number as money, or "days" behind a number of them. */
function unitOf(format: string): string {
  const known = unitsByFormat.get(format);
  if (known !== undefined) return known;
  const shown = (format.split(";")[0] ?? "").replaceAll(NOT_SHOWN, "").replaceAll(/["\\]/gu, "");
  const behind = /[#0?]([^#0?]*)$/u.exec(shown)?.[1]?.trim() ?? "";
  // Files also have the dollar for the currency of the country.
  const isMoney = /[£$]/u.test(shown) && !shown.includes("€");
  const unit = isMoney ? "£" : NOT_HOURS.test(behind) ? behind : "";
  unitsByFormat.set(format, unit);
  return unit;
}

function withUnit(value: number, format: string): ImportCell {
  const unit = unitOf(format);
  if (unit === "£") return `£${(pence(value) ?? 0) / 100}`;
  return unit ? `${Number(value.toFixed(4))} ${unit}` : value;
}

function twoDigits(value: number): string {
  return String(value).padStart(2, "0");
}

/** The text for a cell without a valid value, so that it is reported where hours or a date are expected. */
const NO_VALUE = "#ERROR";

/** "HH:mm" for a time or a length of time, else the day, with its time unless it is midnight. */
function dateText(serial: number, is1904: boolean): string {
  // Round to the second first: 09:30 is stored as slightly less.
  const seconds = Math.round(serial * SECONDS_IN_DAY);
  const days = Math.floor(seconds / SECONDS_IN_DAY);
  if (seconds < 0 || days > LAST_DATE) return NO_VALUE;
  const isTime = days < FIRST_DATE;
  const minutes = Math.floor((isTime ? seconds : seconds % SECONDS_IN_DAY) / 60);
  const time = `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
  if (isTime) return time;
  const day = addDays(DAY_0, days + (is1904 ? DAYS_TO_1904 : 0));
  return minutes > 0 ? `${day} ${time}` : day;
}

export function excelCell(cell: SheetCell | undefined, is1904 = false): ImportCell {
  const { t: type, v: value, z: format = "General" } = cell ?? {};
  if (value === undefined || value === null) return null;
  // An error cell's numeric value is its error code.
  if (type === "e") return NO_VALUE;
  if (typeof value === "number" && showsDate(String(format))) return dateText(value, is1904);
  if (typeof value === "number") return withUnit(value, String(format));
  if (typeof value === "boolean") return value;
  return String(value).trim() || null;
}

function setCell(cells: Cells = [], column: number, value: FileCell): void {
  while (cells.length < column) cells.push(null);
  cells[column] = value;
}

/** Moves headings that take several rows to the last of them: every row keeps its number. */
function withHeadingsInOneRow(rows: Cells[], ranges: readonly MergedRange[]): Cells[] {
  const top = rows.slice(0, HEADINGS_LOOKED_AT).map(plainCells);
  const first = detectHeaderRow(top) - 1;
  const tall = tallHeadings(top.map(headersOf), ranges, first);
  if (!tall) return rows;
  return rows.map((cells, row) => {
    if (row === tall.last) return tall.headings.map((heading) => heading || null);
    return row >= first && row < tall.last ? [] : cells;
  });
}

/** Reads at most one row and one column over the limits, which is enough to refuse the sheet. */
function rowsOf(sheet: XLSX.WorkSheet, is1904: boolean): Cells[] {
  const data: (SheetCell | undefined)[][] = sheet["!data"] ?? [];
  const length = Math.min(data.length, MAX_ROWS + 2);
  const rows: Cells[] = Array.from({ length }, (_, row) =>
    Array.from({ length: Math.min(data[row]?.length ?? 0, MAX_COLS + 1) }, (__, column) =>
      excelCell(data[row]?.[column], is1904),
    ),
  );
  const ranges = sheet["!merges"] ?? [];
  const isFilled = (cell: FileCell | undefined) => cell !== null && cell !== undefined;
  for (const { column, rows: sharing } of sharedCells(rows, ranges, isFilled)) {
    const merged = plainCell(rows[sharing[0] ?? 0]?.[column]);
    for (const row of sharing) setCell(rows[row], column, { merged });
  }
  return ranges.length > 0 ? withHeadingsInOneRow(rows, ranges) : rows;
}

function unreadable(): TimesheetError {
  return new TimesheetError("TIMESHEET_PARSE", { reason: "XLSX" });
}

/** Other programs than Excel can write longer names, also several that begin alike. */
function shortNames(names: readonly string[]): string[] {
  const used = new Set<string>();
  return names.map((name, index) => {
    const short = name.slice(0, MAX_SHEET_NAME_CHARS);
    const number = ` (${index + 1})`;
    const own = used.has(short) ? short.slice(0, -number.length) + number : short;
    used.add(own);
    return own;
  });
}

/** A sheet with a long name is found only by its place. */
function readWorkbook(
  bytes: Buffer,
  wanted: Pick<XLSX.ParsingOptions, "sheets" | "sheetRows" | "cellStyles">,
): XLSX.WorkBook {
  try {
    // Formulas are never worked out: the values are those that the spreadsheet saved.
    const book = XLSX.read(bytes, {
      type: "buffer",
      dense: true,
      ...wanted,
      cellFormula: false,
      cellHTML: false,
      cellText: false,
      cellNF: true,
    });
    const names = shortNames(book.SheetNames);
    const shortOf = new Map(book.SheetNames.map((name, index) => [name, names[index] ?? name]));
    const sheets = Object.entries(book.Sheets).map(
      ([name, sheet]) => [shortOf.get(name) ?? name, sheet] as const,
    );
    return { ...book, SheetNames: names, Sheets: Object.fromEntries(sheets) };
  } catch {
    throw unreadable();
  }
}

const MOST_OTHER_SHEETS = 20;
const ROWS_LOOKED_AT = 20;

/** Which of the sheets have hours too. Their first rows tell, as may the headings of the sheet that is read. */
function otherHours(
  bytes: Buffer,
  { SheetNames: names }: XLSX.WorkBook,
  sheets: readonly string[],
  headings: readonly string[],
): string[] {
  const others = sheets.slice(0, MOST_OTHER_SHEETS);
  if (others.length === 0) return [];
  const places = others.map((name) => names.indexOf(name));
  const book = readWorkbook(bytes, { sheets: places, sheetRows: ROWS_LOOKED_AT });
  return others.filter((name) => {
    const sheet = book.Sheets[name];
    return sheet !== undefined && looksLikeHours(rowsOf(sheet, false).map(plainCells), headings);
  });
}

/** People hide last month's copy, or the lists that a form needs. */
function visibleSheets({ SheetNames: names, Workbook }: XLSX.WorkBook): string[] {
  const visible = names.filter((_, index) => !Workbook?.Sheets?.[index]?.Hidden);
  return visible.length > 0 ? visible : names;
}

type MonthOf = (sheet: string) => string | null;

/** The sheet of the month that is paid comes first. Those of other months come last, because they may have been paid. */
function inOrder(sheets: readonly string[], monthOf: MonthOf, paid: string): string[] {
  const ofPaid = sheets.filter((sheet) => monthOf(sheet) === paid);
  const undated = sheets.filter((sheet) => monthOf(sheet) === null);
  const latestFirst = sheets
    .filter((sheet) => (monthOf(sheet) ?? paid) < paid)
    .toSorted((a, b) => String(monthOf(b)).localeCompare(String(monthOf(a))));
  return [...new Set([...ofPaid, ...undated, ...latestFirst, ...sheets])];
}

/** Most workbooks have no such part. */
const NOTES = /comments/iu;

function withHiddenColumns(rows: Cells[], isHidden: (column: number) => boolean): Cells[] {
  const top = rows.slice(0, HEADINGS_LOOKED_AT).map(plainCells);
  const at = detectHeaderRow(top) - 1;
  const headings = headersOf(top[at] ?? []);
  const named = withHiddenNamed(headings, isHidden);
  return rows.map((cells, row) =>
    row === at
      ? cells.map((cell, column) =>
          named[column] === headings[column] ? cell : (named[column] ?? cell),
        )
      : cells,
  );
}

interface MarkedSheet {
  workbook: XLSX.WorkBook;
  parts: ReadonlyMap<string, Buffer>;
  emptyRows: Buffer | null;
  name: string;
}

/** Adds what the spreadsheet shows of each row beside its values. */
function withMarks(rows: Cells[], { workbook, parts, emptyRows, name }: MarkedSheet): Cells[] {
  const place = workbook.SheetNames.indexOf(name);
  const hiding = emptyRows && readWorkbook(emptyRows, { sheets: place, cellStyles: true });
  const { "!rows": infos = [], "!cols": columns = [] } = hiding?.Sheets[name] ?? {};
  const textOf = (path: string) => parts.get(path)?.toString("latin1") ?? "";
  const crossedOut = crossedOutRows(workbook, place, textOf);
  const hasNotes = [...parts.keys()].some((path) => NOTES.test(path));
  const data: XLSX.CellObject[][] = (hasNotes && workbook.Sheets[name]?.["!data"]) || [];
  const named = withHiddenColumns(rows, (column) => columns[column]?.hidden === true);
  return named.map((cells, row) => {
    const notes = notesOn(data[row] ?? []).map((note) => note.slice(0, MAX_CELL_CHARS));
    const marks: RowMarks = {
      ...(infos[row]?.hidden && { isHidden: true }),
      ...(crossedOut.has(row + 1) && { isCrossedOut: true }),
      ...(notes.length > 0 && { notes }),
    };
    return Object.keys(marks).length > 0 ? [...cells, marks] : cells;
  });
}

/** Of a workbook, one sheet: the named one, that of the month that is paid, or the first with rows that isn't hidden. */
export function readXlsx(
  bytes: Uint8Array,
  { sheet, paidDays = [] }: Pick<FileToRead, "sheet" | "paidDays">,
  limits: ReadingLimits,
): Table {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const parts = workbookParts(file, limits);
  const emptyRows = emptyRowsOf(parts);
  for (const [name, part] of parts) parts.set(name, nameUnsolved(part));
  const checked = Buffer.from(zipSync(Object.fromEntries(parts), { level: 0 }).buffer);
  const workbook = readWorkbook(checked, { sheets: sheet ?? 0 });
  if (sheet !== null && !workbook.SheetNames.includes(sheet)) {
    throw new TimesheetError("TIMESHEET_PARSE", { reason: "SHEET", sheet });
  }
  const sheets = visibleSheets(workbook);
  const rowsIn = (one: string): Cells[] => {
    if (!Object.hasOwn(workbook.Sheets, one)) {
      const place = workbook.SheetNames.indexOf(one);
      Object.assign(workbook.Sheets, readWorkbook(checked, { sheets: place }).Sheets);
    }
    const content = workbook.Sheets[one];
    // The parser silently omits a sheet that it fails to read.
    if (!content) throw unreadable();
    return rowsOf(content, workbook.Workbook?.WBProps?.date1904 === true);
  };
  const [paidDay] = paidDays;
  const paidMonths = paidDays.map((day) => day.slice(0, 7));
  const monthOf: MonthOf = (one) => (paidDay ? monthIn(one, paidDay) : null);
  const ordered = inOrder(sheets, monthOf, paidMonths[0] ?? "");
  const first = sheet ?? ordered[0] ?? "";
  const found = { name: first, rows: rowsIn(first) };
  const next = sheet === null ? ordered.slice(1, MOST_OTHER_SHEETS) : [];
  for (const one of next) {
    if (hasRows(found.rows)) break;
    Object.assign(found, { name: one, rows: rowsIn(one) });
  }
  const { name } = found;
  const rows = checkTable(found.rows);
  const top = rows.slice(0, HEADINGS_LOOKED_AT).map(plainCells);
  const ownMonth = monthOf(name);
  const isOfOtherMonth = (one: string) =>
    ownMonth !== null && ![null, ownMonth, ...paidMonths].includes(monthOf(one));
  const otherSheets = otherHours(
    checked,
    workbook,
    sheets.filter((one) => one !== name && !isOfOtherMonth(one)),
    headersOf(top[detectHeaderRow(top) - 1] ?? []),
  );
  return {
    format: "xlsx",
    sheet: name,
    sheets,
    ...(otherSheets.length > 0 && { otherSheets }),
    rows: withMarks(rows, { workbook, parts, emptyRows, name }),
  };
}
