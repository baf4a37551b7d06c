/** Somebody all of whose rows have an error gets nothing from the file. Whoever adds them by hand has to know what it says. */
import type { ImportedRow, ImportIssue } from "@quorvex/contracts/hoursImport";
import { payBeside } from "./buildApply.ts";
import type { ImportEmployee } from "../people/checkedHours.ts";
import { EmployeeSums } from "../people/employeeSums.ts";
import { unreadNumbersOf } from "./employeeTotals.ts";
import { namedKind } from "../words/namedKind.ts";
import { isInSalary } from "./totalColumns.ts";
import { notImported } from "../beside/unreadColumns.ts";

type Row = Pick<ImportedRow, "rowNo" | "date" | "entries" | "issues">;

/** Of one person. The error comes last, as in `reasonsForNothing`. */
export function refusedPay(
  all: readonly Row[],
  employee: Pick<ImportEmployee, "salaryType">,
): ImportIssue[] {
  // Many exports have the weeks before, too.
  const rows = all.filter(({ issues }) => issues.every(({ code }) => code !== "OUTSIDE_PERIOD"));
  const error = rows.flatMap(({ issues }) => issues).find(({ level }) => level === "error");
  if (!error) return [];
  const sums = new EmployeeSums();
  for (const { entries, ...row } of rows) {
    // An amount that may be the pay for the unread hours isn't owed beside them.
    const known = entries.filter((entry) => {
      return !entry.isUnnamed && !entry.isTotal && !isInSalary(entry, employee);
    });
    sums.add({ ...row, entries: known });
  }
  const texts = sums.textsBeside(sums.usualTexts);
  // Nor is what a column such as "Wages" has.
  const columns = [...sums.unreadColumns.values()].filter(({ header }) => {
    return !sums.payColumns.has(header) || namedKind(String(header)) !== undefined;
  });
  const issues = [...columns, ...texts].map(notImported);
  const unreadNumbers = unreadNumbersOf(sums);
  return [...payBeside(error, { issues, unreadNumbers, entries: sums.entries() }), error];
}
