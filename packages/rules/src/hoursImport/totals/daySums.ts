/** Columns that add up the days beside them, whatever they are called: "Sessions" behind "Tue 2 Feb" and "Thu 4 Feb". */
import type { MappedColumn } from "@quorvex/contracts/hoursImport";
import { isNear, summedHours } from "../cells/cellValues.ts";
import { isTimeHeading } from "../words/dayHeadings.ts";
import type { EmployeeSums } from "../people/employeeSums.ts";
import { namesDuty, namesExtraPay, namesMoney } from "../words/namedKind.ts";

/** Such a column needs no word if it isn't imported. One person's bonus can be as much as their hours, but not everybody's. */
export function settleDaySums(
  everybody: readonly EmployeeSums[],
  columns: readonly MappedColumn[],
): void {
  const days = columns.filter(({ source, target }) => target === "hours" && isTimeHeading(source));
  if (days.length < 2) return;
  const hours = everybody.map((sums) => summedHours(sums.entries()));
  for (const header of new Set(everybody.flatMap((sums) => [...sums.unreadNumbers.keys()]))) {
    const mayBePay = [namesDuty, namesExtraPay, namesMoney].some((names) => names(String(header)));
    const numbers = everybody.map((sums) => sums.unreadNumbers.get(header) ?? 0);
    const areSums = hours.every((sum, at) => isNear(numbers[at] ?? 0, sum));
    if (mayBePay || !areSums || new Set(numbers).size === 1) continue;
    for (const sums of everybody) sums.settle(header);
  }
}
