/**
 * Columns of numbers that nobody has decided about, such as Overtime beside Hours in a file that no template knows. They
 * may pay something, so they are named until somebody maps them or chooses not to import them.
 */
import type { ColumnMapping, ImportCells, ImportIssue } from "@quorvex/contracts/hoursImport";
import { parseHours, parseNumber } from "./cellValues.ts";
import { guessedTarget } from "./guessMapping.ts";
import { normHeader } from "./headers.ts";

/** Words in the headers of numbers that pay nothing by themselves. */
const OTHER_NUMBERS =
  /\b(?:age|balance|code|cost|day|gross|id|mobile|month|net|no|number|phone|postcode|ref|reference|salary|telephone|total|week|year|ytd)\b/u;
/** "Mon", "Thursday" and "Fri 30 10", but not "Sunday premium". */
const WEEKDAY =
  /^(?:mon(?:day)?|tue(?:s(?:day)?)?|wed(?:s|nesday)?|thu(?:rs?(?:day)?)?|fri(?:day)?|sat(?:urday)?|sun(?:day)?)(?: \d+)*$/u;
const WORKING_DAYS = 5;
/** Above this, a number is a day of a spreadsheet, a yearly salary or a telephone number. */
const LARGEST = 20_000;

export interface UnreadColumn {
  index: number;
  /** The same object for every row, because a file has up to 150,000. */
  issue: ImportIssue;
}

export function unreadColumns(
  { columns }: ColumnMapping,
  headers: readonly string[],
): UnreadColumn[] {
  const decided = new Set(columns.map(({ source }) => source));
  const isDay = (header: string) => !decided.has(header) && WEEKDAY.test(normHeader(header));
  // The normal hours are the total of a rota's days. "Sat" alone may be paid on top.
  const areDaysCounted =
    columns.some(({ target, kind = "normal" }) => target === "hours" && kind === "normal") &&
    headers.filter(isDay).length >= WORKING_DAYS;
  return headers.flatMap((header, index) => {
    const name = normHeader(header);
    if (name === "" || decided.has(header) || OTHER_NUMBERS.test(name)) return [];
    if (areDaysCounted && isDay(header)) return [];
    // The guess passes over a second total of the hours or the pay.
    if (guessedTarget(header) !== undefined) return [];
    return { index, issue: { code: "COLUMN_NOT_IMPORTED", level: "warning", params: { header } } };
  });
}

export function hasNumber(
  cells: ImportCells,
  { index }: UnreadColumn,
  { hoursFormat, decimal }: ColumnMapping["format"],
): boolean {
  const cell = cells[index];
  const number = parseNumber(cell, decimal);
  if (typeof number === "number") return number > 0 && number < LARGEST;
  const hours = hoursFormat === "hhmm" ? parseHours(cell, hoursFormat) : null;
  return typeof hours === "object" && hours !== null && "minutes" in hours && hours.minutes > 0;
}
