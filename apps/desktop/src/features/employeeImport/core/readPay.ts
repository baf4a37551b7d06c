/** Amounts with their unit, "£28,500 pa", "£2,375 pm" and "12.71/hr", and the hours of a week. */
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { rescaledHours } from "@quorvex/rules/employment/payFrequencyPlan";
import { toPenny } from "@quorvex/rules/money/pounds";
import { bandForWeeklyHours, weeklyHoursOf } from "@quorvex/rules/rti/hoursBand";
import { amount, type CellValue } from "./coerce.ts";
import type { FieldKey } from "./fields.ts";
import { _norm } from "./headers.ts";

type PayField = Extract<FieldKey, "fixedSalary" | "hourlyPrice">;
type Values = Partial<Record<PayField, CellValue>>;

const AMOUNT_AND_UNIT = /^(.*\d)\s*(\D+)$/u;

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

/** No week has so many hours, so they are those of a pay period. */
function withHoursOfPeriod<Row extends Hourly>(row: Row, hours: number, freq: PayFrequency): Row {
  const hourly = { salaryType: "hourly", hoursTotal: hours, payrollType: freq } as const;
  const hoursBand = bandForWeeklyHours(weeklyHoursOf(hourly)) ?? undefined;
  const isUsed = isPaidByHour(row) && !row.hoursTotal;
  return { ...row, hoursBand, ...(isUsed && { hoursTotal: hours }) };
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

/** Files tell the hours of a week. The first pay run needs those of a pay period, or it would pay nothing. */
export function withUsualHours<Row extends Hourly>(row: Row, weekly: string | undefined): Row {
  const freq = normaliseFreq(row.payrollType);
  const hours = Number(HOURS.exec(weekly?.trim() ?? "")?.[1]?.replace(",", "."));
  if (freq && freq !== "W1" && hours > MOST_WEEKLY_HOURS)
    return withHoursOfPeriod(row, hours, freq);
  if (!freq || !(hours > 0 && hours <= MOST_WEEKLY_HOURS) || !isPaidByHour(row) || row.hoursTotal)
    return row;
  const inPeriod = rescaledHours({ salaryType: "hourly", hoursTotal: hours }, "W1", freq);
  return { ...row, hoursTotal: freq === "W1" ? hours : inPeriod?.after };
}
