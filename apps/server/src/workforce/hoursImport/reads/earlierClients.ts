import type { ImportIssue } from "@quorvex/contracts/hoursImport";

/** A client shows a code that it has no text for as it is. So a new code goes with the nearest one of the last release. */
function withKnownCode(issue: ImportIssue): ImportIssue {
  const { code, level, params } = issue;
  if (code !== "COLUMN_NOT_IMPORTED") return issue;
  const exact = { code, params };
  return { code: "VALUE_INVALID", level, params: { column: params["header"] }, exact };
}

export function forEarlierClients<Item extends { issues?: ImportIssue[] }>(item: Item): Item {
  return { ...item, ...(item.issues && { issues: item.issues.map(withKnownCode) }) };
}
