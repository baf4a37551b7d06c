/** Amounts with their unit, "£28,500 pa" and "12.71/hr", and the hours of a week. */
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { rescaledHours } from "@quorvex/rules/employment/payFrequencyPlan";
import { amount, type CellValue } from "./coerce.ts";
import type { FieldKey } from "./fields.ts";
import { _norm } from "./headers.ts";

type PayField = Extract<FieldKey, "fixedSalary" | "hourlyPrice">;
type Values = Partial<Record<PayField, CellValue>>;

const AMOUNT_AND_UNIT = /^(.*\d)\s*(\D+)$/u;

/** By `_norm`, so "p.a." and "pa" are the same. */
const UNITS: Record<PayField, ReadonlySet<string>> = {
  fixedSalary: new Set(["pa", "perannum", "annum", "annual", "annually", "peryear", "year", "yr"]),
  hourlyPrice: new Set(["ph", "perhour", "anhour", "hour", "hourly", "hr", "perhr"]),
};

/** Moves an amount to the field that its unit means: some files have one column for both. */
export function withoutPayUnits<Row extends Values>(row: Row): Row {
  const values = { ...row };
  for (const key of ["fixedSalary", "hourlyPrice"] as const) {
    const [, digits = "", unit = ""] = AMOUNT_AND_UNIT.exec(String(row[key] ?? "")) ?? [];
    const field = (["fixedSalary", "hourlyPrice"] as const).find((one) =>
      UNITS[one].has(_norm(unit)),
    );
    const pounds = amount(digits);
    const isTaken = field !== key && field !== undefined && row[field] !== undefined;
    if (!field || pounds === undefined || isTaken) continue;
    delete values[key];
    values[field] = pounds as Row[typeof field];
  }
  return values;
}

/** Hardly an hour costs more, and no year less. */
export const HIGHEST_RATE = 100;
/** A column with more hours than this counts those of a month or of four weeks. */
export const MOST_WEEKLY_HOURS = 60;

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

type Hourly = Pay & Partial<Record<"hoursTotal" | "payrollType", CellValue>>;

/** Files tell the hours of a week. The first pay run needs those of a pay period, or it would pay nothing. */
export function withUsualHours<Row extends Hourly>(row: Row, weekly: string | undefined): Row {
  const freq = normaliseFreq(row.payrollType);
  const hours = Number(HOURS.exec(weekly?.trim() ?? "")?.[1]?.replace(",", "."));
  if (!freq || !(hours > 0 && hours <= MOST_WEEKLY_HOURS) || !isPaidByHour(row) || row.hoursTotal)
    return row;
  const inPeriod = rescaledHours({ salaryType: "hourly", hoursTotal: hours }, "W1", freq);
  return { ...row, hoursTotal: freq === "W1" ? hours : inPeriod?.after };
}
