/** Amounts with their unit, "£28,500 pa", "£2,375 pm" and "12.71/hr". */
import { toPenny } from "@quorvex/rules/money/pounds";
import { amount, type CellValue } from "./coerce.ts";
import type { FieldKey } from "./fields.ts";
import { _norm } from "./headers.ts";
import { type ImportTable, withoutCopyNumber } from "./table.ts";

type PayField = Extract<FieldKey, "fixedSalary" | "hourlyPrice">;
type Values = Partial<Record<PayField, CellValue>>;

/** "28.5k pa" is an amount in thousands, and the 4 of "£2,056 4-weekly" belongs to the unit. */
const AMOUNT_AND_UNIT = /^(.*?\d(?:\s*k(?!\p{L}))?)\s*(\D*(?<![\d.,])4[\s-]?w\D+|\D+)$/iu;

/** "£2,375 pm" is 2,375. */
export const amountIn = (cell: string) =>
  amount(cell.trim()) ?? amount(AMOUNT_AND_UNIT.exec(cell.trim())?.[1] ?? "");

/** How many such amounts make a year's salary. By `_norm`, so "p.a." and "pa" are the same. */
const SALARY_UNITS: readonly (readonly [number, string])[] = [
  [1, "pa perannum annum annual annually peryear ayear year yearly yr yillik"],
  [4, "pq perquarter aquarter quarter quarterly"],
  [12, "pm pcm permonth amonth month monthly permth mth mthly aylik"],
  [13, "4weekly per4weeks 4weeks 4wkly"],
  [26, "fortnightly perfortnight fortnight"],
  [52, "pw perweek aweek week weekly perwk wk wkly haftalik"],
];
const AMOUNTS_A_YEAR = new Map(
  SALARY_UNITS.flatMap(([amounts, units]) => units.split(" ").map((unit) => [unit, amounts])),
);
const HOURLY_UNITS = new Set(["ph", "perhour", "anhour", "hour", "hourly", "hr", "perhr"]);

const PAY_WORDS =
  /salarypaid|paidsalary|sal(?:ary)?|pay|wages?|gross|basic|maas|actual|prorated|prorata|[£:]/gu;
/** The "week" of "Pay week" is a number. */
const UNIT_OF_HEADING = /ly$|lik$|^p|^annual$/u;

/** True for "Gross pay" and "Monthly salary", and not for "Pay frequency". */
export function isPayHeading(heading: string): boolean {
  const norm = _norm(heading);
  const unit = norm.replaceAll(PAY_WORDS, "");
  return unit !== norm && (unit === "" || AMOUNTS_A_YEAR.has(unit));
}

/** "Monthly salary" and "Pay per month" give 12. Undefined if the heading doesn't say how often the amount is paid. */
export function amountsAYear(heading: string): number | undefined {
  const norm = _norm(heading);
  const unit = norm.replaceAll(PAY_WORDS, "");
  return unit !== norm && UNIT_OF_HEADING.test(unit) ? AMOUNTS_A_YEAR.get(unit) : undefined;
}

/** "Period pay" and "Pay per period", but not "Pay period". */
const OF_PAY_PERIOD =
  /^(?:period(?:gross|basic)?(?:pay|salary|wages?)|(?:gross|basic)?(?:pay|salary|wages?)per(?:pay)?period)$/u;

/** Of a column of salaries, "Annual" and "Monthly" say enough. "own" is each person's pay frequency. */
export function salaryUnit(heading: string): number | "own" | undefined {
  const norm = _norm(heading);
  if (OF_PAY_PERIOD.test(norm)) return "own";
  return (
    amountsAYear(heading) ?? (UNIT_OF_HEADING.test(norm) ? AMOUNTS_A_YEAR.get(norm) : undefined)
  );
}

/** Hardly an hour costs more, and no year less. */
export const HIGHEST_RATE = 100;
/** Less than this is hardly the salary of a year. */
export const LOWEST_SALARY = 12_000;

/** Hardly anybody earns so much in a week. */
export const HIGHEST_WEEKLY_PAY = 1000;

/** What an amount of a salary column is likely to be in a year, before anybody was asked. */
export function likelySalary(heading: string, cell: string): number {
  const pounds = amountIn(cell) ?? 0;
  const unit = AMOUNT_AND_UNIT.exec(cell.trim())?.[2];
  const amounts = AMOUNTS_A_YEAR.get(_norm(unit)) ?? amountsAYear(heading);
  if (amounts) return pounds * amounts;
  if (pounds < HIGHEST_WEEKLY_PAY) return pounds * 52;
  return pounds < LOWEST_SALARY ? pounds * 12 : pounds;
}

