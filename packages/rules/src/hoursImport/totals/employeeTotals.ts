/** What a file, or the phone, has for one employee. */
import type {
  EmployeeEntry,
  EmployeeTotals,
  ImportIssue,
  ImportMatch,
} from "@quorvex/contracts/hoursImport";
import type { DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { MinimumWageConfig } from "@quorvex/contracts/taxYearConfig";
import { isHoursKind } from "../../hours/hourLines.ts";
import { toPenny } from "../../money/pounds.ts";
import { idText } from "../../rti/fieldText.ts";
import { sumOf } from "../cells/cellValues.ts";
import type { ImportEmployee, PaidHours } from "../people/checkedHours.ts";
import { employeeIssues } from "./employeeIssues.ts";
import { EmployeeSums, inOrder } from "../people/employeeSums.ts";
import { recordRateOf, salaryPenceOf } from "../people/importPay.ts";
import { withBasicRates } from "../people/overtimeRates.ts";
import { sickDaysIn } from "../rows/sickDates.ts";
import {
  atOwnRate,
  besideSalary,
  isInSalary,
  lacksRate,
  type MarkedEntry,
} from "./totalColumns.ts";

/** What every employee's hours are checked against. */
export interface TotalsFacts {
  /** The work period, as it was confirmed. */
  period: DayRange & { freq: PayFrequency };
  /** Ids of the employees whom another pay run pays, or has paid, for the same hours, if nothing else is known of it. */
  openPayrollIds?: ReadonlySet<string>;
  /** By employee id. */
  paidHours?: ReadonlyMap<string, readonly PaidHours[]>;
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
  /** The file has no payroll IDs, so two rows with one name can be two people. */
  isByName?: true;
}

export function hasLevel(issues: readonly ImportIssue[], level: ImportIssue["level"]): boolean {
  return issues.some((issue) => issue.level === level);
}

/** The hours of the file that the salary already pays. */
export function hoursPaidBySalary({ entries }: Pick<EmployeeTotals, "entries">): number {
  const inSalary = entries.filter(({ kind, dropped }) => dropped && isHoursKind(kind));
  return sumOf(inSalary, ({ centi }) => centi ?? 0) / 100;
}

export function pays({ kind, dropped, centi, amountPence }: EmployeeEntry): boolean {
  return !dropped && kind !== "sick" && ((centi ?? 0) > 0 || (amountPence ?? 0) > 0);
}

/** These leave open whether the row is to be paid, or whose it is. */
const ROW_DOUBTS = new Set(["NAME_DIFFERS", "REMARK", "ROWS_CROSSED_OUT", "ROWS_HIDDEN"]);

/**
 * Whether a file has the salary of somebody whom it gives nothing else, or hours that it pays. Whoever has expenses, days off or a
 * deduction there, which aren't imported, gets the salary as well.
 */
function hasSalary(
  found: EmployeeSums,
  employee: ImportEmployee,
  issues: readonly ImportIssue[],
): boolean {
  const { salaries, isSalaryNamed, gross } = found;
  const isInDoubt = issues.some(
    ({ code, level, params }) =>
      level === "error" || (ROW_DOUBTS.has(code) && !("words" in params)),
  );
  const sums = [...salaries.values(), ...(gross ? [gross] : [])];
  return (
    !isInDoubt &&
    (isSalaryNamed ||
      found.unreadNumbers.size > 0 ||
      sums.some(({ pence }) => pence > 0) ||
      found
        .entries()
        .some((entry) => entry.dropped || isInSalary(entry, employee) || lacksRate(entry)))
  );
}

export function unreadNumbersOf({
  unreadNumbers,
}: EmployeeSums): NonNullable<EmployeeTotals["unreadNumbers"]> {
  return Array.from(unreadNumbers, ([header, number]) => {
    return { header: String(header), number: toPenny(number) };
  });
}

export function totalsOf(
  { employee, matchedBy, sums, rowsLeftOut, otherName, rowsAdded = 0, isByName }: FoundHours,
  { period, nmwBlocks, openPayrollIds, paidHours }: TotalsFacts,
  {
    hasTotalColumn = false,
    mayBeMinutes = false,
    hasGivenHours = false,
    hasMultipliers = false,
    isFileOfSalaries = false,
    hasWork = true,
    wordyColumns = new Map<unknown, readonly string[]>(),
  } = {},
): EmployeeTotals {
  const isSalaried = employee.salaryType !== "hourly";
  const given = sums.entries().map(atOwnRate);
  // Beside the hours of others, whoever was only off sick joins the pay run with 0 hours, for the sick pay.
  const isOffSick =
    hasWork && recordRateOf(employee) !== null && !given.some(pays) && sickDaysIn(sums) > 0;
  const all = isOffSick ? [...given, { kind: "normal", centi: 0 } as const] : given;
  const priced = withBasicRates(all, recordRateOf(employee));
  const salaryPence = salaryPenceOf(employee, period.freq);
  const { entries, issues: ofSalary } = isSalaried
    ? besideSalary(priced, sums, employee, salaryPence, isFileOfSalaries)
    : { entries: priced as MarkedEntry[], issues: [] };
  const sickDays = sums.sickDays();
  const holidayDays = sums.holidayDays();
  const normalDays = sums.normalDays();
  const id = idText(employee._id);
  const known: readonly PaidHours[] = openPayrollIds?.has(id) ? [{}] : (paidHours?.get(id) ?? []);
  const paidBefore = known.filter(
    ({ days }) => !days || normalDays.some(({ date }) => days.has(date)),
  );
  const found = employeeIssues({
    employee,
    sums,
    entries,
    rowsLeftOut,
    rowsAdded,
    isByName,
    otherName,
    period,
    nmwBlocks,
    paidBefore,
    // An amount beside extra hours is no part of a salary.
    hasTotalColumn: hasTotalColumn && !entries.some(({ isExtra }) => isExtra),
    mayBeMinutes,
    hasGivenHours,
    hasWork,
    hasMultipliers,
    wordyColumns,
  });
  const issues = [...ofSalary, ...found];
  // The clerk may choose "Amount due" for these hours, so nothing says that the salary pays them.
  const isPayOpen = found.some(
    ({ code, params }) => code === "COLUMN_NOT_IMPORTED" && sums.payColumns.has(params["header"]),
  );
  const shown = entries.flatMap(({ isHidden, ...entry }) => {
    const isUnclear = isSalaried && isPayOpen && entry.kind === "normal";
    return isHidden || isUnclear ? [] : entry;
  });
  const isUnpaid = isSalaried && !entries.some(pays);
  return {
    employeeId: employee._id,
    name: `${employee.firstName} ${employee.lastName}`.trim(),
    ...(employee.payrollId && { payrollId: employee.payrollId }),
    ...(matchedBy && { matchedBy }),
    rowNos: inOrder(sums.rowNos),
    entries: shown,
    ...(sickDays.length > 0 && { sickDays }),
    ...(holidayDays.length > 0 && { holidayDays }),
    ...(normalDays.length > 0 && { normalDays }),
    issues,
    applicable: !hasLevel(issues, "error") && (isOffSick || entries.some(pays)),
    ...(sums.unreadNumbers.size > 0 && { unreadNumbers: unreadNumbersOf(sums) }),
    ...(isUnpaid && { hasOnlySalary: hasSalary(sums, employee, issues) }),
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
