/** Amounts with their unit, "£28,500 pa", "£2,375 pm" and "12.71/hr", and the hours of a week. */
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { normaliseFreq, PERIODS_PER_YEAR } from "@quorvex/rules/calendar/payPeriods";
import { rescaledHours } from "@quorvex/rules/employment/payFrequencyPlan";
import { toPenny } from "@quorvex/rules/money/pounds";
import { bandForWeeklyHours, weeklyHoursOf } from "@quorvex/rules/rti/hoursBand";
import { amount, type CellValue } from "./coerce.ts";
import type { FieldKey } from "./fields.ts";
import { _norm } from "./headers.ts";
import type { ImportTable } from "./table.ts";
import { meaningOf } from "./words.ts";

type PayField = Extract<FieldKey, "fixedSalary" | "hourlyPrice">;
type Values = Partial<Record<PayField, CellValue>>;

/** "28.5k pa" is an amount in thousands. */
const AMOUNT_AND_UNIT = /^(.*\d(?:\s*k(?!\p{L}))?)\s*(\D+)$/iu;

/** "£2,375 pm" is 2,375. */
export const amountIn = (cell: string) =>
  amount(cell.trim()) ?? amount(AMOUNT_AND_UNIT.exec(cell.trim())?.[1] ?? "");

/** How many such amounts make a year's salary. By `_norm`, so "p.a." and "pa" are the same. */
const SALARY_UNITS: readonly (readonly [number, string])[] = [
  [1, "pa perannum annum annual annually peryear ayear year yearly yr yillik"],
  [12, "pm pcm permonth amonth month monthly permth mth mthly aylik"],
  [13, "4weekly per4weeks 4weeks 4wkly"],
  [26, "fortnightly perfortnight fortnight"],
  [52, "pw perweek aweek week weekly perwk wk wkly haftalik"],
];
const AMOUNTS_A_YEAR = new Map(
  SALARY_UNITS.flatMap(([amounts, units]) => units.split(" ").map((unit) => [unit, amounts])),
);
const HOURLY_UNITS = new Set(["ph", "perhour", "anhour", "hour", "hourly", "hr", "perhr"]);

const PAY_WORDS = /salary|pay|wages?|gross|basic|maas|actual|prorated|prorata|[£:]/gu;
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

/** Hardly an hour costs more, and no year less. */
export const HIGHEST_RATE = 100;
/** Less than this is hardly the salary of a year. */
export const LOWEST_SALARY = 12_000;

/** Hardly anybody earns so much in a week. */
export const HIGHEST_WEEKLY_PAY = 1000;

/** What an amount of a salary column is likely to be in a year, before anybody was asked. */
export function likelySalary(heading: string, cell: string): number {
  const [, digits = "", unit = ""] = AMOUNT_AND_UNIT.exec(cell.trim()) ?? [];
  const pounds = amount(digits || cell.trim()) ?? 0;
  const amounts = AMOUNTS_A_YEAR.get(_norm(unit)) ?? amountsAYear(heading);
  if (amounts) return pounds * amounts;
  if (pounds < HIGHEST_WEEKLY_PAY) return pounds * 52;
  return pounds < LOWEST_SALARY ? pounds * 12 : pounds;
}

/**
 * True if the heading doesn't say how often the amounts of a salary column are paid, and some are too low for a year.
 * "£2,375 pm" says it itself.
 */
