/** Reads an hours file into a table of cells. Nothing in the file is ever run. */
import { sniff } from "./fileKind.ts";
import { checkSize } from "./fileSize.ts";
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
