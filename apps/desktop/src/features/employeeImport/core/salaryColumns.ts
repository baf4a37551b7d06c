/**
 * The columns of salaries. A file of part-timers may have the salary of a full-time job, the share of it that somebody works
 * (the FTE), and what they are really paid.
 */
import { amount } from "./coerce.ts";
import { type Matches, NO_COLUMN } from "./fields.ts";
import { _norm } from "./headers.ts";
import { HIGHEST_RATE, isPayHeading } from "./readPay.ts";
import type { TextTable } from "./table.ts";

const PAID = /actual|prorated?|prorata/u;
const FULL_TIME = /fulltimeequivalent|fulltime|fte/u;
const SHARE =
  /^(?:%|percentage)?(?:of)?(?:fte|wte|(?:full|whole)timeequivalent)(?:%|ratio|factor|value)?$|^(?:%|percentage)(?:of)?(?:ft|fulltime|hours|contract)$|^(?:ft|fulltime|parttime|contract)%$/u;

const isPaidSalary = (header: string) => PAID.test(_norm(header)) && isPayHeading(header);

function isFullTimeSalary(header: string): boolean {
  const norm = _norm(header);
  return FULL_TIME.test(norm) && isPayHeading(norm.replace(FULL_TIME, ""));
}

/** A column of FTEs. */
export const isShareHeading = (header: string) => SHARE.test(_norm(header));

const shareColumn = (headers: readonly string[]) => headers.findIndex(isShareHeading);

/** The weekly hours of a full-time job. */
const FULL_WEEK = { least: 30, most: 48 };

/** The part of a full-time job that each person works: 0.5 for "0.5", "50%" and "50", and for 18.75 beside 37.5 hours. */
export function sharesOf({ headers, rows }: TextTable): number[] {
  const column = shareColumn(headers);
  const cells = rows.map((row) => row[column] ?? "");
  const shares = cells.map((cell) => amount(cell.replace(/\s*%$/u, "")) ?? 0);
  const most = shares.reduce((max, share) => Math.max(max, share), 0);
  const areHours = most >= FULL_WEEK.least && most <= FULL_WEEK.most;
  return shares.map((share, row) => {
    if (share <= 0) return 1;
    if (cells[row]?.includes("%")) return share / 100;
    return share <= 2 ? share : share / (areHours ? most : 100);
  });
}

const isSalary = (cell = "") =>
  /[1-9]/u.test(cell) && !((amount(cell) ?? Infinity) <= HIGHEST_RATE);

/** No month has more. */
const MOST_HOURS = 31 * 24;

/** "Actual" alone can be the hours of a month, beside their budget. */
const mayBeHours = (header: string, cell = "") =>
  _norm(header) === "actual" && (amount(cell) ?? 0) <= MOST_HOURS;

/** What people are paid comes before the salary of a full-time job, which needs their share to be of use. */
export function withPaidSalary(
  matches: Matches,
  { headers, rows }: TextTable,
  free: readonly string[],
): Matches {
  const used = new Set(
    Object.entries(matches).flatMap(([key, header]) => (key === "fixedSalary" ? [] : header)),
  );
  const find = (isMeant: (header: string) => boolean) =>
    free.find((header) => {
      const column = headers.indexOf(header);
      const hasSalary = rows.some(
        ({ [column]: cell }) => isSalary(cell) && !mayBeHours(header, cell),
      );
      return isMeant(header) && !used.has(header) && hasSalary;
    });
  const isUnmatched = !matches.fixedSalary && shareColumn(headers) >= 0;
  const fixedSalary = find(isPaidSalary) ?? (isUnmatched ? find(isFullTimeSalary) : undefined);
  return fixedSalary ? { ...matches, fixedSalary } : matches;
}

/** Whoever works full-time often has an empty cell under "Pro rata salary": the salary is then in this column. */
export function otherSalaryColumn(
  { fixedSalary = NO_COLUMN, ...others }: Matches,
  headers: readonly string[],
) {
  if (!isPaidSalary(fixedSalary)) return undefined;
  const used = new Set(Object.values(others));
  return headers.find(
    (header) =>
      !used.has(header) &&
      !isPaidSalary(header) &&
      (isFullTimeSalary(header) ||
        (/salary|annual|maas/u.test(_norm(header)) && isPayHeading(header))),
  );
}

/** Whether a column has full-time salaries. Undefined if its heading doesn't say it. */
export function areFullTimeSalaries(header: string): boolean | undefined {
  if (isPaidSalary(header)) return false;
  return isFullTimeSalary(header) ? true : undefined;
}

type MatchedTable = TextTable & { matches: Matches };

/** Where each person's salary stands. */
function salaryHeaders({ headers, rows, matches }: MatchedTable): (string | undefined)[] {
  const columns = [matches.fixedSalary, otherSalaryColumn(matches, headers)];
  return rows.map((cells) =>
    columns.find((header = "") => isSalary(cells[headers.indexOf(header)])),
  );
}

const WEEKS_A_YEAR =
  /^(?:noof|paid|payable|work(?:ed|ing)?|contract(?:ed|ual)?|termtime|tto?)?(?:weeks|wks)(?:worked|paid)?(?:per|pa?|a)?(?:year|yr|annum)?$/u;
/** Less isn't the part of a year that somebody works: the column may count something else. */
const FEWEST_WEEKS = 20;

/** The weeks a year of whoever works in term time only, if the salary may be that of a whole year. */
export function partYears(table: MatchedTable & { areFullTime?: boolean }): (number | undefined)[] {
  const { headers, rows, areFullTime = true } = table;
  const column = headers.findIndex((header) => WEEKS_A_YEAR.test(_norm(header)));
  if (column < 0) return [];
  return salaryHeaders(table).map((header, row) => {
    const weeks = amount(rows[row]?.[column] ?? "") ?? 0;
    const isPartYear = weeks >= FEWEST_WEEKS && weeks < 52;
    return isPartYear && header && (areFullTimeSalaries(header) ?? areFullTime) ? weeks : undefined;
  });
}

/** The salary column, if somebody works part-time and only the user knows whether its amounts are what people are paid. */
export function unclearSalaryColumn(table: MatchedTable): string | undefined {
  const { headers } = table;
  // Beside "FTE salary", a plain "Salary" is what people are paid.
  if (shareColumn(headers) < 0 || headers.some(isFullTimeSalary)) return undefined;
  const shares = sharesOf(table);
  return salaryHeaders(table).find(
    (header, row) => header && (shares[row] ?? 1) < 1 && areFullTimeSalaries(header) === undefined,
  );
}

/** The columns that the salaries are read from. The FTE is one only if somebody's amount is, or may be, a full-time salary. */
export function salaryColumnsOf(table: MatchedTable): string[] {
  const read = [...new Set(salaryHeaders(table))].flatMap((header) => header ?? []);
  const isShared = read.some(areFullTimeSalaries) || unclearSalaryColumn(table) !== undefined;
  return isShared ? [...read, ...table.headers.filter(isShareHeading)] : read;
}
