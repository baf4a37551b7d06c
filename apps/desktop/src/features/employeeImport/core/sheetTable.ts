import type * as Xlsx from "@e965/xlsx";
import { type CountFields, employeeFieldsIn, headingsAt, MOST_LINES_ABOVE } from "./headers.ts";
import { headerNames, type ImportTable } from "./table.ts";

type Cell = Xlsx.CellObject | undefined;

/** An error cell's value is the error's number, which would pass for data. */
function rawText(cell: Cell): string {
  return String((cell?.t === "e" ? cell.w : cell?.v) ?? "").trim();
}

/** A percent sign in quotes or after a backslash is only printed. */
function isPercentage(cell: Cell): boolean {
  return String(cell?.z ?? "")
    .replaceAll(/"[^"]*"|\\./gu, "")
    .includes("%");
}

/** The sheet must have been read with `dense` and `cellNF`, and without `cellDates`. */
export function xlsxSheetToTable(
  { utils }: Pick<typeof Xlsx, "utils">,
  sheet: Xlsx.WorkSheet,
  fieldsIn: CountFields = employeeFieldsIn,
): ImportTable {
  const { s: start } = utils.decode_range(sheet["!ref"] ?? "A1");
  const data: (Cell[] | undefined)[] = sheet["!data"] ?? [];
  const cellsOf = (row: Cell[] | undefined) => (row ?? []).slice(start.c);
  const hasText = (cell: Cell) => rawText(cell) !== "";

  // `Array.from`, because blank rows are holes.
  const texts = (row: Cell[] | undefined) => Array.from(cellsOf(row), rawText);
  const firstRows = data.slice(start.r, start.r + MOST_LINES_ABOVE);
  const top = start.r + headingsAt(Array.from(firstRows, texts), fieldsIn);
  const headerCells = cellsOf(data[top]);
  const width = headerCells.findLastIndex((cell) => cell?.v !== undefined) + 1;
  const filled = data
    .map((cells, index) => ({ row: cellsOf(cells), number: index + 1 }))
    .filter(({ row, number }) => number > top + 1 && row.some(hasText));
  const rows = filled.map(({ row }) => row);
  const grid = <Value>(read: (cell: Cell) => Value) =>
    rows.map((row) => Array.from({ length: width }, (_, column) => read(row[column])));

  return {
    headers: headerNames(Array.from(headerCells.slice(0, width), rawText)),
    rows: grid(rawText),
    textRows: grid((cell) => cell?.w?.trim() ?? rawText(cell)),
    cellTypes: grid((cell) => cell?.t ?? null),
    percentCells: grid(isPercentage),
    rowNumbers: filled.map(({ number }) => number),
  };
}

/** Only a workbook with pages before its list has to be read further. */
const MOST_SHEETS = 10;

/**
 * The first sheet of an XLSX or XLS file. If that is only a cover page, the first sheet with the usual headings. The
 * spreadsheet library loads on the first call.
 */
export async function readWorkbook(
  bytes: Uint8Array,
  fieldsIn: CountFields = employeeFieldsIn,
): Promise<ImportTable> {
  const xlsx = await import("@e965/xlsx");
  function readSheet(index: number) {
    const book = xlsx.read(bytes, { type: "array", dense: true, cellNF: true, sheets: index });
    const sheet = book.Sheets[book.SheetNames[index] ?? ""];
    if (!sheet) throw new Error("The workbook has no sheet");
    const is1904 = Boolean(book.Workbook?.WBProps?.date1904);
    const table: ImportTable = { ...xlsxSheetToTable(xlsx, sheet, fieldsIn), is1904 };
    return { table, sheets: book.SheetNames.length };
  }
  const { table: first, sheets } = readSheet(0);
  if (fieldsIn(first.headers) > 1) return first;
  for (let index = 1; index < Math.min(sheets, MOST_SHEETS); index += 1) {
    const { table } = readSheet(index);
    if (fieldsIn(table.headers) > 2) return table;
  }
  return first;
}
