/** What a file, or the phone, has for one employee. */
import type {
  EmployeeEntry,
  EmployeeTotals,
  ImportIssue,
  ImportMatch,
} from "@quorvex/contracts/hoursImport";
import type { DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { MinimumWageConfig } from "@quorvex/contracts/taxYearConfig";
import { idText } from "../rti/fieldText.ts";
import type { ImportEmployee } from "./checkedHours.ts";
import { employeeIssues } from "./employeeIssues.ts";
import { EmployeeSums } from "./employeeSums.ts";
import { recordRateOf } from "./importPay.ts";
import { withBasicRates } from "./overtimeRates.ts";

/** What every employee's hours are checked against. */
export interface TotalsFacts {
  /** The work period, as it was confirmed. */
  period: DayRange & { freq: PayFrequency };
  /** Ids of the employees whom another pay run pays, or has paid, for hours of the work period. */
  openPayrollIds: ReadonlySet<string>;
  nmwBlocks: readonly MinimumWageConfig[];
}

export interface FoundHours {
  employee: ImportEmployee;
  /** Absent where the hours were entered on the phone. */
  matchedBy?: ImportMatch;
  sums: EmployeeSums;
  rowsLeftOut: number;
  /** The first name beside the employee's payroll ID that isn't theirs. */
  otherName?: string;
  /** How many rows with hours are for the same time, in a file with one row an employee. */
  rowsAdded?: number;
}

export function hasLevel(issues: readonly ImportIssue[], level: ImportIssue["level"]): boolean {
  return issues.some((issue) => issue.level === level);
}

/** True for the normal and holiday hours of a salaried employee, which the salary already pays. */
function isInSalary({ kind }: EmployeeEntry, { salaryType }: ImportEmployee): boolean {
  return salaryType !== "hourly" && (kind === "normal" || kind === "holiday");
}

export function pays({ kind, dropped, centi, amountPence }: EmployeeEntry): boolean {
  return !dropped && kind !== "sick" && ((centi ?? 0) > 0 || (amountPence ?? 0) > 0);
}

export function totalsOf(
  { employee, matchedBy, sums, rowsLeftOut, otherName, rowsAdded = 0 }: FoundHours,
  { period, nmwBlocks, openPayrollIds }: TotalsFacts,
  {
    hasTotalColumn = false,
    mayBeMinutes = false,
    hasMultipliers = false,
    wordyColumns = new Map<unknown, readonly string[]>(),
  } = {},
): EmployeeTotals {
  const entries = withBasicRates(sums.entries(), recordRateOf(employee)).map((entry) =>
    isInSalary(entry, employee) ? { ...entry, dropped: true } : entry,
  );
  const hasOpenPayroll = openPayrollIds.has(idText(employee._id));
  const issues = employeeIssues({
    employee,
    sums,
    entries,
    rowsLeftOut,
    rowsAdded,
    otherName,
    period,
    nmwBlocks,
    hasOpenPayroll,
    hasTotalColumn,
    mayBeMinutes,
    hasMultipliers,
    wordyColumns,
  });
  const sickDays = sums.sickDays();
  const holidayDays = sums.holidayDays();
  const normalDays = sums.normalDays();
  return {
    employeeId: employee._id,
    name: `${employee.firstName} ${employee.lastName}`.trim(),
    ...(employee.payrollId && { payrollId: employee.payrollId }),
    ...(matchedBy && { matchedBy }),
    rowNos: sums.rowNos,
    entries,
    ...(sickDays.length > 0 && { sickDays }),
    ...(holidayDays.length > 0 && { holidayDays }),
    ...(normalDays.length > 0 && { normalDays }),
    issues,
    applicable: !hasLevel(issues, "error") && entries.some(pays),
  };
}

/** Checks the hours that an employer entered on the phone like the hours of a file. */
export function phoneTotals(
  employee: ImportEmployee,
  centi: number,
  facts: TotalsFacts,
): EmployeeTotals {
  const sums = new EmployeeSums();
  const hours = { kind: "normal", centi, code: null, ratePence: null } as const;
  const entry = { ...hours, multiplier: null, amountPence: null };
  sums.add({ rowNo: 0, date: null, entries: [entry] });
  const totals = totalsOf({ employee, sums, rowsLeftOut: 0 }, facts);
  const entries = totals.entries.map(({ rows: _none, ...one }) => one);
  return { ...totals, entries, rowNos: [] };
}
