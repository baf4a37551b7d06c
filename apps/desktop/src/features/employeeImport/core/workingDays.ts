/** On how many days a week people work, as files say it. Holiday is counted in such days. */
import { _norm } from "./headers.ts";
import type { MatchedTable } from "./matchedTable.ts";
import type { ImportTable } from "./table.ts";
import { DAYS_A_WEEK } from "./unclearColumns.ts";

/** By row, from a column such as "Days per week". Higher numbers count something else. */
export function daysInColumn({ headers, rows }: ImportTable): number[] {
  const column = headers.findIndex((header) => DAYS_A_WEEK.test(_norm(header)));
  const days = rows.map((row) => Number.parseFloat((row[column] ?? "").replace(",", ".")) || 0);
  return days.every((count) => count <= 7) ? days : [];
}

const PLAIN_DAYS = /^(?:[0-7](?:[.,]\d+)?(?: days?)?)?$/iu;

/** Such a column, unless its cells say more than the days. */
export const daysHeader = ({ headers, rows }: ImportTable) =>
  headers.find(
    (header, column) =>
      DAYS_A_WEEK.test(_norm(header)) &&
      rows.every((row) => PLAIN_DAYS.test(row[column]?.trim() ?? "")),
  );

const DAYS_IN_WORDS = /^([1-4](?:\.5)?) days?(?=$|\s*[(/]| (?:a|per) w| pw)/iu;
/** "3 days" can be those of a sickness, too. */
const OF_ABSENCE = /sick|holiday|leave|absen|notice|training|izin/u;

/** 3 for "3 days (Mon-Wed)". */
export function daysInWords(heading: string, cell: string): number | undefined {
  const days = OF_ABSENCE.test(_norm(heading)) ? undefined : DAYS_IN_WORDS.exec(cell.trim())?.[1];
  return days ? Number(days) : undefined;
}

/** Longer days are those of fewer people, and of a mistake in the file. */
const LONGEST_DAY_HOURS = 13;

/** The days of a person with these hours a week. Undefined if the file doesn't say them. */
export function daysAWeek(
  table: MatchedTable,
): (row: number, weeklyHours: number | null) => number | undefined {
  const { headers, rows, textRows = rows } = table;
  const counted = daysInColumn(table);
  return (row, weeklyHours) => {
    const inWords = (textRows[row] ?? []).map((cell, at) => daysInWords(headers[at] ?? "", cell));
    return [counted[row], ...inWords].find(
      (days) => days !== undefined && days > 0 && (weeklyHours ?? 0) <= days * LONGEST_DAY_HOURS,
    );
  };
}
