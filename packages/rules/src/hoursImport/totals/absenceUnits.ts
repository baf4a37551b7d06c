/** "Holiday" may have days or pounds: 1, 2 and 0.5, or 112.50 beside the work of a month, would be paid as so many hours. */
import type { ImportIssue, MappedColumn } from "@quorvex/contracts/hoursImport";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "../../calendar/days.ts";
import { sumOf } from "../cells/cellValues.ts";
import type { EmployeeSums } from "../people/employeeSums.ts";
import { saysHours } from "../cells/headers.ts";

/** Hardly anybody takes three hours off. */
const FEW = 300;
/** Worked hours and holidays together: hardly anybody who was away has more. */
const MOST_IN_WEEK = 48;

function centiOf(sums: EmployeeSums, kind: MappedColumn["kind"]): number[] {
  return sums.entries().flatMap((entry) => (entry.kind === kind && entry.centi) || []);
}

/** For files with one row an employee. */
export function noteAbsenceUnits(
  everybody: readonly EmployeeSums[],
  columns: readonly MappedColumn[],
  { start, end }: DayRange,
): void {
  const weeks = (daysBetween(start, end) + 1) / 7;
  const workingDays = Math.ceil(weeks * 5);
  for (const { source: header, target, kind } of columns) {
    const isAbsence = target === "hours" && (kind === "holiday" || kind === "sick");
    if (!isAbsence || saysHours(header)) continue;
    const centi = everybody.flatMap((sums) => centiOf(sums, kind));
    const areDays =
      centi.every((one) => one % 50 === 0 && one <= workingDays * 100) &&
      centi.some((one) => one <= FEW);
    const params = { header, ...(areDays && { areDays }) };
    const issue: ImportIssue = { code: "HOURS_OR_MONEY", level: "warning", params };
    for (const sums of everybody) {
      const absences = centiOf(sums, kind);
      const all = sumOf([...absences, ...centiOf(sums, "normal")]);
      const arePounds = kind === "holiday" && all > weeks * MOST_IN_WEEK * 100;
      if (absences.length > 0 && (areDays || arePounds)) sums.note(issue);
    }
  }
}
