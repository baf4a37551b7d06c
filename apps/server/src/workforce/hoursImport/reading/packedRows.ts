/**
 * The rows of a file as bytes, in parts. A whole table can neither be handed from a thread nor be gone through at once
 * without holding up every other request; a part takes a moment.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import type { ImportCells } from "@quorvex/contracts/hoursImport";
import { TimesheetError } from "../refusals.ts";

/** Rows of a part, unless they are wide or long. */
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
  /** The number of the first of them; the first row of the file is 1. */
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

  /** A text that a workbook holds once can stand in millions of cells. */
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

/** So many rows from the first one on. */
export function firstRows({ parts }: PackedRows, count: number): ImportCells[] {
  const rows: ImportCells[] = [];
  for (const part of parts) {
    if (rows.length >= count) break;
    rows.push(...unpackPart(part));
  }
  return rows.slice(0, count);
}

/** Lets other requests have their turn between two parts. */
export async function* rowsInParts({ parts }: PackedRows): AsyncGenerator<RowsPart> {
  let firstRowNo = 1;
  for (const part of parts) {
    // One part after the other is the very point.
    // eslint-disable-next-line no-await-in-loop
    await nextTurn();
    const rows = unpackPart(part);
    yield { rows, firstRowNo };
    firstRowNo += rows.length;
  }
}
