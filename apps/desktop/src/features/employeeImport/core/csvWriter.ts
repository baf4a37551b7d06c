/** CSV that a spreadsheet opens correctly, and in which it runs no cell as a formula. */
import type { TextTable } from "./table.ts";

const FORMULA_START = /^[=+\-@\t\r]/u;
const SIGNED_NUMBER = /^[+-]?[\d ().]+$/u;

function quoted(cell: string): string {
  return /[",;\r\n]/u.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell;
}

export function withoutFormula(cell: string): string {
  return FORMULA_START.test(cell) ? `'${cell}` : cell;
}

export function csvText({ headers, rows }: TextTable, guard: (cell: string) => string): string {
  const lines = [headers, ...rows].map((row) => row.map((cell) => quoted(guard(cell))).join(","));
  return `\uFEFF${lines.join("\r\n")}`;
}

/** Negative amounts and telephone numbers such as "+44 113 496 0000" stay as they are. */
export function tableToCsv(table: TextTable): string {
  return csvText(table, (cell) => (SIGNED_NUMBER.test(cell) ? cell : withoutFormula(cell)));
}
