/**
 * A file's rows, serialised in chunks. Transferring a whole table from a thread, or iterating over it at
 * once, would block the event loop.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import type { ImportCells } from "@quorvex/contracts/hoursImport";
import { TimesheetError } from "../refusals.ts";

/** The rows per chunk; fewer if they have many cells or characters. */
const MOST_ROWS = 500;
const FULL_AT_CELLS = 5_000;
const FULL_AT_CHARS = 500_000;

export interface PackedRows {
  /** How many rows there are in all. */
  length: number;
  parts: Uint8Array[];
}

export interface RowsPart {
  rows: ImportCells[];
  /** The number of the chunk's first row; the file's first row is 1. */
  firstRowNo: number;
}

export class RowPacker {
  readonly #maxBytes: number;
  readonly #parts: Uint8Array[] = [];
  #length = 0;
  #bytes = 0;
  #rows: string[] = [];
  #cells = 0;
  #chars = 0;

  constructor(maxBytes: number) {
    this.#maxBytes = maxBytes;
  }

  add(cells: ImportCells): void {
    const row = JSON.stringify(cells);
    this.#rows.push(row);
    this.#length += 1;
    this.#cells += cells.length;
    this.#chars += row.length;
    const isFull = this.#cells >= FULL_AT_CELLS || this.#chars >= FULL_AT_CHARS;
    if (isFull || this.#rows.length === MOST_ROWS) this.#endPart();
  }

  finish(): PackedRows {
    if (this.#rows.length > 0) this.#endPart();
    return { length: this.#length, parts: this.#parts };
  }

  /** Enforces the size limit: one shared string in a workbook can be repeated in millions of cells. */
  #endPart(): void {
    const part = new TextEncoder().encode(`[${this.#rows.join(",")}]`);
    this.#bytes += part.length;
    if (this.#bytes > this.#maxBytes) {
      throw new TimesheetError("TIMESHEET_LIMIT", { what: "unpacked", max: this.#maxBytes });
    }
    this.#parts.push(part);
    this.#rows = [];
    this.#cells = 0;
    this.#chars = 0;
  }
}

function unpackPart(part: Uint8Array): ImportCells[] {
  return JSON.parse(new TextDecoder().decode(part)) as ImportCells[];
}

export function firstRows({ parts }: PackedRows, count: number): ImportCells[] {
  const rows: ImportCells[] = [];
  for (const part of parts) {
    if (rows.length >= count) break;
    rows.push(...unpackPart(part));
  }
  return rows.slice(0, count);
}

/** Yields to the event loop between chunks. */
export async function* rowsInParts({ parts }: PackedRows): AsyncGenerator<RowsPart> {
  let firstRowNo = 1;
  for (const part of parts) {
    // Sequential on purpose, to yield to the event loop.
    // eslint-disable-next-line no-await-in-loop
    await nextTurn();
    const rows = unpackPart(part);
    yield { rows, firstRowNo };
    firstRowNo += rows.length;
  }
}
