import type { Fit } from "./indexFit.ts";
import { documentsOf } from "./indexScan.ts";
import type { Plan } from "./plan.ts";
import type { StoredDocument } from "./storedDocument.ts";

/**
 * MongoDB tries its plans side by side, and takes the one that is first to find 101 documents or to end. Here a
 * plan wins that ends early. One without a sort gets more time, because a sort finds nothing before its end.
 */
export const ENOUGH = 101;
/** A plan that reads no more than this is good enough to need no trial. */
export const FEW = 10;

const limitsFor = ({ isSorted }: { isSorted: boolean }) => [
  FEW,
  ENOUGH,
  ...(isSorted ? [] : [10 * ENOUGH]),
];

/** The number of documents, or `limit + 1` if there are more than `limit`. */
export function countUpTo(limit: number, documents: Iterable<StoredDocument>): number {
  let count = 0;
  for (const _document of documents) if (++count > limit) break;
  return count;
}

export function endsWithin(limit: number, documents: Iterable<StoredDocument>): boolean {
  return countUpTo(limit, documents) <= limit;
}

/** Chooses an index. The fits come in the order of their scores, which decides if none of them ends early. */
export function leastReading(fits: readonly Fit[]): Fit | undefined {
  const [best] = fits;
  if (!best || best.isOneDocument) return best;
  // Indexes with bounds on the same fields lead to the same documents, unless they hold only some.
  const bounds = fits.map(boundFields);
  const rivals = fits.filter((_fit, i) => bounds.indexOf(bounds[i] ?? "") === i);
  if (rivals.length === 1) return best;
  for (const limit of limitsFor(best)) {
    const counts = rivals.map((fit) => countUpTo(limit, documentsOf(fit)));
    const least = Math.min(...counts);
    if (least <= limit) return rivals[counts.indexOf(least)];
  }
  return best;
}

function boundFields({ index, equal, range }: Fit): string {
  const count = equal.length + (range ? 1 : 0);
  const { partialFilterExpression, sparse, name } = index.definition;
  const holdsSome = partialFilterExpression !== undefined || sparse === true;
  return index.fields.slice(0, count).toSorted().join(" ") + (holdsSome ? ` in ${name}` : "");
}

/** Whether an index for each branch of an `$or` reads less than one index for all. */
export function readsLess(branches: Plan, inOneScan: Plan): boolean {
  if (branches.isSorted && !inOneScan.isSorted) return true;
  for (const limit of limitsFor(inOneScan)) {
    const rival = countUpTo(limit, inOneScan.candidates);
    const count = countUpTo(limit, branches.candidates);
    if (Math.min(count, rival) <= limit) return count < rival;
  }
  return false;
}
