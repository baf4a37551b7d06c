import type * as Xlsx from "@e965/xlsx";
import { sharedCells, tallHeadings } from "@quorvex/rules/hoursImport/cells/mergedCells";
import {
  crossedOutRows,
  notesOn,
  withHiddenNamed,
} from "@quorvex/rules/hoursImport/cells/sheetMarks";
import {
  belowGroups,
  type CountFields,
  employeeFieldsIn,
  headingsAt,
  isPerson,
  MOST_LINES_ABOVE,
} from "./headers.ts";
import { withGroupNames, withoutGroupNames } from "./groupHeadings.ts";
import { withoutDittos } from "./dittos.ts";
import { withLaterHeadings } from "./laterHeadings.ts";
import { headerNames, type ImportTable } from "./table.ts";

type Cell = Xlsx.CellObject | undefined;

/** As the spreadsheet shows 37.5 hours. */
const DURATION = /^\d+:[0-5]\d(?::[0-5]\d)?$/u;

/** An error cell's value is the error's number, which would pass for data. A duration's value is a number of days. */
function rawText(cell: Cell): string {
  const isDuration = cell?.t === "n" && DURATION.test(cell.w?.trim() ?? "");
  if (isDuration) return String(Number((Number(cell.v) * 24).toFixed(4)));
  return String((cell?.t === "e" ? cell.w : cell?.v) ?? "").trim();
}

/** A percent sign in quotes or after a backslash is only printed. */
function isPercentage(cell: Cell): boolean {
  return String(cell?.z ?? "")
    .replaceAll(/"[^"]*"|\\./gu, "")
    .includes("%");
}

const hasText = (cell: Cell) => rawText(cell) !== "";

/** The texts beside the columns, and those of the notes on cells. */
function remarksOf(row: readonly Cell[], width: number): string[] {
  const beside = row.slice(width).map((cell) => cell?.w?.trim() || rawText(cell));
  return [...beside, ...notesOn(row)].filter(Boolean);
}

/** With the value of a merged cell in each of its rows. */
function cellsOfSheet(sheet: Xlsx.WorkSheet): (Cell[] | undefined)[] {
  const data: (Cell[] | undefined)[] = [...(sheet["!data"] ?? [])];
  for (const { column, rows } of sharedCells<Cell>(data, sheet["!merges"] ?? [], hasText)) {
    const cell = data[rows[0] ?? 0]?.[column];
    for (const row of rows) data[row] = Object.assign([...(data[row] ?? [])], { [column]: cell });
  }
  return data;
}

/** The sheet must have been read with `dense` and `cellNF`, and without `cellDates`. */
export function xlsxSheetToTable(
  { utils }: Pick<typeof Xlsx, "utils">,
  sheet: Xlsx.WorkSheet,
  fieldsIn: CountFields = employeeFieldsIn,
): ImportTable {
  const { s: start } = utils.decode_range(sheet["!ref"] ?? "A1");
  const data = cellsOfSheet(sheet);
  const cellsOf = (row: Cell[] | undefined) => (row ?? []).slice(start.c);

  // `Array.from`, because blank rows are holes.
  const texts = (row: Cell[] | undefined) => Array.from(cellsOf(row), rawText);
  const firstRows = Array.from(data.slice(start.r, start.r + MOST_LINES_ABOVE + 1), texts);
  const firstHeading = headingsAt(firstRows, fieldsIn);
  const top = start.r + firstHeading;
  const firstTexts = Array.from(data.slice(0, top + MOST_LINES_ABOVE), (row) =>
    Array.from(row ?? [], rawText),
  );
  const tall = tallHeadings(firstTexts, sheet["!merges"] ?? [], top);
  const lastHeading = tall?.last ?? start.r + belowGroups(firstRows, firstHeading, fieldsIn);
  const lastTexts = texts(data[lastHeading]);
  const above = lastHeading > start.r ? texts(data[lastHeading - 1]) : [];
  const merges = (sheet["!merges"] ?? []).filter(
    ({ s, e }) => s.r < lastHeading && lastHeading <= e.r + 1,
  );
  // The first person of a list without headings.
  const isMissing = isPerson(lastTexts);
  const headings = withGroupNames(
    isMissing
      ? lastTexts.map(() => "")
      : tall
        ? withoutGroupNames(tall.headings.slice(start.c), lastTexts, fieldsIn)
        : lastTexts,
    above,
    (cell, column) => {
      const merge = merges.find(({ s }) => s.c === cell + start.c);
      return merge && column + start.c <= merge.e.c;
    },
  );
  const headerCells = cellsOf(data[lastHeading]);
  const isHidden = (column: number) => sheet["!cols"]?.[column + start.c]?.hidden === true;
  const width =
    headings.findLastIndex((text, column) => text || headerCells[column]?.v !== undefined) + 1;
  const filled = data
    .map((cells, index) => ({ row: cellsOf(cells), number: index + 1 }))
    .filter(({ row, number }) => number > lastHeading + (isMissing ? 0 : 1) && row.some(hasText));
  const rows = filled.map(({ row }) => row);
  const grid = <Value>(read: (cell: Cell) => Value) =>
    rows.map((row) => Array.from({ length: width }, (_, column) => read(row[column])));

  return {
    headers: headerNames(withHiddenNamed(headings.slice(0, width), isHidden)),
    rows: grid(rawText),
    textRows: grid((cell) => cell?.w?.trim() ?? rawText(cell)),
    cellTypes: grid((cell) => cell?.t ?? null),
    percentCells: grid(isPercentage),
    rowNumbers: filled.map(({ number }) => number),
    hiddenRows: filled.map(({ number }) => Boolean(sheet["!rows"]?.[number - 1]?.hidden)),
    above: firstRows
      .slice(0, lastHeading - start.r)
      .flat()
      .filter(Boolean),
    remarks: rows.map((row) => remarksOf(Array.from(row), width)),
  };
}

