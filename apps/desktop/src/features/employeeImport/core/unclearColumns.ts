/** Headings such as "Pay" and "Hours": only the cells, and those beside them, tell what the column is. */
import { amount } from "./coerce.ts";
import type { FieldKey, Matches } from "./fields.ts";
import { _norm } from "./headers.ts";
import { decimalHours } from "./hoursWithMinutes.ts";
import { MOST_WEEKLY_HOURS } from "./readHours.ts";
import { amountsAYear, salaryUnit } from "./readPay.ts";
import type { TextTable } from "./table.ts";
import { meaningOf } from "./words.ts";

export interface HeadedColumn {
  header: string;
  /** The heading in its usual forms. */
  forms: readonly string[];
}

interface Cells {
  own: string;
  /** The cell of another field's column. */
  beside: (key: FieldKey) => string;
}

const isAmount = (text: string) => (amount(text) ?? 0) > 0;
/** "£28,500 pa" too. */
const beginsWithAmount = (text: string) => /^£?\s*(?:0[.,])?[1-9]/u.test(text);

const PAY = new Set([
  "pay",
  "wage",
  "wages",
  "basic",
  "amount",
  "payamount",
  "howmuch",
  "gross",
  "pays",
  "compensation",
  "remuneration",
]);

/** What somebody has earned also stands in a column "Pay", beside their hourly rate. */
function areSalaries({ header, forms }: HeadedColumn, rows: readonly Cells[]): boolean {
  const isNamed =
    forms.some((form) => PAY.has(form)) ||
    amountsAYear(header) !== undefined ||
    salaryUnit(header) === "own";
  const paid = rows.filter(({ own }) => beginsWithAmount(own));
  return isNamed && paid.length > 0 && !paid.some(({ beside }) => isAmount(beside("hourlyPrice")));
}

export const DAYS_A_WEEK =
  /^(?:(?:no|number)of)?(?:contract(?:ed)?|working)?days(?:worked)?(?:(?:per|a)?week|pw|wk)?$/u;
const MOST_HOURS_A_DAY = 12;

/** True if the hours may be those of a day: 7.5 beside 5 in a column "Days". */
export function mayBeHoursOfDay({ headers, rows }: TextTable, hours: readonly string[]): boolean {
  const column = headers.findIndex((header) => DAYS_A_WEEK.test(_norm(header)));
  const days = rows.map((row) => amount(row[column] ?? "") ?? 0);
  return (
    days.some((count) => count > 1) &&
    days.every((count) => count <= 7) &&
    !hours.some((cell) => Number(decimalHours(cell)) > MOST_HOURS_A_DAY)
  );
}

const HOURS = new Set(["hours", "stdhrs", "standardhours", "normalhours", "usualhours"]);
const FULL_WEEK = { least: 35, most: 40 };

/**
 * The hours of a month look like those of a week if nobody works much. A full week of somebody paid monthly tells. So do whole
 * quarters of an hour, because 20 hours a week are 86.67 a month, and a column with the hours of each person's own pay period:
 * the longer ones are then read as such.
 */
function areWeeklyHours({ forms }: HeadedColumn, rows: readonly Cells[]): boolean {
  if (!forms.some((form) => HOURS.has(form))) return false;
  const isLong = ({ own }: Cells) => Number(own) > MOST_WEEKLY_HOURS;
  const freqOf = ({ beside }: Cells) => meaningOf("payFrequency", beside("payrollType"));
  const weekly = rows.filter((row) => isAmount(row.own) && !isLong(row));
  const notPaidWeekly = weekly.filter((row) => freqOf(row) !== "W1");
  const long = rows.filter(isLong);
  if (long.length > 0) {
    return notPaidWeekly.length === 0 && long.every((row) => (freqOf(row) ?? "W1") !== "W1");
  }
  const isFullWeek = ({ own }: Cells) =>
    Number(own) >= FULL_WEEK.least && Number(own) <= FULL_WEEK.most;
  const isOfMonth = (row: Cells) => (freqOf(row) ?? "M1") === "M1";
  const areQuarters = weekly.every(({ own }) => Number.isInteger(Number(own) * 4));
  const isClear =
    notPaidWeekly.length === 0 ||
    notPaidWeekly.some(isFullWeek) ||
    (areQuarters && notPaidWeekly.every(isOfMonth));
  return weekly.length * 2 > rows.length && isClear;
}

const PERIOD = "month(?:ly)?|fortnight(?:ly)?|(?:4|four)week(?:s|ly)|annual|annum|year(?:ly)?";
const HOURS_OF_PERIOD = new RegExp(`^(?:${PERIOD})hours$|^hours(?:per|an?)?(?:${PERIOD}|pm)$`, "u");

/** "Contracted hrs/month": the heading says it all. */
const areHoursOfPeriod = ({ forms }: HeadedColumn, rows: readonly Cells[]) =>
  forms.some((form) => HOURS_OF_PERIOD.test(form)) && rows.some(({ own }) => isAmount(own));

const RULES = [
  ["fixedSalary", areSalaries],
  ["hoursBand", areWeeklyHours],
  ["hoursBand", areHoursOfPeriod],
] as const;

/** Adds the matches that leave no doubt. */
export function withUnclearColumns(
  matches: Matches,
  { headers, rows }: TextTable,
  columns: readonly HeadedColumn[],
): Matches {
  const found = { ...matches };
  const cellAt = (row: readonly string[], header = "") =>
    row[headers.indexOf(header)]?.trim() ?? "";
  for (const [key, isMeant] of RULES) {
    if (found[key] !== undefined) continue;
    const column = columns.find((one) => {
      const cells = rows.map((row) => ({
        // Without the "hrs" or "pa" behind the number.
        own: decimalHours(cellAt(row, one.header)),
        beside: (other: FieldKey) => cellAt(row, found[other]),
      }));
      const filled = cells.filter(({ own }) => own !== "");
      const hours = key === "hoursBand" ? filled.map(({ own }) => own) : [];
      return (
        isMeant(one, filled) && !(hours.length > 0 && mayBeHoursOfDay({ headers, rows }, hours))
      );
    });
    if (column) found[key] = column.header;
  }
  return found;
}
