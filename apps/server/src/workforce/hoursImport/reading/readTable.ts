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

export function checkSize({ byteLength }: Uint8Array, { maxBytes }: ReadingLimits): void {
  if (byteLength === 0) throw new TimesheetError("TIMESHEET_EMPTY");
  if (byteLength > maxBytes) throw new TimesheetError("TIMESHEET_TOO_LARGE", { max: maxBytes });
}

export function readTable(
  bytes: Uint8Array,
  { name, sheet }: FileToRead,
  limits: ReadingLimits,
): Table {
  checkSize(bytes, limits);
  const kind = sniff(bytes, name);
  if (kind === "xlsx") return readXlsx(bytes, sheet, limits);
  return kind === "json" ? readJson(bytes) : readCsv(bytes);
}
