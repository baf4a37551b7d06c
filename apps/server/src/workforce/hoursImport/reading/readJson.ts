import type { ImportCell } from "@quorvex/contracts/hoursImport";
import { TimesheetError } from "../refusals.ts";
import { decodeText } from "@quorvex/rules/hoursImport/cells/decodeText";
import { JSON_MAX_DEPTH, MAX_COLS, MAX_ROWS } from "./limits.ts";
import { type Cells, checkTable, type Table } from "./table.ts";

type Refused = { row?: number };
type Row = Readonly<Record<string, unknown>>;

/** Keys that allow prototype pollution. */
const UNSAFE_KEYS = new Set(["__proto__", "constructor", "prototype"]);

function refused(reason: string, more: Refused = {}): TimesheetError {
  return new TimesheetError("TIMESHEET_PARSE", { reason, ...more });
}

/** Checked on the text before parsing: a file of only brackets would exhaust memory. */
function isTooDeep(text: string): boolean {
  let depth = 0;
  let isText = false;
  for (let at = 0; at < text.length; at += 1) {
    const char = text[at];
    if (isText) {
      if (char === "\\") at += 1;
      else if (char === '"') isText = false;
      continue;
    }
    if (char === "}" || char === "]") depth -= 1;
    else if (char === "{" || char === "[") depth += 1;
    else if (char === '"') isText = true;
    // A value inside the deepest allowed container is one level too deep.
    const isValue = char === '"' || (char !== undefined && /[\w-]/u.test(char));
    if (depth > JSON_MAX_DEPTH || (depth === JSON_MAX_DEPTH && isValue)) return true;
  }
  return false;
}

function parseJson(text: string): unknown {
  if (isTooDeep(text)) throw refused("JSON_DEPTH");
  try {
    return JSON.parse(text);
  } catch {
    throw refused("JSON");
  }
}

function isRecord(value: unknown): value is Row {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

function rowsIn(content: unknown): unknown[] {
  const rows = isRecord(content) ? content["rows"] : content;
  if (!Array.isArray(rows)) throw refused("JSON_SHAPE");
  if (rows.length > MAX_ROWS) {
    throw new TimesheetError("TIMESHEET_LIMIT", { what: "rows", max: MAX_ROWS });
  }
  return rows;
}

/** Adds the keys that no row before had. */
function collectHeaders(element: unknown, row: number, headers: Set<string>): Row {
  if (!isRecord(element)) throw refused("JSON_ROW", { row });
  for (const [key, value] of Object.entries(element)) {
    if (UNSAFE_KEYS.has(key)) continue;
    if (typeof value === "object" && value !== null) throw refused("JSON_NESTED", { row });
    headers.add(key);
    if (headers.size > MAX_COLS) {
      throw new TimesheetError("TIMESHEET_LIMIT", { what: "columns", max: MAX_COLS });
    }
  }
  return element;
}

function cellOf(row: Row, header: string): ImportCell {
  const value = Object.hasOwn(row, header) ? (row[header] as ImportCell) : null;
  return value === "" ? null : value;
}

/** The keys become the header row, in the order in which they first come. */
export function readJson(bytes: Uint8Array): Table {
  const { text, encoding } = decodeText(bytes);
  const headers = new Set<string>();
  const elements = rowsIn(parseJson(text)).map((element, index) =>
    collectHeaders(element, index + 1, headers),
  );
  const names: Cells = [...headers];
  const rows = elements.map((row): Cells => Array.from(headers, (header) => cellOf(row, header)));
  return { format: "json", encoding, rows: checkTable([names, ...rows]) };
}
