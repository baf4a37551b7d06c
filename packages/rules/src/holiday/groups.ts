/** Groups rows that were loaded once for a whole pay run. */
import type { RecordId } from "@quorvex/contracts/employee";
import { idText } from "../rti/fieldText.ts";

export function groupBy<T>(rows: readonly T[], keyOf: (row: T) => string): Map<string, T[]> {
  const groups = new Map<string, T[]>();
  for (const row of rows) {
    const key = keyOf(row);
    const group = groups.get(key);
    if (group) group.push(row);
    else groups.set(key, [row]);
  }
  return groups;
}

/** By the id of the employee. */
export function byEmployee<T extends { employeeId: RecordId }>(
  rows: readonly T[],
): Map<string, T[]> {
  return groupBy(rows, ({ employeeId }) => idText(employeeId));
}
