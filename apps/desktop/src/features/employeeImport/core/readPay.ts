/** Amounts with their unit: "£28,500 pa" and "12.71/hr". */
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
