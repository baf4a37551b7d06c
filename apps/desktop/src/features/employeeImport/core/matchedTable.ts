/** A file's table with its column matches, and what the user said and corrected. */
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { bareName } from "./absences.ts";
import { frequencyInHeading, headingsAbove } from "./cellDoubts.ts";
import { type FieldKey, type Matches, NO_COLUMN } from "./fields.ts";
import { salaryUnit } from "./readPay.ts";
import { hasOnlyInitials, type NameOrder } from "./splitName.ts";
import type { ImportTable } from "./table.ts";

/** What the user typed in place of the file's cells, by row. */
export type Corrections = ReadonlyMap<number, Partial<Record<FieldKey, string>>>;

export interface MatchedTable extends ImportTable {
  matches: Matches;
  companyId?: string;
  corrections?: Corrections;
  /** How many amounts of the salary column make a year, if the user had to say it: "own" for each person's pay frequency. */
  salariesAYear?: number | "own";
  /** Whether the user said that the salary column has full-time salaries. */
  areFullTime?: boolean;
  /** Whether the user said that 37.30 hours are 37 hours and 30 minutes. */
  areMinutes?: boolean;
  /** Which name comes first in the column of names, if the user said it. */
  nameOrder?: NameOrder;
  /** How often everybody at the company is paid. Whoever has no pay frequency in the file is paid as often. */
  usualFrequency?: PayFrequency;
}

export function columnOf(headers: readonly string[], header: string | undefined): number {
  return header === undefined || header === NO_COLUMN ? -1 : headers.indexOf(header);
}

/** How many amounts of the salary column make a year. Undefined if neither its heading nor the user says it. */
export function salariesAYear(
  { matches, salariesAYear: told }: MatchedTable,
  header = matches.fixedSalary ?? "",
): number | "own" | undefined {
  return salaryUnit(header) ?? told;
}

/** True if the file says how often people are paid. */
export function saysFrequencies({ headers, rows, matches }: MatchedTable): boolean {
  return (
    headers.includes(matches.payrollType ?? "") || headingsAbove(rows).some(frequencyInHeading)
  );
}

/** Chosen for both kinds of pay, a column is read as that of the salaries: the amounts or the pay types tell the rates. */
export function withOnePayColumn({ hourlyPrice, ...others }: Matches): Matches {
  const isShared = hourlyPrice === others.fixedSalary;
  return { ...others, ...(hourlyPrice && !isShared && { hourlyPrice }) };
}

/** Without any of their names, each person would have to be typed in. */
export const hasNames = ({ headers, matches }: MatchedTable) =>
  [matches.firstName, matches.lastName].some((header) => columnOf(headers, header) >= 0);

export function hasOneNameColumn({ matches }: Pick<MatchedTable, "matches">): boolean {
  return matches.firstName !== undefined && matches.firstName === matches.lastName;
}

/** A title, a total or a remark has fewer cells. */
const FEWEST_CELLS_OF_PERSON = 3;

/** The people's whole names in the column that has both; none if there is no such column. */
export function fullNames({ headers, rows, matches }: MatchedTable): string[] {
  const column = hasOneNameColumn({ matches }) ? columnOf(headers, matches.lastName) : -1;
  if (column < 0) return [];
  const people = rows.filter((row) => row.filter(Boolean).length >= FEWEST_CELLS_OF_PERSON);
  return people
    .map((row) => bareName(row[column] ?? ""))
    .filter((name) => name && !hasOnlyInitials(name));
}
