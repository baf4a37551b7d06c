/** What the preview shows of an employee's imported hours. */
import type { Json } from "@quorvex/contracts/api/route";
import type { ImportEmployeeRow } from "@quorvex/contracts/api/timesheetImports";
import type { HoursKind } from "@quorvex/contracts/hourLine";
import type { ImportIssue, NmwOverrideReason } from "@quorvex/contracts/hoursImport";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import { atRates, canDecide, newSalaryIn } from "@quorvex/rules/hoursImport/totals/buildApply";
import { hoursPaidBySalary } from "@quorvex/rules/hoursImport/totals/employeeTotals";

export type PreviewEmployee = Json<ImportEmployeeRow>;

export interface NmwChoice {
  reason: NmwOverrideReason;
  note: string;
}

const SHOWN_INFO = new Set([
  "ROLLED_UP_HOLIDAY",
  "HOURS_BAND_HINT",
  "HOLIDAY_RATE",
  "HOURS_IN_SALARY",
  "NOTES",
  "SALARY_NOT_ADDED",
]);

export function hasRoundedMinutes(employees: readonly PreviewEmployee[]): boolean {
  return employees.some(({ entries }) => entries.some(({ isRounded }) => isRounded));
}

export function hoursOf({ entries }: PreviewEmployee, kind: HoursKind): number {
  return (
    entries.reduce(
      (sum, entry) => sum + (entry.kind === kind && !entry.dropped ? (entry.centi ?? 0) : 0),
      0,
    ) / 100
  );
}

/** The sums that are paid with the hours. */
export function amountsOf({ entries }: PreviewEmployee) {
  return (["overtimePay", "bonus", "commission"] as const)
    .map((kind) => ({
      kind,
      pence: entries
        .filter((entry) => entry.kind === kind && !entry.dropped)
        .reduce((sum, { amountPence }) => sum + (amountPence ?? 0), 0),
    }))
    .filter(({ pence }) => pence > 0);
}

export interface RateChoices {
  useFileRates: boolean;
  useHolidayRates: boolean;
}

/** True if the pay run has no payment for somebody because of the file: there is only a salary, and it isn't due. */
export function lacksPayment(
  { employeeId, hasSalary, paidPence }: PreviewEmployee,
  salaries: readonly string[],
): boolean {
  return hasSalary === true && paidPence === 0 && !salaries.includes(employeeId);
}

/** Says what the record lacks, for example. The hours are kept for when that is mended. */
export function notAddedIssue(why: string | undefined): ImportIssue {
  return { code: "NOT_SELECTABLE", level: "error", params: why === undefined ? {} : { why } };
}

/** What becomes of a salary, and of the hours that it pays. `salaries` has the people who join the run for their salary alone. */
export function salaryIssues(
  employee: PreviewEmployee,
  salaries: readonly string[],
): ImportIssue[] {
  if (lacksPayment(employee, salaries))
    return [{ code: "SALARY_NOT_ADDED", level: "info", params: {} }];
  const hours = hoursPaidBySalary(employee);
  return hours > 0 ? [{ code: "HOURS_IN_SALARY", level: "info", params: { hours } }] : [];
}

/** What the file says of somebody. Its normal hours aren't missing if another import has given them to the run. */
export function fileIssues(
  { employeeId, issues }: PreviewEmployee,
  withHours: ReadonlySet<string>,
): ImportIssue[] {
  return issues.filter(({ code }) => code !== "NORMAL_HOURS_MISSING" || !withHours.has(employeeId));
}

/** What the pay run says of somebody, unless the file already has an error for them. */
export function runIssues(
  employee: PreviewEmployee,
  salaries: readonly string[],
  notAdded: ReadonlyMap<string, string>,
): ImportIssue[] {
  const why = notAdded.get(employee.employeeId);
  if (why === undefined) return salaryIssues(employee, salaries);
  return employee.issues.some(({ level }) => level === "error") ? [] : [notAddedIssue(why)];
}

