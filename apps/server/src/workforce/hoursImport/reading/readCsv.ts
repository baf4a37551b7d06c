import { CsvError, parse } from "csv-parse/sync";
import { TimesheetError } from "../refusals.ts";
import { decodeText } from "@quorvex/rules/hoursImport/cells/decodeText";
import { MAX_ROWS } from "./limits.ts";
import { type Cells, checkTable, type Table } from "./table.ts";

const DELIMITERS: readonly string[] = [",", ";", "\t"];
const LINES_LOOKED_AT = 6;
const MAX_RECORD_CHARS = 100_000;

/** Counts each delimiter, outside quotes, in the first non-empty lines. */
function countDelimiters(text: string): number[][] {
  const lines: number[][] = [];
  let counts = DELIMITERS.map(() => 0);
  let isQuoted = false;
  let isBlank = true;
  for (let at = 0; at <= text.length; at += 1) {
    const char = text[at] ?? "\n";
    const isEnd = at === text.length || (!isQuoted && (char === "\n" || char === "\r"));
    if (char === '"') isQuoted = !isQuoted;
    if (isEnd) {
      if (!isBlank) lines.push(counts);
      if (lines.length === LINES_LOOKED_AT) break;
      counts = DELIMITERS.map(() => 0);
      isBlank = true;
      continue;
    }
    isBlank &&= char.trim() === "";
    const delimiter = isQuoted ? -1 : DELIMITERS.indexOf(char);
    if (delimiter !== -1) counts[delimiter] = (counts[delimiter] ?? 0) + 1;
  }
  return lines;
}

/** Picks the delimiter whose count is the same in the most lines. */
function detectDelimiter(text: string): string {
  const lines = countDelimiters(text);
  const scores = DELIMITERS.map((_, candidate) => {
    const counts = lines.map((line) => line[candidate] ?? 0);
    const [first = 0] = counts;
    return first === 0 ? 0 : 1_000 * counts.filter((count) => count === first).length + first;
  });
  return DELIMITERS[scores.indexOf(Math.max(...scores))] ?? ",";
}

function readRows(text: string, delimiter: string): string[][] {
  try {
    return parse(text, {
      delimiter,
      // Files that went through several programs mix their line ends.
      record_delimiter: ["\r\n", "\n", "\r"],
      relax_column_count: true,
      relax_quotes: true,
      skip_empty_lines: false,
      trim: true,
      max_record_size: MAX_RECORD_CHARS,
      // Counts rows, not lines: a cell may span several. One row over the limit is enough to refuse the file.
      to: MAX_ROWS + 2,
    });
  } catch (error) {
    if (!(error instanceof CsvError)) throw error;
    const line = typeof error["lines"] === "number" ? error["lines"] : null;
    throw new TimesheetError("TIMESHEET_PARSE", { line, reason: error.code ?? "CSV" });
  }
}

export function readCsv(bytes: Uint8Array): Table {
  const { text, encoding } = decodeText(bytes);
  const delimiter = detectDelimiter(text);
  const rows = readRows(text, delimiter).map((cells): Cells => cells.map((cell) => cell || null));
  return { format: "csv", encoding, delimiter, rows: checkTable(rows) };
}