/** The library was asked to keep the parts of the file. */
interface WholeBook extends Xlsx.WorkBook {
  files?: Partial<Record<string, { content: ArrayLike<number> }>>;
}

const MOST_SHEETS = 10;
/** A cover page may have two words that are also headings. */
const FEWEST_FIELDS = 3;

/**
 * The first visible sheet of an XLSX or XLS file. If that is only a cover page, the first sheet with the usual headings. The
 * spreadsheet library loads on the first call.
 */
export async function readWorkbook(
  bytes: Uint8Array,
  fieldsIn: CountFields = employeeFieldsIn,
): Promise<ImportTable> {
  const xlsx = await import("@e965/xlsx");
  const sheets = Array.from({ length: MOST_SHEETS }, (_, index) => index);
  const options = {
    type: "array",
    dense: true,
    cellNF: true,
    // Without it, the library doesn't tell which rows are hidden.
    cellStyles: true,
    bookFiles: true,
    // The usual format of dates depends on the computer. In the UK, nobody's birthday is shown as 5/12/98.
    dateNF: "dd/mm/yyyy",
    sheets,
  } as const;
  const book: WholeBook = xlsx.read(bytes, options);
  const textOf = (path: string) =>
    new TextDecoder().decode(Uint8Array.from(book.files?.[path]?.content ?? []));
  const is1904 = Boolean(book.Workbook?.WBProps?.date1904);
  const tables = book.SheetNames.flatMap((name, index) => {
    const sheet = book.Workbook?.Sheets?.[index]?.Hidden ? undefined : book.Sheets[name];
    if (!sheet) return [];
    const table = xlsxSheetToTable(xlsx, sheet, fieldsIn);
    const crossedOut = crossedOutRows(book, index, textOf);
    const crossedOutOf = table.rowNumbers?.map((number) => crossedOut.has(number));
    const whole = { ...table, is1904, crossedOutRows: crossedOutOf };
    return { name, table: withoutDittos(withLaterHeadings(whole, fieldsIn)) };
  });
  const [first] = tables;
  if (!first) throw new Error("The workbook has no sheet");
  const lists = tables.filter(({ table }) => fieldsIn(table.headers) >= FEWEST_FIELDS);
  const chosen = fieldsIn(first.table.headers) > 1 ? first : (lists[0] ?? first);
  const otherSheets = lists
    .filter((list) => list !== chosen && list.table.rows.length > 0)
    .map(({ name, table }) => ({ name, rows: table.rows.length }));
  return { ...chosen.table, ...(otherSheets.length > 0 && { otherSheets }) };
}
