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
  /** The workbook's other sheets with such a list: only one is read. */
  otherSheets?: { name: string; rows: number }[];
  /** The row of a spreadsheet that each of `rows` stands in. Files have blank rows, and titles above the headings. */
  rowNumbers?: number[];
  /** True for a row that the spreadsheet hides, often by a filter. */
  hiddenRows?: boolean[];
  /** True for a row with crossed-out cells. */
  crossedOutRows?: boolean[];
  /** The texts above the headings. */
  above?: string[];
  /** What stands beside the columns of a row, and in the notes on its cells. */
  remarks?: string[][];
}

/** As the user sees the row in a spreadsheet, where the headings usually are row 1. */
export function rowNumberOf({ rowNumbers }: Pick<ImportTable, "rowNumbers">, row: number): number {
  return rowNumbers?.[row] ?? row + 2;
}

/** "First name*" marks a required field, and "Surname:" comes from a form. */
export const bareHeading = (cell: string) => cell.trim().replace(/(?<=\p{L}|\))[\s:*]+$/u, "");

/** A blank header is named after its column: "#3". Of two equal ones, the second becomes "Rate (2)". */
export function headerNames(cells: readonly string[]): string[] {
  const taken = new Set<string>();
  return cells.map((cell, index) => {
    const name = bareHeading(cell) || `#${index + 1}`;
    let unique = name;
    for (let copy = 2; taken.has(unique); copy += 1) unique = `${name} (${copy})`;
    taken.add(unique);
    return unique;
  });
}

/** "Rate" for "Rate (2)". */
export const withoutCopyNumber = (header: string) => header.replace(/ \(\d+\)$/u, "");

/** Fills a short row with empty cells. Any other row is returned as it is, not copied. */
export function padded(cells: string[], length: number): string[] {
  return cells.length >= length ? cells : Array.from({ length }, (_, index) => cells[index] ?? "");
}
