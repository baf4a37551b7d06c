import type { ImportIssue } from "@quorvex/contracts/hoursImport";

/** A client shows a code that it has no text for as it is. So a new code goes with the nearest one of the last release. */
function withKnownCode(issue: ImportIssue): ImportIssue {
  const { code, level, params } = issue;
  const exact = { code, params };
  if (code === "NAME_DIFFERS") return { code: "ID_NINO_CONFLICT", level, params: {}, exact };
  // They don't show this level.
  if (code === "ROWS_ADDED") return { code, level: "info", params };
  if (code !== "COLUMN_NOT_IMPORTED" && code !== "MERGED_CELLS") return issue;
  const column = params["column"] ?? params["header"];
  return { code: "VALUE_INVALID", level, params: { column }, exact };
}

export function forEarlierClients<Item extends { issues?: ImportIssue[] }>(item: Item): Item {
  return { ...item, ...(item.issues && { issues: item.issues.map(withKnownCode) }) };
}
