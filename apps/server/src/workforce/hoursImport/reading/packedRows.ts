/**
 * A file's rows, serialised in parts in a private temporary file: several tables of 150,000 rows would fill the
 * process's memory, and handling one at once would block the event loop.
 */
import { type FileHandle, open } from "node:fs/promises";
import type { FileCells, ImportCells } from "@quorvex/contracts/hoursImport";
import { plainCells } from "@quorvex/rules/hoursImport/cells/mergedCells";
import { TimesheetError } from "../refusals.ts";

/** The rows per part; fewer if they have many cells or characters. */
const MOST_ROWS = 500;
const FULL_AT_CELLS = 5_000;
const FULL_AT_CHARS = 500_000;

export interface PackedRows {
  file: string;
  /** How many rows there are in all. */
  length: number;
  /** The bytes of each part, in the order of the file. */
  parts: number[];
}

export interface PartOf<Row> {
  rows: Row[];
  /** The number of the part's first row; the file's first row is 1. */
  firstRowNo: number;
}

export type RowsPart = PartOf<FileCells>;

interface WrittenPart {
  /** A JSON array. */
  text: string;
  count: number;
}

/** The rows as JSON arrays, each of them one part. */
async function* inParts(
  rows: Iterable<FileCells> | AsyncIterable<FileCells>,
): AsyncGenerator<WrittenPart> {
  let part: string[] = [];
  let [cellCount, chars] = [0, 0];
  const end = () => {
    const ended = { text: `[${part.join(",")}]`, count: part.length };
    part = [];
    [cellCount, chars] = [0, 0];
    return ended;
  };
  for await (const cells of rows) {
    const row = JSON.stringify(cells);
    part.push(row);
    cellCount += cells.length;
    chars += row.length;
    const isFull = cellCount >= FULL_AT_CELLS || chars >= FULL_AT_CHARS;
    if (isFull || part.length === MOST_ROWS) yield end();
  }
  if (part.length > 0) yield end();
}

export function packRows(
  file: string,
  rows: Iterable<FileCells> | AsyncIterable<FileCells>,
  maxBytes: number,
): Promise<PackedRows> {
  return packParts(file, inParts(rows), maxBytes);
}

/** Enforces the size limit: one shared string in a workbook can be repeated in millions of cells. */
export async function packParts(
  file: string,
  parts: AsyncIterable<WrittenPart>,
  maxBytes: number,
): Promise<PackedRows> {
  const packed: PackedRows = { file, length: 0, parts: [] };
  const handle = await open(file, "wx", 0o600);
  try {
    let total = 0;
    for await (const { text, count } of parts) {
      const part = Buffer.from(text);
      total += part.length;
      if (total > maxBytes) {
        throw new TimesheetError("TIMESHEET_LIMIT", { what: "unpacked", max: maxBytes });
      }
      await handle.writeFile(part);
      packed.parts.push(part.length);
      packed.length += count;
    }
  } finally {
    await handle.close();
  }
  return packed;
}

async function readPart<Row>(handle: FileHandle, length: number): Promise<Row[]> {
  const part = Buffer.alloc(length);
  for (let at = 0; at < length;) {
    const { bytesRead } = await handle.read(part, at, length - at);
    if (bytesRead === 0) throw new Error("the file of rows is too short");
    at += bytesRead;
  }
  return JSON.parse(part.toString()) as Row[];
}

/** Yields to the event loop between parts. */
export async function* rowsInParts<Row = FileCells>({
  file,
  parts,
}: PackedRows): AsyncGenerator<PartOf<Row>> {
  const handle = await open(file);
  try {
    let firstRowNo = 1;
    for (const length of parts) {
      const rows = await readPart<Row>(handle, length);
      yield { rows, firstRowNo };
      firstRowNo += rows.length;
    }
  } finally {
    await handle.close();
  }
}

export async function firstRows(packed: PackedRows, count: number): Promise<ImportCells[]> {
  const rows: ImportCells[] = [];
  for await (const part of rowsInParts(packed)) {
    rows.push(...part.rows.slice(0, count - rows.length).map(plainCells));
    if (rows.length === count) break;
  }
  return rows;
}
