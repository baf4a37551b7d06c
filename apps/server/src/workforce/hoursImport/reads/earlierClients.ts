import type { ImportIssue } from "@quorvex/contracts/hoursImport";

/** They go as an info, which earlier clients don't show. */
const HIDDEN_WARNINGS = new Set([
  "HOURS_FROM_CLOCK",
  "HOURS_OR_MINUTES",
  "OVERTIME_RATE",
  "ROWS_ADDED",
  "ROWS_HIDDEN",
  "SHIFT_REPEATED",
]);
const UNREAD_VALUES = new Set(["BREAK_IN_HOURS", "COLUMN_NOT_IMPORTED", "MERGED_CELLS"]);

/** A client shows a code that it has no text for as it is. So a new code goes with the nearest one of the last release. */
function withKnownCode(issue: ImportIssue): ImportIssue {
  const { code, level, params } = issue;
  const exact = { code, params };
  if (code === "NAME_DIFFERS") return { code: "ID_NINO_CONFLICT", level, params: {}, exact };
  if (HIDDEN_WARNINGS.has(code)) return { code, level: "info", params };
  if (!UNREAD_VALUES.has(code)) return issue;
  const column = params["column"] ?? params["header"];
  return { code: "VALUE_INVALID", level, params: { column }, exact };
}

export function forEarlierClients<Item extends { issues?: ImportIssue[] }>(item: Item): Item {
  return { ...item, ...(item.issues && { issues: item.issues.map(withKnownCode) }) };
}
