import { headerNames, type TextTable } from "./table.ts";

const SEPARATORS = [",", ";", "\t"];

/** The most frequent one outside quotes in the first line; the earlier one on a tie. */
function separatorOf(text: string): string {
  const [firstLine = ""] = text.split("\n", 1);
  const unquoted = firstLine.replaceAll(/"[^"]*(?:"|$)/gu, "");
  const count = (separator: string) => unquoted.split(separator).length;
  return SEPARATORS.reduce((best, next) => (count(next) > count(best) ? next : best));
}

function splitCells(text: string, separator: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  let cell = "";
  let isQuoted = false;
  for (let at = 0; at < text.length; at += 1) {
    const char = text.charAt(at);
    if (char === '"' && isQuoted && text[at + 1] === '"') {
      cell += char;
      at += 1;
    } else if (char === '"') {
      isQuoted = !isQuoted;
    } else if (isQuoted || (char !== separator && char !== "\n")) {
      cell += char;
    } else {
      row.push(cell.trim());
      cell = "";
      if (char === separator) continue;
      rows.push(row);
      row = [];
    }
  }
  return [...rows, [...row, cell.trim()]];
}

/** Refuses nothing: a quote may open inside a cell or stay open, and rows keep their own length. */
export function parseCsvText(content: string): TextTable & { separator: string } {
  const text = content.replace(/^\uFEFF/u, "").replaceAll(/\r\n?/gu, "\n");
  const separator = separatorOf(text);
  const [first = [], ...rows] = splitCells(text, separator).filter((row) => row.some(Boolean));
  return { headers: headerNames(first), rows, separator };
}
