/** Reads an hours file into a table of cells. Nothing in the file is ever run. */
import { sniff } from "./fileKind.ts";
import { checkSize } from "./fileSize.ts";
import type { ReadingLimits } from "./limits.ts";
import { readCsv } from "./readCsv.ts";
import { readJson } from "./readJson.ts";
import { readXlsx } from "./readXlsx.ts";
import type { FileToRead, Table } from "./table.ts";

export function readTable(
  bytes: Uint8Array,
  { name, ...wanted }: FileToRead,
  limits: ReadingLimits,
): Table {
  checkSize(bytes.length, limits);
  const kind = sniff(bytes, name);
  if (kind === "xlsx") return readXlsx(bytes, wanted, limits);
  return kind === "json" ? readJson(bytes) : readCsv(bytes);
}
