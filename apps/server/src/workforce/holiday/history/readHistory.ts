/** The rows of a file of earlier pay: one for each employee and week, under headers in any order. */
import { Readable } from "node:stream";
import { setImmediate as nextTurn } from "node:timers/promises";
import { CsvError, parse } from "csv-parse";
import { HistoryError } from "./historyErrors.ts";

const MAX_CHARS = 2 * 1024 * 1024;
const MAX_ROWS = 60_000;
const MAX_RECORD_CHARS = 10_000;
/** Chunk sizes: processing a whole file at once would block the event loop. */
const BYTES_AT_ONCE = 50_000;
const ROWS_AT_ONCE = 1_000;

const HEADERS = {
  payrollId: ["payroll id", "payrollid", "works number", "employee id"],
  nino: ["nino", "ni number", "national insurance number"],
  weekStart: ["week starting", "week start", "week commencing"],
  hours: ["hours", "hours worked"],
  pay: ["pay", "pay for hours worked", "basic pay"],
  extras: ["commission and overtime", "commission / overtime", "extras"],
  excluded: ["excluded", "left out", "sick / statutory"],
} as const;
type Column = keyof typeof HEADERS;
const COLUMNS = Object.keys(HEADERS) as Column[];

/** The cells of a row, trimmed; empty where the file has none. */
export type HistoryRow = Record<Column, string> & {
  /** The place in the file, with the header as line 1. */
  line: number;
};

async function* inSlices(bytes: Uint8Array): AsyncGenerator<Uint8Array> {
  for (let from = 0; from < bytes.length; from += BYTES_AT_ONCE) {
    await nextTurn();
    yield bytes.subarray(from, from + BYTES_AT_ONCE);
  }
}

async function parseCsv(text: string): Promise<string[][]> {
  const parser = parse({
    // Files that went through several programs mix their line ends.
    record_delimiter: ["\r\n", "\n", "\r"],
    relax_column_count: true,
    relax_quotes: true,
    skip_empty_lines: false,
    trim: true,
    max_record_size: MAX_RECORD_CHARS,
    // The header, plus one extra row to detect a file over the limit.
    to: MAX_ROWS + 2,
  });
  try {
    return (await Readable.from(inSlices(Buffer.from(text)))
      .pipe(parser)
      .toArray()) as string[][];
  } catch (error) {
    if (!(error instanceof CsvError)) throw error;
    const line = typeof error["lines"] === "number" ? error["lines"] : null;
    throw new HistoryError("HOLIDAY_HISTORY_PARSE", { line });
  }
}

/** The index of each column; -1 if the file doesn't have it. */
function findColumns(headerRow: readonly string[]): Record<Column, number> {
  const headers = headerRow.map((header) => header.trim().toLowerCase());
  const at = Object.fromEntries(
    COLUMNS.map((column) => {
      const names: readonly string[] = HEADERS[column];
      return [column, headers.findIndex((header) => names.includes(header))];
    }),
  ) as Record<Column, number>;
  const hasKey = at.payrollId >= 0 || at.nino >= 0;
  if (!hasKey || at.weekStart < 0 || at.hours < 0 || at.pay < 0) {
    throw new HistoryError("HOLIDAY_HISTORY_COLUMNS");
  }
  return at;
}

function isBlank(cells: readonly string[]): boolean {
  return cells.every((cell) => cell.trim() === "");
}

function rowOf(cells: readonly string[], at: Record<Column, number>, line: number): HistoryRow {
  const read = COLUMNS.map((column) => [column, (cells[at[column]] ?? "").trim()]);
  return { line, ...(Object.fromEntries(read) as Record<Column, string>) };
}

/**
 * Yields rows in chunks, letting the event loop run in between. Blank rows are skipped but count as lines.
 */
export async function* readHistory(csv: string): AsyncGenerator<HistoryRow[]> {
  if (csv.trim() === "") throw new HistoryError("HOLIDAY_HISTORY_EMPTY");
  if (csv.length > MAX_CHARS) {
    throw new HistoryError("HOLIDAY_HISTORY_TOO_LARGE", { max: MAX_CHARS });
  }
  const [header = [], ...rows] = await parseCsv(csv.replace(/^\uFEFF/u, ""));
  if (rows.length > MAX_ROWS) {
    throw new HistoryError("HOLIDAY_HISTORY_TOO_MANY_ROWS", { max: MAX_ROWS });
  }
  const at = findColumns(header);
  for (let from = 0; from < rows.length; from += ROWS_AT_ONCE) {
    await nextTurn();
    yield rows
      .slice(from, from + ROWS_AT_ONCE)
      .flatMap((cells, index) => (isBlank(cells) ? [] : rowOf(cells, at, from + index + 2)));
  }
}
