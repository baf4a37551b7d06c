/** Employees as a table that the import reads back to the same values. */
import type { Employee } from "@quorvex/contracts/employee";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { parseDate } from "@quorvex/rules/rti/dateInput";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey, type ImportField } from "./fields.ts";
import type { TextTable } from "./table.ts";

type Exported = Partial<Pick<Employee, Exclude<FieldKey, "leavingDate"> | "leavingDetails">>;

const WORDS = {
  boolean: new Map([
    ["true", "yes"],
    ["false", "no"],
  ]),
  reliefMethod: new Map([
    ["net_pay", "net pay"],
    ["relief_at_source", "relief at source"],
  ]),
};

export function _exportCell(employee: Exported, { key, type }: ImportField): string {
  if (key === "starterType") {
    return employee.starterType?.declaration || employee.starterType?.letter || "";
  }
  const { workplacePension, employeeRate, employerRate } = employee;
  // To the import, a rate without an answer means that the person is in the pension.
  const isOut = !workplacePension && Boolean(employeeRate || employerRate);
  if (key === "workplacePension" && isOut) return "opt-out";
  // The import leaves out the leavers.
  const value = (key === "leavingDate" ? leavingDayOf(employee) : employee[key]) ?? "";
  if (value instanceof Date) return parseDate(value) ?? "";
  const text = String(value);
  if (type === "reliefMethod") return WORDS.reliefMethod.get(text) ?? "";
  if (typeof value === "boolean") return WORDS.boolean.get(text) ?? "";
  return type === "date" ? (parseDate(text.slice(0, 10)) ?? "") : text;
}

export function employeesToExportTable(employees: readonly Exported[]): TextTable {
  return {
    headers: EMPLOYEE_IMPORT_FIELDS.map(({ key }) => key),
    rows: employees.map((employee) =>
      EMPLOYEE_IMPORT_FIELDS.map((field) => _exportCell(employee, field)),
    ),
  };
}
