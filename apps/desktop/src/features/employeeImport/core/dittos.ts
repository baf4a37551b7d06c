import type { ImportTable } from "./table.ts";

/** "The same as above": a mark of its own in a cell. */
const DITTO = /^(?:["”“″〃]|''|,,|-\s?["”]\s?-|ditto|do\.)$/iu;

function filled(rows: string[][]): string[][] {
  if (!rows.some((cells) => cells.some((cell) => DITTO.test(cell.trim())))) return rows;
  const all: string[][] = [];
  for (const cells of rows) {
    const above = all.at(-1) ?? [];
    all.push(cells.map((cell, column) => (DITTO.test(cell.trim()) ? (above[column] ?? "") : cell)));
  }
  return all;
}

/** Gives each ditto mark the value of the cell above it. */
export function withoutDittos(table: ImportTable): ImportTable {
  const { rows, textRows } = table;
  return { ...table, rows: filled(rows), ...(textRows && { textRows: filled(textRows) }) };
}
