/** What a spreadsheet would run as a formula. */
const FORMULA = /^[=+\-@\t\r]/u;

function csvCell(value: unknown): string {
  const text = String(value ?? "");
  const harmless = typeof value === "string" && FORMULA.test(text) ? `'${text}` : text;
  return `"${harmless.replaceAll('"', '""')}"`;
}

/** Every cell is quoted, because the texts come from files of strangers. */
export function csvLine(cells: readonly unknown[]): string {
  return `${cells.map(csvCell).join(",")}\r\n`;
}
