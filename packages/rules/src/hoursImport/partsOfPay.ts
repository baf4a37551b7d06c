/** "New business" and "Renewals" beside "Commission due", which adds them up for everybody: these aren't owed as well. */
import type { EmployeeSums } from "./employeeSums.ts";
import { isNear, sumOf } from "./cellValues.ts";

type Sums = Pick<EmployeeSums, "unreadColumns" | "unreadNumbers" | "entries">;

export function settlePartsOfPay(everybody: readonly Sums[]): void {
  const partsOf = ({ unreadNumbers }: Sums) => [...unreadNumbers.values()].filter(Boolean);
  const areParts = (sums: Sums) => {
    const parts = partsOf(sums);
    const paid = sums.entries().map(({ amountPence }) => (amountPence ?? 0) / 100);
    return parts.length === 0 || paid.some((sum) => isNear(sum, sumOf(parts)));
  };
  if (!everybody.some((sums) => partsOf(sums).length > 1) || !everybody.every(areParts)) return;
  for (const { unreadColumns, unreadNumbers } of everybody) {
    for (const header of unreadNumbers.keys()) unreadColumns.delete(header);
    unreadNumbers.clear();
  }
}
