/** The table that `./dev bench` prints. Its columns have fixed widths, so each row can show as soon as it is measured. */
import type { Limit } from "@quorvex/server/bench/report";

/** The exit code of a benchmark that ran to its end but missed a limit. */
export const LIMIT_MISSED = 3;

const WIDTHS = [62, 38, 18, 6];

const INDENT = "    ";

/** Breaks at spaces, and indents the lines after the first. */
function wrapped(text: string, width: number): string[] {
  const end = text.length > width ? text.lastIndexOf(" ", width) : -1;
  if (end <= INDENT.length) return [text];
  return [text.slice(0, end), ...wrapped(INDENT + text.slice(end + 1), width)];
}

function linesOf(cells: readonly string[]): string {
  const columns = WIDTHS.map((width, index) => wrapped(cells[index] ?? "", width));
  const height = Math.max(...columns.map((column) => column.length));
  return Array.from({ length: height }, (_, line) =>
    WIDTHS.map((width, index) => (columns[index]?.[line] ?? "").padEnd(width))
      .join("  ")
      .trimEnd(),
  ).join("\n");
}

export const TABLE_HEAD = [
  linesOf(["what", "figure", "limit", "result"]),
  linesOf(WIDTHS.map((width) => "-".repeat(width))),
].join("\n");

export function tableRow(what: string, figure: string, limit?: Limit): string {
  const verdict = limit ? [limit.text, limit.isMet ? "met" : "MISSED"] : [];
  return linesOf([`  ${what}`, figure, ...verdict]);
}
