/** An hours file as plain rows of cells, and the limits that hold for each kind of file. */
import type { FileCell, ImportFile } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { TimesheetError } from "../refusals.ts";
import { MAX_CELL_CHARS, MAX_COLS, MAX_ROWS } from "./limits.ts";

export type Cells = FileCell[];

export interface FileToRead {
  name: string;
  /** The workbook sheet to read; null for the first, or that of the month that is paid. */
  sheet: string | null;
  /** Days in the months that are paid. The first one shows which sheet to read. */
  paidDays?: readonly Day[];
}

/** `rows` includes empty rows, so that a row's position matches its number in the file. */
export interface Table extends Pick<
  ImportFile,
  "encoding" | "delimiter" | "sheet" | "sheets" | "otherSheets"
> {
  format: NonNullable<ImportFile["format"]>;
  rows: Cells[];
}

function checkRow(cells: Cells, row: number): void {
  if (cells.length > MAX_COLS) {
    throw new TimesheetError("TIMESHEET_LIMIT", { what: "columns", max: MAX_COLS, row });
  }
  const long = cells.findIndex((cell) => typeof cell === "string" && cell.length > MAX_CELL_CHARS);
  if (long !== -1) {
    const place = { row, column: long + 1 };
    throw new TimesheetError("TIMESHEET_LIMIT", { what: "cell", max: MAX_CELL_CHARS, ...place });
  }
}

function lastFilled(rows: readonly Cells[]): number {
  return rows.findLastIndex((cells) => cells.some((cell) => cell !== null));
}

/** True if there is anything below the first row. */
export function hasRows(rows: readonly Cells[]): boolean {
  return lastFilled(rows) >= 1;
}

/** Enforces the limits and removes trailing empty rows. */
export function checkTable(rows: Cells[]): Cells[] {
  if (rows.length - 1 > MAX_ROWS) {
    throw new TimesheetError("TIMESHEET_LIMIT", { what: "rows", max: MAX_ROWS });
  }
  rows.forEach((cells, index) => checkRow(cells, index + 1));
  const last = lastFilled(rows);
  if (last < 1) throw new TimesheetError("TIMESHEET_EMPTY");
  return rows.slice(0, last + 1);
}
