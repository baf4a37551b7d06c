/** The rows and columns of a sheet that a filter or a person has hidden. */
import { zipSync } from "fflate";
import { MAX_COLS, MAX_ROWS } from "./limits.ts";

const ROW = /<(?:\w+:)?row\b([^<>]*?)\/?>/gu;
const COLUMN = /<(?:\w+:)?col\b([^<>]*?)\/?>/gu;
const TEXTS = /sharedStrings\.xml$/iu;

function withoutCells(sheet: Buffer): Buffer {
  const rows: string[] = [];
  const text = sheet.toString("latin1");
  for (const [, attributes = ""] of text.matchAll(ROW)) {
    if (rows.push(`<row${attributes}></row>`) > MAX_ROWS) break;
  }
  const columns: string[] = [];
  for (const [, attributes = ""] of text.matchAll(COLUMN)) {
    if (columns.push(`<col${attributes}/>`) > MAX_COLS) break;
  }
  const cols = columns.length > 0 ? `<cols>${columns.join("")}</cols>` : "";
  const xml = `<worksheet>${cols}<sheetData>${rows.join("")}</sheetData></worksheet>`;
  return Buffer.from(xml, "latin1");
}

/**
 * A copy of the workbook without cells, or null if no sheet hides anything. The parser only tells which rows are hidden if it
 * also reads the style of every cell, which takes half as long again.
 */
export function emptyRowsOf(parts: ReadonlyMap<string, Buffer>): Buffer | null {
  const sheets = [...parts].filter(([, part]) => part.includes("sheetData>"));
  if (!sheets.some(([, part]) => part.includes(" hidden="))) return null;
  const others = [...parts].filter(([name]) => !TEXTS.test(name));
  const empty = sheets.map(([name, part]) => [name, withoutCells(part)] as const);
  const copied = Object.fromEntries([...others, ...empty]);
  return Buffer.from(zipSync(copied, { level: 0 }).buffer);
}