/** Beside salaries of a year, more than this is hardly the pay of a month. */
const HIGHEST_MONTHLY_PAY = 6000;

/**
 * True if the heading doesn't say how often the amounts of a salary column are paid, and some are too low for a year.
 * "£2,375 pm" says it itself.
 */
export function isPeriodUnclear(heading: string, cells: readonly string[]): boolean {
  if (salaryUnit(heading) !== undefined) return false;
  const amounts = cells.map((cell) => amount(cell.trim()) ?? 0);
  const areOfYear = amounts.some((pounds) => pounds >= LOWEST_SALARY);
  const lowest = areOfYear ? HIGHEST_MONTHLY_PAY : LOWEST_SALARY;
  return amounts.some((pounds) => pounds > HIGHEST_RATE && pounds < lowest);
}

/** True for "£110 pw", which needs no question about the period that it is for. */
export function saysPayPeriod(cell: string): boolean {
  return AMOUNTS_A_YEAR.has(_norm(AMOUNT_AND_UNIT.exec(cell.trim())?.[2]));
}

/**
 * What a cell below "Frequency" says of the amount, and not of the pay periods: £30,000 "Annual" is a yearly salary that
 * may be paid every month. Whoever is really paid once a year has the code MA, or is asked.
 */
export function unitOfPay(cell: string): "year" | "hour" | undefined {
  const norm = _norm(cell);
  if (AMOUNTS_A_YEAR.get(norm) === 1) return "year";
  return HOURLY_UNITS.has(norm) ? "hour" : undefined;
}

