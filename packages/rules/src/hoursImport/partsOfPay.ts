/** "New business" and "Renewals" beside "Commission due", which adds them up for everybody: these aren't owed as well. */
import { isNear, sumOf } from "./cellValues.ts";
import type { EmployeeSums } from "./employeeSums.ts";
import { amountsPence } from "./importPay.ts";
import { EXPENSES, TAKEN_OFF } from "./namedKind.ts";

type Sums = Pick<EmployeeSums, "unreadColumns" | "unreadNumbers" | "entries">;

/** These are owed, or taken off, whatever they come to. */
function isApart(header: unknown): boolean {
  const heading = String(header);
  return [TAKEN_OFF, EXPENSES, /\b(?:allowance|bonus|pension)/iu].some((words) =>
    words.test(heading),
  );
}

export function settlePartsOfPay(everybody: readonly Sums[]): void {
  if (everybody.some(({ unreadNumbers }) => [...unreadNumbers.keys()].some(isApart))) return;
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
    const wholes = new Set(everybody.flatMap((sums) => sums.unreadNumbers.get(header) || []));
    const [share = 0, ...others] = shares;
    const isSame = others.every((one) => Math.abs(one - share) < 0.0005);
    // By chance, two people can have the same commission and the same allowance.
    if (share <= 0 || share > 0.5 || wholes.size < 2 || !isSame || isApart(header)) continue;
    for (const { unreadColumns, unreadNumbers } of everybody) {
      unreadColumns.delete(header);
      unreadNumbers.delete(header);
    }
  }
}
