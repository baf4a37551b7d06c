/** Reads an hours file into a table of cells. Nothing in the file is ever run. */
import { TimesheetError } from "../refusals.ts";
import { sniff } from "./fileKind.ts";
import type { ReadingLimits } from "./limits.ts";
import { readCsv } from "./readCsv.ts";
import { readJson } from "./readJson.ts";
import { readXlsx } from "./readXlsx.ts";
import type { Table } from "./table.ts";

export interface FileToRead {
  name: string;
  /** The workbook sheet to read; null for the first. */
  sheet: string | null;
}

export function checkSize(bytes: number, { maxBytes }: ReadingLimits): void {
  if (bytes === 0) throw new TimesheetError("TIMESHEET_EMPTY");
  if (bytes > maxBytes) throw new TimesheetError("TIMESHEET_TOO_LARGE", { max: maxBytes });
}

export function readTable(
  bytes: Uint8Array,
  { name, sheet }: FileToRead,
  limits: ReadingLimits,
): Table {
  checkSize(bytes.length, limits);
  const kind = sniff(bytes, name);
  if (kind === "xlsx") return readXlsx(bytes, sheet, limits);
  return kind === "json" ? readJson(bytes) : readCsv(bytes);
}