/** "Salary (£000)", "Salary £k" and "Pay in thousands". */
const IN_THOUSANDS = /['’£(\s]000(?:['’]?s)?(?!\d)|[£(]\s*k\b|\bthousands?\b/iu;

/** By its number format, 24 can be shown as "24k" or "24k pa". */
const SHOWN_IN_THOUSANDS = /\d\s*k(?!\p{L})/iu;

export const isPayUnit = (text: string) =>
  AMOUNTS_A_YEAR.has(_norm(text)) || HOURLY_UNITS.has(_norm(text));
const UNITS =
  /^(?:amount|compensation|paid|pay|rate|remuneration|salary|wages?)*(?:per|unit|basis)$|^basisofpay$/u;

/** True for "Per", "Pay rate per" and "Pay basis", with "week", "month" or "hour" below it. */
export const isUnitHeading = (header = "") => UNITS.test(_norm(withoutCopyNumber(header)));

/** True for "Per year" and "Per hour", also below "Pay period". "Yearly" may rather say how often people are paid. */
export function saysPer({ rows }: ImportTable, column: number): boolean {
  const cells = rows.flatMap((row) => row[column]?.trim() || []);
  return cells.length > 0 && cells.every((cell) => /^per\s/iu.test(cell) && isPayUnit(cell));
}

/** Above this, "Monthly" beside an amount may rather say how often a yearly salary is paid. */
const MOST_A_YEAR = 60_000;

/** The cells that say "week", "month" or "hour" beside the amounts of a column. */
interface UnitCells {
  column: number;
  /**
   * The units that aren't those of the amounts, by `_norm`: the amounts' heading says another, or one of them would be too
   * much. "Per" behind the amounts leaves no doubt.
   */
  ofFrequency: ReadonlySet<string>;
}

/** By the rows of a file and the column of the amounts: a long file asks for each of its cells. */
const knownUnits = new WeakMap<ImportTable["rows"], Map<number, UnitCells>>();

function findUnitColumn(table: ImportTable, column: number): number {
  const { headers } = table;
  const next = column + 1;
  const isNext = isUnitHeading(headers[next]) || headers[next] === `#${next + 1}`;
  return isNext || saysPer(table, next) ? next : headers.findIndex(isUnitHeading);
}

/** In "Pay, Hours, Per" the unit may be that of the hours. */
const isBehindHours = (headers: readonly string[], unit: number) =>
  /h(?:ou)?rs|saat/u.test(_norm(headers[unit - 1]));

/** Nobody is paid so little an hour. */
export const LOWEST_HOURLY_PAY = 5;

/** True for £15.20 beside 80 hours and "fortnight": the unit is that of the hours before it. */
export function isUnitOfHours(
  { headers, rows }: ImportTable,
  row: number,
  unit: number,
  pounds: number,
) {
  const hours = amount(rows[row]?.[unit - 1] ?? "") ?? 0;
  const isPeriod = AMOUNTS_A_YEAR.has(_norm(rows[row]?.[unit]));
  const isRate = hours > 0 && pounds <= HIGHEST_RATE && pounds / hours < LOWEST_HOURLY_PAY;
  return isBehindHours(headers, unit) && isPeriod && isRate;
}

function findUnitCells(table: ImportTable, column: number): UnitCells {
  const { headers, rows } = table;
  const unitColumn = findUnitColumn(table, column);
  const isSaid =
    /(?:per|unit)\b/iu.test(headers[unitColumn] ?? "") && !isBehindHours(headers, unitColumn);
  const hasOwn = amountsAYear(headers[column] ?? "") !== undefined;
  const units = rows.flatMap((row) => {
    const unit = _norm(row[unitColumn]);
    const amounts = AMOUNTS_A_YEAR.get(unit);
    if (!amounts) return [];
    const isTooMuch = amounts > 1 && (amount(row[column] ?? "") ?? 0) * amounts > MOST_A_YEAR;
    return hasOwn || (isTooMuch && !isSaid) ? [unit] : [];
  });
  return { column: unitColumn, ofFrequency: new Set(units) };
}

function unitCellsOf(table: ImportTable, column: number): UnitCells {
  const ofTable = knownUnits.get(table.rows) ?? new Map<number, UnitCells>();
  knownUnits.set(table.rows, ofTable);
  const known = ofTable.get(column) ?? findUnitCells(table, column);
  ofTable.set(column, known);
  return known;
}

/** The column that says "week", "month" or "hour" of each amount in this one. */
export const unitColumnOf = (table: ImportTable, column: number) =>
  unitCellsOf(table, column).column;

/** An amount as it is meant: in pounds below "Salary (£000)", and with the unit that its format or another column shows. */
export function payCellAt(table: ImportTable, row: number, column: number): string {
  const { headers, rows, textRows = rows } = table;
  const cell = rows[row]?.[column]?.trim() ?? "";
  const pounds = amount(cell);
  if (pounds === undefined) return cell;
  const text = textRows[row]?.[column]?.trim() ?? "";
  const areThousands = IN_THOUSANDS.test(headers[column] ?? "") || SHOWN_IN_THOUSANDS.test(text);
  const isShort = areThousands && pounds < 1000;
  const own = isShort ? `${cell}k` : cell;
  const shown = AMOUNT_AND_UNIT.exec(text)?.[2] ?? "";
  if (isPayUnit(shown)) return `${own} ${shown}`;
  if (isShort) return own;
  const { column: unitColumn, ofFrequency } = unitCellsOf(table, column);
  const unit = rows[row]?.[unitColumn] ?? "";
  const isMeant =
    isPayUnit(unit) &&
    !ofFrequency.has(_norm(unit)) &&
    !isUnitOfHours(table, row, unitColumn, pounds);
  return isMeant ? `${cell} ${unit}` : cell;
}

/** Moves an amount to the field that its unit means: some files have one column for both. */
export function withoutPayUnits<Row extends Values>(row: Row): Row {
  const values = { ...row };
  for (const key of ["fixedSalary", "hourlyPrice"] as const) {
    const [, digits = "", unit = ""] = AMOUNT_AND_UNIT.exec(String(row[key] ?? "")) ?? [];
    const amounts = AMOUNTS_A_YEAR.get(_norm(unit));
    const field =
      (amounts && "fixedSalary") || (HOURLY_UNITS.has(_norm(unit)) ? "hourlyPrice" : undefined);
    const pounds = amount(digits);
    const isTaken = field !== key && field !== undefined && row[field] !== undefined;
    if (!field || pounds === undefined || isTaken) continue;
    delete values[key];
    // A rate keeps its fractions of a penny: the preview tells of them.
    values[field] = (amounts ? toPenny(pounds * amounts) : pounds) as Row[typeof field];
  }
  return values;
}

export type Pay = Partial<Record<PayField | "salaryType", CellValue>>;

/** One column may hold the salaries and the rates. The pay type then says which of them an amount is. */
export function withPayOfItsType<Row extends Pay>(row: Row): Row {
  const { salaryType, fixedSalary, hourlyPrice } = row;
  const [salary, rate] = [Number(fixedSalary ?? 0), Number(hourlyPrice ?? 0)];
  if (salaryType === "hourly" && !rate && salary > 0 && salary <= HIGHEST_RATE) {
    return { ...row, fixedSalary: undefined, hourlyPrice: salary };
  }
  if (salaryType === "fixed" && rate > HIGHEST_RATE) {
    return { ...row, fixedSalary: salary || rate, hourlyPrice: undefined };
  }
  return row;
}

/** The server decides in the same way where the file has no pay type. */
export function isPaidByHour({
  salaryType,
  fixedSalary,
  hourlyPrice,
}: { [Field in keyof Pay]?: unknown }): boolean {
  const isHourly = salaryType ? salaryType === "hourly" : !Number(fixedSalary ?? 0);
  return isHourly && Number(hourlyPrice) > 0;
}
