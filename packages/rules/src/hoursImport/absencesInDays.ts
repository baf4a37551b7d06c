/** Many offices count holidays in days: "Holiday" with 1, 2 and 0.5 would be paid as so many hours. */
import type { ImportIssue, MappedColumn } from "@quorvex/contracts/hoursImport";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "../calendar/days.ts";
import type { EmployeeSums } from "./employeeSums.ts";
import { normHeader } from "./headers.ts";

const HOURS = /\b(?:h|hrs?|hours?|saat)\b/u;
/** Hardly anybody takes three hours off. */
const FEW = 300;

function absencesOf(sums: EmployeeSums, kind: MappedColumn["kind"]): number[] {
  return sums.entries().flatMap((entry) => (entry.kind === kind && entry.centi) || []);
}

/** For files with one row an employee. */
export function noteAbsencesInDays(
  everybody: readonly EmployeeSums[],
  columns: readonly MappedColumn[],
  { start, end }: DayRange,
): void {
  const workingDays = Math.ceil(((daysBetween(start, end) + 1) * 5) / 7);
  for (const { source: header, target, kind } of columns) {
    const isAbsence = target === "hours" && (kind === "holiday" || kind === "sick");
    if (!isAbsence || HOURS.test(normHeader(header))) continue;
    const centi = everybody.flatMap((sums) => absencesOf(sums, kind));
    const mayBeDays = centi.every((one) => one % 50 === 0 && one <= workingDays * 100);
    if (!mayBeDays || !centi.some((one) => one <= FEW)) continue;
    const params = { header, areDays: true };
    const issue: ImportIssue = { code: "HOURS_OR_MONEY", level: "warning", params };
    for (const sums of everybody) if (absencesOf(sums, kind).length > 0) sums.note(issue);
  }
}
