/** What a spreadsheet would run as a formula. */
const FORMULA = /^[=+\-@\t\r]/u;

type CsvValue = string | number | null | undefined;

function csvCell(value: CsvValue): string {
  const text = String(value ?? "");
  const harmless = typeof value === "string" && FORMULA.test(text) ? `'${text}` : text;
  return `"${harmless.replaceAll('"', '""')}"`;
}

/** Every cell is quoted, because the texts come from untrusted files. */
export function csvLine(cells: readonly CsvValue[]): string {
  return `${cells.map(csvCell).join(",")}\r\n`;
}
