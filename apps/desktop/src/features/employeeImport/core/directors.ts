/** A column "Director" that says yes or no of each person. */
import { _norm } from "./headers.ts";
import type { MatchedTable } from "./matchedTable.ts";
import { meaningOf } from "./words.ts";

const HEADING = /^(?:isa?)?(?:company|statutory)?director(?:yn|yesno)?\?*$/u;

/** Undefined if it also says something else, such as "since June": that is named beside the person. */
export function directorColumn({
  headers,
  rows,
  matches,
}: Pick<MatchedTable, "headers" | "rows" | "matches">): string | undefined {
  const used = new Set(Object.values(matches));
  return headers.find(
    (header, column) =>
      HEADING.test(_norm(header)) &&
      !used.has(header) &&
      rows.every(({ [column]: cell }) => !cell || meaningOf("yesNo", cell) !== undefined),
  );
}

/** By row; undefined where the file doesn't say it. */
export function directorsOf(table: MatchedTable): (boolean | undefined)[] {
  const column = table.headers.indexOf(directorColumn(table) ?? "");
  return table.rows.map(({ [column]: cell }) =>
    cell ? meaningOf("yesNo", cell) === "yes" : undefined,
  );
}
