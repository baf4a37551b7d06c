/** Comparing the headers of hours files: only letters a to z and digits count, in no matter which case. */
import { textOf } from "../../rti/fieldText.ts";

/**
 * "payrollId", "Payroll ID" and "payroll_id" all become "payroll id". Locale-independent, so it is stable.
 */
export function normHeader(header: unknown): string {
  return textOf(header)
    .replace(/([a-z])(?=[A-Z])/gu, "$1 ")
    .replace(/[^A-Za-z0-9]+/gu, " ")
    .trim()
    .toLowerCase();
}

const ABBREVIATIONS: Readonly<Record<string, string>> = {
  emp: "employee",
  hrs: "hours",
  no: "number",
  num: "number",
};

/** "Time worked", "Plain time" and, beside "T1.5", "T1". */
const HOURS_AS_TIME = /^(?:time worked|(?:basic|flat|plain|single) time|[tx] ?1)$/u;

/** "staff number" of "Staff no", and "duration" of "Duration (decimal)". */
export function headerInFull(header: unknown): string {
  const heading = normHeader(header).replaceAll(/\w+/gu, (word) => ABBREVIATIONS[word] ?? word);
  return heading
    .replace(/(?<=\b(?:duration|hours|time)) (?:decimal|hh mm)$/u, "")
    .replace(HOURS_AS_TIME, "hours worked");
}

const HOURS = /\b(?:h|hrs?|hours?|saat)\b/u;

/** True for "Holiday (hrs)" and "Hours worked". */
export function saysHours(header: unknown): boolean {
  return HOURS.test(normHeader(header));
}

/** Identifies a file layout by its headers, regardless of column order. */
export function headerFingerprint(headers: readonly string[]): string {
  return headers.map(normHeader).filter(Boolean).toSorted().join("\n");
}

/** As spreadsheets name a column. */
export function letterOf(index: number): string {
  const last = String.fromCodePoint(65 + (index % 26));
  return index < 26 ? last : letterOf(Math.floor(index / 26) - 1) + last;
}

/** The name of a column without a heading. */
export function letteredColumn(index: number): string {
  return `Column ${letterOf(index)}`;
}

/** The name of a second column with the same heading: "Hours (D)". */
export function withLetter(heading: string, index: number): string {
  return `${heading} (${letterOf(index)})`;
}

const LETTER = / \([A-Z]\)$/u;

/** The heading as the file has it. If the column's place isn't known, any letter counts. */
export function withoutLetter(heading: string, index?: number): string {
  if (index === undefined) return heading.replace(LETTER, "");
  const letter = withLetter("", index);
  return heading.endsWith(letter) ? heading.slice(0, -letter.length) : heading;
}
