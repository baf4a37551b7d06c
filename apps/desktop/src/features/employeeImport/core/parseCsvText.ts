import { belowGroups, type CountFields, employeeFieldsIn, headingsAt } from "./headers.ts";
import { headerNames, type TextTable } from "./table.ts";

const SEPARATORS = [",", ";", "\t"];
/** Room for the lines above the headings, and for the headings. */
const LONGEST_TOP = 20_000;

/** The most frequent one outside quotes in the first line; the earlier one on a tie. */
function mostFrequentIn(text: string): string {
  const [firstLine = ""] = text.split(/[\r\n]/u, 1);
  const unquoted = firstLine.replaceAll(/"[^"]*(?:"|$)/gu, "");
  const count = (separator: string) => unquoted.split(separator).length;
  return SEPARATORS.reduce((best, next) => (count(next) > count(best) ? next : best));
}

/** The one that makes the most known headings. A title line above them may have other marks. */
function separatorOf(text: string, fieldsIn: CountFields): string {
  const top = text.slice(0, LONGEST_TOP);
  const counts = SEPARATORS.map((separator) => {
    const rows = splitCells(top, separator).filter((row) => row.some(Boolean));
    return fieldsIn(rows[headingsAt(rows, fieldsIn)] ?? []);
  });
  const most = Math.max(...counts);
  return (most > 1 && SEPARATORS[counts.indexOf(most)]) || mostFrequentIn(text);
}

/** Line breaks are unified here, not in the whole text, which would copy the file. */
function tidied(cell: string): string {
  return (cell.includes("\r") ? cell.replaceAll(/\r\n?/gu, "\n") : cell).trim();
}

/** Takes text in slices: adding one character at a time would allocate a string for each. */
function splitCells(text: string, separator: string): string[][] {
  const rows: string[][] = [];
  /** Reused for every row. An array that grows by `push` would keep its spare room. */
  const cells: string[] = [];
  let count = 0;
  /** The current cell's text before `from`, without its quotes. */
  let cell = "";
  let from = 0;
  let isQuoted = false;
  for (let at = 0; at < text.length; at += 1) {
    const char = text.charAt(at);
    if (char === '"') {
      cell += text.slice(from, at);
      from = at + 1;
      // The second quote of a doubled pair is text, and begins the next slice.
      if (isQuoted && text[from] === '"') at += 1;
      else isQuoted = !isQuoted;
    } else if (!isQuoted && (char === separator || char === "\n" || char === "\r")) {
      cells[count] = tidied(cell + text.slice(from, at));
      count += 1;
      cell = "";
      if (char === "\r" && text[at + 1] === "\n") at += 1;
      from = at + 1;
      if (char === separator) continue;
      rows.push(cells.slice(0, count));
      count = 0;
    }
  }
  rows.push([...cells.slice(0, count), tidied(cell + text.slice(from))]);
  return rows;
}

type CsvTable = TextTable & { separator: string; rowNumbers: number[] };

/** Refuses nothing: a quote may open inside a cell or stay open, and rows keep their own length. */
export function parseCsvText(content: string, fieldsIn?: CountFields): CsvTable {
  return parseWithGroups(content, fieldsIn).table;
}

/** `above` is the line above the headings, which may name groups of columns. */
export function parseWithGroups(
  content: string,
  fieldsIn: CountFields = employeeFieldsIn,
): { table: CsvTable; above: readonly string[]; textsAbove: string[] } {
  const text = content.replace(/^\uFEFF/u, "");
  const separator = separatorOf(text, fieldsIn);
  const lines = splitCells(text, separator)
    .map((cells, index) => ({ cells, number: index + 1 }))
    .filter(({ cells }) => cells.some(Boolean));
  const rows = lines.map(({ cells }) => cells);
  const top = belowGroups(rows, headingsAt(rows, fieldsIn), fieldsIn);
  const table = {
    headers: headerNames(rows[top] ?? []),
    rows: rows.slice(top + 1),
    separator,
    rowNumbers: lines.slice(top + 1).map(({ number }) => number),
  };
  return {
    table,
    above: rows[top - 1] ?? [],
    textsAbove: rows.slice(0, top).flat().filter(Boolean),
  };
}
