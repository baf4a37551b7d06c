/** "New business" and "Renewals" beside "Commission due", which adds them up for everybody: these aren't owed as well. */
import type { EmployeeSums } from "./employeeSums.ts";
import { isNear, sumOf } from "./cellValues.ts";
import { amountsPence } from "./importPay.ts";

type Sums = Pick<EmployeeSums, "unreadColumns" | "unreadNumbers" | "entries">;

export function settlePartsOfPay(everybody: readonly Sums[]): void {
  const partsOf = ({ unreadNumbers }: Sums) => [...unreadNumbers.values()].filter(Boolean);
  const areParts = (["bonus", "commission"] as const).some((kind) =>
    everybody.every((sums) => {
      const paid = sums.entries().filter((entry) => entry.kind === kind);
      return isNear(amountsPence(paid) / 100, sumOf(partsOf(sums)));
    }),
  );
  if (!areParts || !everybody.some((sums) => partsOf(sums).length > 1)) return;
  for (const { unreadColumns, unreadNumbers } of everybody) {
    for (const header of unreadNumbers.keys()) unreadColumns.delete(header);
    unreadNumbers.clear();
  }
}

/** "Let fee: £540" beside "Commission: £54" is what everybody has a tenth of. */
export function settleShares(everybody: readonly Sums[]): void {
  const headers = new Set(everybody.flatMap(({ unreadNumbers }) => [...unreadNumbers.keys()]));
  for (const header of headers) {
    const shares = everybody.flatMap((sums) => {
      const whole = sums.unreadNumbers.get(header);
      const paid = sums.entries().filter(({ kind }) => kind === "commission");
      return whole ? amountsPence(paid) / 100 / whole : [];
    });
    const [share = 0, ...others] = shares;
    const isSame = others.every((one) => Math.abs(one - share) < 0.0005);
    if (share <= 0 || share > 0.5 || others.length === 0 || !isSame) continue;
    for (const { unreadColumns, unreadNumbers } of everybody) {
      unreadColumns.delete(header);
      unreadNumbers.delete(header);
    }
  }
}