export function isPeriodUnclear(heading: string, cells: readonly string[]): boolean {
  if (amountsAYear(heading) !== undefined) return false;
  return cells.some((cell) => {
    const pounds = amount(cell.trim()) ?? 0;
    return pounds > HIGHEST_RATE && pounds < LOWEST_SALARY;
  });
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
const UNITS = /^(?:amount|paid|pay|rate|salary|wages?)?(?:per|unit|basis)$|^basisofpay$/u;

/** True for "Per" and "Pay basis", with "week", "month" or "hour" below it. */
export const isUnitHeading = (header = "") => UNITS.test(_norm(header.replace(/ \(\d+\)$/u, "")));
/** By the headings of a file: a long file asks for each of its cells. */
const unitColumns = new WeakMap<readonly string[], number[]>();

/** The column that says "week", "month" or "hour" of each amount in this one: "Per", or the next one without a heading. */
export function unitColumnOf({ headers }: Pick<ImportTable, "headers">, column: number): number {
  const known = unitColumns.get(headers) ?? [];
  unitColumns.set(headers, known);
  const next = column + 1;
  const isNext = isUnitHeading(headers[next]) || headers[next] === `#${next + 1}`;
  return (known[column] ??= isNext ? next : headers.findIndex(isUnitHeading));
}

/** Above this, "Monthly" beside an amount may rather say how often a yearly salary is paid. */
const MOST_A_YEAR = 60_000;

const yearlyUnits = new WeakMap<ImportTable["rows"], Map<number, ReadonlySet<string>>>();

/**
 * The units beside a column's amounts that aren't theirs, by `_norm`: the column's heading says another, or one of the amounts
 * would be too much. "Per" leaves no doubt.
 */
function unitsOfFrequency(table: ImportTable, column: number): ReadonlySet<string> {
  const { headers, rows } = table;
  const known = yearlyUnits.get(rows) ?? new Map<number, ReadonlySet<string>>();
  yearlyUnits.set(rows, known);
  const found = known.get(column);
  if (found) return found;
  const unitColumn = unitColumnOf(table, column);
  const isSaid = /(?:per|unit)\b/iu.test(headers[unitColumn] ?? "");
  const hasOwn = amountsAYear(headers[column] ?? "") !== undefined;
  const units = rows.flatMap((row) => {
    const unit = _norm(row[unitColumn]);
    const amounts = AMOUNTS_A_YEAR.get(unit) ?? 1;
    const isTooMuch = amounts > 1 && (amount(row[column] ?? "") ?? 0) * amounts > MOST_A_YEAR;
    return hasOwn || (isTooMuch && !isSaid) ? [unit] : [];
  });
  const all = new Set(units.filter((unit) => AMOUNTS_A_YEAR.has(unit)));
  known.set(column, all);
  return all;
}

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
  const unit = rows[row]?.[unitColumnOf(table, column)] ?? "";
  const isMeant = isPayUnit(unit) && !unitsOfFrequency(table, column).has(_norm(unit));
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

/** A column with more hours than this counts those of a month or of four weeks. */
export const MOST_WEEKLY_HOURS = 60;

/** True for "Hours a week" and "Hrs/wk", and not for "Hours per 4 weeks" and "Week 30". */
export function areHoursOfWeek(heading: string): boolean {
  return /(?<!\d|two|four|bi)(?:week|wk|haftalik)(?!\d)|pw$/u.test(_norm(heading));
}

type Pay = Partial<Record<PayField | "salaryType", CellValue>>;

/** One column may hold the salaries and the rates. The pay type then says which of them an amount is. */
export function withPayOfItsType<Row extends Pay>(row: Row): Row {
  const { salaryType, fixedSalary, hourlyPrice } = row;
  const [salary, rate] = [Number(fixedSalary ?? 0), Number(hourlyPrice ?? 0)];
  if (salaryType === "hourly" && !rate && salary > 0 && salary <= HIGHEST_RATE) {
    return { ...row, fixedSalary: undefined, hourlyPrice: salary };
  }
  if (salaryType === "fixed" && !salary && rate > HIGHEST_RATE) {
    return { ...row, fixedSalary: rate, hourlyPrice: undefined };
  }
  return row;
}

const HOURS = /^(\d+(?:[.,]\d+)?)\s*(?:hrs?|hours?|saat)?\.?$/iu;

/** The server decides in the same way where the file has no pay type. */
export function isPaidByHour({
  salaryType,
  fixedSalary,
  hourlyPrice,
}: { [Field in keyof Pay]?: unknown }): boolean {
  const isHourly = salaryType ? salaryType === "hourly" : !Number(fixedSalary ?? 0);
  return isHourly && Number(hourlyPrice) > 0;
}

type Hourly = Pay & Partial<Record<"hoursTotal" | "hoursBand" | "payrollType", CellValue>>;

/**
 * Files tell the hours of a week, or of `from`. The first pay run needs those of a pay period, or it would pay nothing. No week
 * has more than 60, so they are those of a pay period.
 */
export function withUsualHours<Row extends Hourly>(
  row: Row,
  cell: string | undefined,
  from: PayFrequency = "W1",
): Row {
  const freq = normaliseFreq(row.payrollType);
  const hours = Number(HOURS.exec(cell?.trim() ?? "")?.[1]?.replace(",", "."));
  if (!freq || !(hours > 0)) return row;
  const isLong = from === "W1" && hours > MOST_WEEKLY_HOURS;
  if (isLong && freq === "W1") return row;
  const hourly = { salaryType: "hourly", hoursTotal: hours } as const;
  const source = isLong ? freq : from;
  const weekly = weeklyHoursOf({ ...hourly, payrollType: source });
  const isUsed = isPaidByHour(row) && !row.hoursTotal;
  const inPeriod = source === freq ? hours : rescaledHours(hourly, source, freq)?.after;
  return {
    ...row,
    ...(source !== "W1" && { hoursBand: bandForWeeklyHours(weekly) ?? undefined }),
    ...(isUsed && { hoursTotal: inPeriod }),
  };
}

const HOURS_PERIODS = [
  ["M1", /month|mth|pcm|aylik/u],
  ["W4", /(?:4|four)(?:week|wk)/u],
  ["W2", /fortnight|(?:2|two)(?:week|wk)/u],
] as const;

const REMARK = /\s*\(([^()]*)\)$/u;

/** "40 (fortnight)" in its parts. */
export function hoursAndRemark(cell: string): { hours: string; remark: string } {
  const [found = "", remark = ""] = REMARK.exec(cell.trim()) ?? [];
  return { hours: cell.trim().slice(0, -found.length || undefined), remark: remark.trim() };
}

const EVERY_OTHER_WEEK =
  /^(?:alt(?:ernate|ernating)?|every (?:other|second|2nd)) (?:weeks?|wks?)$/iu;

/** What the hours of a cell are for: "40 (fortnight)" and "20 (a month)". */
export function periodInCell(cell: string): PayFrequency | undefined {
  const { remark } = hoursAndRemark(cell);
  if (EVERY_OTHER_WEEK.test(remark)) return "W2";
  const unit = remark.replace(/^(?:per|each|an?)\s+|^p(?=[wm]$)/iu, "");
  const freq = remark.length > 1 ? normaliseFreq(meaningOf("payFrequency", unit)) : null;
  return freq && PERIODS_PER_YEAR[freq] ? freq : undefined;
}

/** "Monthly hours" are those of a month. */
export const periodInHeading = (heading: string): PayFrequency | undefined =>
  HOURS_PERIODS.find(([, words]) => words.test(_norm(heading)))?.[0];

/** Whose hours somebody chose as those of a pay period, if the cell or the heading says otherwise. */
export function periodOfTotal(
  heading: string,
  cell: string,
  hours: number,
): PayFrequency | undefined {
  const said = areHoursOfWeek(heading) ? "W1" : periodInHeading(heading);
  const period = periodInCell(cell) ?? said;
  return hours > MOST_WEEKLY_HOURS && period === "W1" ? undefined : period;
}

/** True if hours that somebody chose as those of a pay period look like those of a day or a week. */
export function areShortHours(heading: string, hours: number, payrollType: unknown): boolean {
  const freq = normaliseFreq(payrollType);
  const norm = _norm(heading);
  // The last one is this program's own export.
  const isSaid = /period|donem|^hourstotal$/u.test(norm);
  const isFullWeek = hours >= 35 && hours <= 40;
  return /(?:per|a)day|daily/u.test(norm) || (isFullWeek && freq === "M1" && !isSaid);
}

/**
 * Whose hours a column tells: those of a month, if the heading says it, or of each person's own pay period, if others who are
 * paid as often have more than a week has. `freqs` has the pay frequency of each row.
 */
export function periodOfHours(
  heading: string,
  cells: readonly string[],
  freqs: readonly unknown[],
): (freq: unknown) => PayFrequency {
  const long = new Set(
    freqs.map(normaliseFreq).filter((_, row) => Number(cells[row]) > MOST_WEEKLY_HOURS),
  );
  return (payrollType) => {
    const freq = normaliseFreq(payrollType);
    return periodInHeading(heading) ?? (freq && long.has(freq) ? freq : "W1");
  };
}
