/**
 * The columns of salaries. A file of part-timers may have the salary of a full-time job, the share of it that somebody works
 * (the FTE), and what they are really paid.
 */
import { ukToday } from "@quorvex/rules/calendar/days";
import { ageOn } from "@quorvex/rules/ni/niLetters";
import { amount } from "./coerce.ts";
import { type Matches, NO_COLUMN } from "./fields.ts";
import { _norm } from "./headers.ts";
import type { MatchedTable } from "./matchedTable.ts";
import { isShareHeading, type Share, sharesOf } from "./partTime.ts";
import { readDay } from "./readDay.ts";
import {
  amountIn,
  amountsAYear,
  HIGHEST_RATE,
  HIGHEST_WEEKLY_PAY,
  isPayHeading,
  isPayUnit,
  likelySalary,
  payCellAt,
  unitColumnOf,
} from "./readPay.ts";
import type { ImportTable } from "./table.ts";

const PAID = /actual|prorated?|prorata|salarypaid|paidsalary/u;
const FULL_TIME = /fulltimeequivalent|fulltime|fte/u;
const isPaidSalary = (header: string) => PAID.test(_norm(header)) && isPayHeading(header);

function isFullTimeSalary(header: string): boolean {
  const norm = _norm(header);
  return FULL_TIME.test(norm) && isPayHeading(norm.replace(FULL_TIME, ""));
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
  table: ImportTable,
  free: readonly string[],
): Matches {
  const { headers, rows } = table;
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
  const fixedSalary =
    find(isPaidSalary) ?? (matches.fixedSalary ? undefined : find(isFullTimeSalary));
  if (fixedSalary) return { ...matches, fixedSalary };
  // "Pay rate" can have salaries, too. As a column of salaries, it is read and asked about as both.
  const { hourlyPrice, ...others } = matches;
  const column = headers.indexOf(hourlyPrice ?? "");
  const isMixed =
    !matches.fixedSalary &&
    rows.some((_, row) => (amountIn(payCellAt(table, row, column)) ?? 0) > HIGHEST_WEEKLY_PAY);
  return hourlyPrice && isMixed ? { ...others, fixedSalary: hourlyPrice } : matches;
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

/** Where each person's salary stands. */
export function salaryHeaders(table: MatchedTable): (string | undefined)[] {
  const { headers, rows, matches } = table;
  const columns = [matches.fixedSalary, otherSalaryColumn(matches, headers)];
  return rows.map((_, row) =>
    columns.find((header = "") => isSalary(payCellAt(table, row, headers.indexOf(header)))),
  );
}

/** Hardly any full-time job is paid less in a year, so a lower amount is what a part-timer is paid. */
const LOWEST_FULL_TIME = 20_000;

const WEEKS_A_YEAR =
  /^(?:noof|paid|payable|work(?:ed|ing)?|contract(?:ed|ual)?|termtime|tto?)?(?:weeks|wks)(?:worked|paid)?(?:per|pa?|a|in)?(?:year|yr|annum)?$/u;
export const isWeeksHeading = (header: string) => WEEKS_A_YEAR.test(_norm(header));
/** Less isn't the part of a year that somebody works: the column may count something else. */
const FEWEST_WEEKS = 20;

/** The weeks a year of whoever works in term time only. */
export function partYears({ headers, rows }: ImportTable): (number | undefined)[] {
  const column = headers.findIndex(isWeeksHeading);
  return rows.map((row) => {
    const weeks = amount(row[column] ?? "") ?? 0;
    return weeks >= FEWEST_WEEKS && weeks < 52 ? weeks : undefined;
  });
}

/** Less than this part of the full-time salary beside it has been reduced for the weeks already. */
const LEAST_OF_WHOLE_YEAR = 0.97;

/** By row: true if the salary may be that of a whole year, also for whoever works in term time only. */
export function mayBeWholeYears(table: MatchedTable): boolean[] {
  const { headers, areFullTime = true } = table;
  const { shares } = sharesOf(table);
  const fullTime = headers.findIndex(isFullTimeSalary);
  return salaryHeaders(table).map((header, row) => {
    if (header === undefined) return false;
    const paid = likelySalary(header, payCellAt(table, row, headers.indexOf(header)));
    const whole = (amountIn(payCellAt(table, row, fullTime)) ?? 0) * (shares[row] ?? 1);
    const isReduced = paid < whole * LEAST_OF_WHOLE_YEAR;
    return !isReduced && (areFullTimeSalaries(header) ?? areFullTime);
  });
}

/** From this age on, nobody's minimum wage is lower. */
const ADULT_AGE = 21;

/**
 * True if a part-timer's amount can't be a full-time salary: the others of that column are then what people are paid, too.
 * But whoever would earn more than everybody full-time may be an exception.
 */
function arePaidSalaries(table: MatchedTable, header: string, shares: readonly Share[]): boolean {
  const { headers, rows, matches } = table;
  const [column, birthday] = [header, matches.dateOfBirth ?? ""].map((one) => headers.indexOf(one));
  const people = salaryHeaders(table).flatMap((own, row) => {
    if (own !== header) return [];
    const salary = likelySalary(header, payCellAt(table, row, column ?? -1));
    const age = ageOn(readDay(rows[row]?.[birthday ?? -1] ?? ""), ukToday());
    const isApprentice = rows[row]?.some((cell) => /\bapprentice/iu.test(cell));
    return [{ salary, share: shares[row], isAdult: (age ?? 0) >= ADULT_AGE && !isApprentice }];
  });
  const partTimers = people.filter(({ share = 0 }) => share < 1);
  const fullTime = people.filter(({ share = 0 }) => share >= 1).map(({ salary }) => salary);
  return (
    partTimers.some(({ salary, isAdult }) => isAdult && salary < LOWEST_FULL_TIME) &&
    partTimers.every(({ salary, share = 0 }) => salary / share <= Math.max(0, ...new Set(fullTime)))
  );
}

/** The salary column, if somebody works part-time and only the user knows whether its amounts are what people are paid. */
export function unclearSalaryColumn(table: MatchedTable): string | undefined {
  const { headers } = table;
  const { shares, areSaid } = sharesOf(table);
  const isUnclear = (header: string, cell: string) => {
    const isFullTime = areFullTimeSalaries(header);
    // Beside "FTE salary", a plain "Salary" is what people are paid.
    if (isFullTime === undefined && headers.some(isFullTimeSalary)) return false;
    if (areSaid) return isFullTime === undefined;
    // Nobody writes "Monthly pay" above what somebody would be paid for more hours.
    const isPay = /pay|wage/u.test(_norm(header)) && (amountsAYear(header) ?? 1) > 1;
    return isFullTime ?? (!isPay && likelySalary(header, cell) >= LOWEST_FULL_TIME);
  };
  const unclear = salaryHeaders(table).find(
    (header, row) =>
      header &&
      (shares[row] ?? 0) < 1 &&
      isUnclear(header, payCellAt(table, row, headers.indexOf(header))),
  );
  return unclear && !arePaidSalaries(table, unclear, shares) ? unclear : undefined;
}

/** "FTE pa" and "28,500 FTE" say it of one person; "0.6 FTE" is a share. */
const FULL_TIME_CELL = /^(?:£?\d[\d.,]{3,}k?\s*)?(?:fte|full[ -]time equivalent)\b(?!\s*[\d.])/iu;

/** The part of each salary that is paid; undefined if only the user knows it. */
export function paidShares(
  table: MatchedTable,
): (header: string, row: number) => number | undefined {
  const { shares, areSaid } = sharesOf(table);
  return (header, row) => {
    const isNamed = areFullTimeSalaries(header);
    const isFullTime = areSaid
      ? (isNamed ?? table.areFullTime)
      : isNamed !== false && table.areFullTime;
    const isSaid = table.rows[row]?.some((cell) => FULL_TIME_CELL.test(cell.trim()));
    return isFullTime || isSaid ? shares[row] : 1;
  };
}

/**
 * By row, of a part-timer's full-time salary: that the file doesn't say which part of it is paid, or how many hours a full-time
 * job was taken to have.
 */
export function partialSalaries(
  table: MatchedTable,
): { lacksShare?: boolean; fullWeek?: number }[] {
  const { fullWeeks = [] } = sharesOf(table);
  const shareOf = paidShares(table);
  return salaryHeaders(table).map((header, row) => {
    const share = header === undefined ? 1 : shareOf(header, row);
    if (share === undefined) return { lacksShare: true };
    const fullWeek = share < 1 && fullWeeks[row];
    return fullWeek ? { fullWeek } : {};
  });
}

/** The columns that the salaries are read from. The FTE is one only if somebody's amount is, or may be, a full-time salary. */
export function salaryColumnsOf(table: MatchedTable): string[] {
  const { matches } = table;
  const salaries = [...new Set(salaryHeaders(table))].flatMap((header) => header ?? []);
  const units = [...salaries, matches.hourlyPrice].flatMap((header = NO_COLUMN) => {
    if (!table.headers.includes(header)) return [];
    const column = unitColumnOf(table, table.headers.indexOf(header));
    return table.rows.some((row) => isPayUnit(row[column] ?? ""))
      ? (table.headers[column] ?? [])
      : [];
  });
  const read = [...salaries, ...units];
  const isShared = read.some(areFullTimeSalaries) || unclearSalaryColumn(table) !== undefined;
  return isShared ? [...read, ...table.headers.filter(isShareHeading)] : read;
}
