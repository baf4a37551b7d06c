export interface TextTable {
  headers: string[];
  rows: string[][];
}

/** What every file reader gives. All but `separator` of the optional fields come from workbooks only. */
export interface ImportTable extends TextTable {
  /** Each cell as the spreadsheet shows it. */
  textRows?: string[][];
  /** "n" for a number or a date, "s" for a text; null where there is no cell. */
  cellTypes?: (string | null)[][];
  /** True where a cell's format shows its value times 100. */
  percentCells?: boolean[][];
  /** The workbook counts days from 1904, not from 1900. */
  is1904?: boolean;
  separator?: string;
}

/** A blank header is named after its column: "#3". */
export function headerNames(cells: readonly string[]): string[] {
  return cells.map((cell, index) => cell.trim() || `#${index + 1}`);
}

/** Fills a short row with empty cells. Any other row is returned as it is, not copied. */
export function padded(cells: string[], length: number): string[] {
  return cells.length >= length ? cells : Array.from({ length }, (_, index) => cells[index] ?? "");
}
