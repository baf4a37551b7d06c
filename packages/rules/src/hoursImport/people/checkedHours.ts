/** One employee's imported hours, with all that they are checked against. */
import type { Employee } from "@quorvex/contracts/employee";
import type { EmployeeEntry, ImportIssue } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { MinimumWageConfig } from "@quorvex/contracts/taxYearConfig";
import type { EmployeeSums } from "./employeeSums.ts";
import type { NmwImportEmployee } from "./importPay.ts";
import type { Matchable } from "./matchEmployees.ts";

/** The employee fields that the import needs. */
export type ImportEmployee = Matchable &
  NmwImportEmployee &
  Pick<
    Employee,
    | "firstName"
    | "lastName"
    | "holidayBasis"
    | "dateStarted"
    | "leavingDetails"
    | "statutorySickPay"
    | "hoursBand"
    | "hoursTotal"
    | "payrollType"
  >;

/** Imported hours of an employee that another run pays, or has paid. */
export interface PaidHours {
  /** The run's `batchId`, if it is known. */
  run?: string;
  /** The days on which they were worked. Without them, they are the same hours for certain. */
  days?: ReadonlySet<Day>;
  /** Only the file shows that: nobody knows its days. */
  isSameFile?: true;
}

export interface CheckedHours {
  employee: ImportEmployee;
  sums: EmployeeSums;
  /** The entries from `sums`. Those that a salary or other entries already pay are marked as dropped. */
  entries: readonly EmployeeEntry[];
  /** How many of the employee's rows have an error and are left out. */
  rowsLeftOut: number;
  /** How many rows for the same time are added up, although the file has one row an employee. */
  rowsAdded: number;
  isByName: true | undefined;
  /** The file has this name beside the employee's payroll ID. */
  otherName: string | undefined;
  period: DayRange & { freq: PayFrequency };
  nmwBlocks: readonly MinimumWageConfig[];
  paidBefore: readonly PaidHours[];
  /** For some employees, the amounts of the file are only the totals of their hours. */
  hasTotalColumn: boolean;
  /** All hours of the file are whole or end with .15, .30 or .45, as if somebody had written 7.30 for 7:30. */
  mayBeMinutes: boolean;
  /** Some rows have their normal hours in a column. Where it is always empty, or only for holidays, the clock counts as usual. */
  hasGivenHours: boolean;
  /** The file has the hours of some people, given or from the clock. */
  hasWork: boolean;
  /** Unmapped columns with many different texts, and some of these; none if they are harmless. */
  wordyColumns: ReadonlyMap<unknown, readonly string[]>;
  /** The file has a column with the multipliers, so its rates are basic ones. */
  hasMultipliers: boolean;
}

export function issueIf(
  applies: unknown,
  code: string,
  level: ImportIssue["level"],
  params: ImportIssue["params"] = {},
): ImportIssue[] {
  return applies ? [{ code, level, params }] : [];
}