export function shownIssues(
  issues: readonly ImportIssue[],
  { useFileRates, useHolidayRates }: RateChoices,
): ImportIssue[] {
  // Only a 52-week rate above the usual one matters. The sentence about it has the rate, and this one its missing weeks.
  const isRateHigher = issues.some(({ code }) => code === "HOLIDAY_RATE_CHECK");
  return issues
    .filter(
      ({ code, params }) =>
        code !== "HOLIDAY_RATE" || (isRateHigher && params["complete"] !== true),
    )
    .flatMap((issue) => atRates(issue, useFileRates))
    .filter(({ code, level }) => level !== "info" || SHOWN_INFO.has(code))
    .filter(({ code, params }) => {
      const isPaidAtRecordRate = params["hasRecordRate"] === true && !useFileRates;
      return code !== "OVERTIME_RATE" || !isPaidAtRecordRate;
    })
    .map((issue) => {
      if (useHolidayRates && issue.code === "HOLIDAY_RATE_CHECK")
        return { ...issue, code: "HOLIDAY_RATE_PAID", level: "info" };
      if (useFileRates && (issue.code === "RATE_DIFFERS" || newSalaryIn([issue])))
        return { ...issue, params: { ...issue.params, isFilePaid: true } };
      return useFileRates && issue.code === "BELOW_NMW_FILE_RATES"
        ? { ...issue, level: "error" }
        : issue;
    });
}

const ABOUT_COLUMNS = new Set([
  "AMOUNT_UNCLEAR",
  "COLUMN_NOT_IMPORTED",
  "HOURS_INCLUDED",
  "HOURS_OLDER",
  "HOURS_OR_MONEY",
  "KIND_UNCLEAR",
]);

/** True if one answer settles it for everybody. What a cell says, and hours to enter, belong to a person. */
function isAboutColumn({ code, params }: ImportIssue): boolean {
  if (code === "REMARK") return "words" in params;
  return (
    ABOUT_COLUMNS.has(code) &&
    (code !== "COLUMN_NOT_IMPORTED" || !("text" in params || "unit" in params))
  );
}

/** What several employees have in common because of a column, so that it is read once. */
export function issuesOfColumns(employees: readonly PreviewEmployee[]): ImportIssue[] {
  const found = new Map<string, { issue: ImportIssue; people: number }>();
  for (const issue of employees.flatMap(({ issues }) => issues.filter(isAboutColumn))) {
    const key = JSON.stringify(issue);
    found.set(key, { issue, people: (found.get(key)?.people ?? 0) + 1 });
  }
  return [...found.values()].flatMap(({ issue, people }) => (people > 1 ? issue : []));
}

/**
 * Why a row is left out. Most warnings are about its pay, and that doesn't matter then. "8-4" on five days takes one sentence,
 * which names their columns.
 */
export function issuesOfRow(issues: readonly ImportIssue[]): ImportIssue[] {
  const shown = issues.filter(({ code, level }) => level !== "warning" || code === "NINO_INVALID");
  const faults = new Map<string, ImportIssue & { columns: unknown[] }>();
  for (const issue of shown) {
    const { column, ...params } = issue.params;
    const key = JSON.stringify([issue.code, params]);
    const { columns = [] } = faults.get(key) ?? {};
    faults.set(key, { ...issue, columns: [...columns, column] });
  }
  return Array.from(faults.values(), ({ columns, ...issue }) =>
    columns.length > 1 ? { ...issue, params: { ...issue.params, column: columns } } : issue,
  );
}

/** The minimum-wage shortfall at the chosen rates, unless another error keeps the employee out anyway. */
export function overridableIssue(
  issues: readonly ImportIssue[],
  useFileRates: boolean,
): ImportIssue | undefined {
  const codes = useFileRates ? ["BELOW_NMW", "BELOW_NMW_FILE_RATES"] : ["BELOW_NMW"];
  return canDecide(issues) ? issues.find(({ code }) => codes.includes(code)) : undefined;
}

/** True if the hours are for another pay frequency, and the clerk can have them paid. */
export function asksAboutFrequency(issues: readonly ImportIssue[]): boolean {
  return canDecide(issues) && issues.some(({ code }) => code === "OTHER_FREQUENCY");
}

/** The sick days that no absence covers, as runs of consecutive days. Null if no absence is missing. */
export function absencesToAddOf(
  issues: readonly Pick<ImportIssue, "code" | "params">[],
): DayRange[] | null {
  const sick = issues.filter(({ code }) => code === "SICK_NO_ABSENCE" || code === "SICK_NO_DATES");
  if (sick.length === 0) return null;
  const runs: DayRange[] = [];
  for (const day of sick
    .flatMap(({ params }) => params["days"])
    .filter(isDay)
    .toSorted()) {
    const last = runs.at(-1);
    if (last && addDays(last.end, 1) === day) last.end = day;
    else runs.push({ start: day, end: day });
  }
  return runs;
}
