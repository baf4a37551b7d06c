import { BSONRegExp } from "bson";
import { isOperators } from "../query/fieldTests.ts";
import { compileFilter } from "../query/filter.ts";
import type { SortField } from "../query/sort.ts";
import { asDocuments } from "../values/fields.ts";
import type { Document } from "../values/value.ts";
import type { Collection } from "./collection.ts";
import { type Demands, demandsOf } from "./fieldBounds.ts";
import { type Fit, fitsOf } from "./indexFit.ts";
import { documentsOf } from "./indexScan.ts";
import { mergeSorted } from "./mergeSorted.ts";
import type { Plan } from "./plan.ts";
import { endsWithin, FEW, leastReading, readsLess } from "./trial.ts";
import type { StoredDocument } from "./storedDocument.ts";

export function planFor(
  collection: Collection | undefined,
  filter: Document,
  sort: SortField[],
): Plan {
  if (!collection) return { stage: "EOF", candidates: [], isSorted: true };
  const demands = demandsOf(filter);
  const ids = demands.fields.get("_id")?.values;
  if (ids) {
    const candidates = new Set<StoredDocument>();
    for (const id of ids) {
      const document = collection.withId(id);
      if (document) candidates.add(document);
    }
    return { stage: "IDHACK", index: collection.byId, candidates, isSorted: false };
  }
  const fit = leastReading(usableFits(collection, filter, sort));
  const inOneScan = fit && scanPlan(fit, filter, sort);
  const byBranches = branchesPlan(collection, filter, demands, sort, inOneScan);
  return (
    byBranches ??
    inOneScan ?? { stage: "COLLSCAN", candidates: collection.byId.all, isSorted: false }
  );
}

/** The indexes that MongoDB would try, the best fitting first. */
export function usableFits(collection: Collection, filter: Document, sort: SortField[]): Fit[] {
  const demands = demandsOf(filter);
  const indexes = collection.indexes.filter((index) => !index.ignoresCase);
  const isUnbounded = demands.fields.size === 0 && sort.length === 0;
  return isUnbounded ? [] : fitsOf(indexes, filter, demands, sort);
}

/** For a search that ignores case. The filter is in the form that `withoutCase` gives. */
export function planIgnoringCase(collection: Collection | undefined, filter: Document): Plan {
  if (!collection) return planFor(collection, filter, []);
  const indexes = collection.indexes.filter((index) => index.ignoresCase);
  const [fit] = fitsOf(indexes, filter, demandsOf(filter), []);
  return fit
    ? { stage: "IXSCAN", index: fit.index, candidates: documentsOf(fit), isSorted: false }
    : { stage: "COLLSCAN", candidates: collection.byId.all, isSorted: false };
}

/** An iterable that can be read again, because each reading starts a new scan. */
function rereadable(scan: () => Iterator<StoredDocument>): Iterable<StoredDocument> {
  return { [Symbol.iterator]: scan };
}

export function scanPlan(fit: Fit, filter: Document, sort: SortField[]): Plan {
  const { index, isSorted, tested } = fit;
  const found = rereadable(() => documentsOf(fit, sort)[Symbol.iterator]());
  const candidates =
    tested.length > 0 ? rereadable(() => withMatchingKeys(found, filter, tested)) : found;
  // Most conditions are bounds, so that the scan skips other keys. A pattern has to look at each.
  const scanned = fieldConditions(filter).some(hasPattern) ? found : candidates;
  return { stage: "IXSCAN", index, candidates, scanned, isSorted };
}

function hasPattern(condition: Document): boolean {
  return Object.values(condition).some(
    (value) => value instanceof BSONRegExp || (isOperators(value) && "$regex" in value),
  );
}

/**
 * MongoDB tests conditions on further fields of an index on its keys, and reads only the documents that pass.
 * The outcome is the same when the documents' own fields are tested here, before they count as read.
 */
function* withMatchingKeys(
  found: Iterable<StoredDocument>,
  filter: Document,
  fields: readonly string[],
): Generator<StoredDocument> {
  const onKeys = fieldConditions(filter).filter((condition) =>
    fields.some((name) => name in condition),
  );
  const matches = compileFilter({ $and: onKeys });
  for (const document of found) if (matches(document.content)) yield document;
}

/** The conditions on single fields that hold for every match: those outside an `$or`. */
export function fieldConditions(filter: Document): Document[] {
  return Object.keys(filter).flatMap((name) => {
    if (name === "$and") return asDocuments(name, filter[name]).flatMap(fieldConditions);
    return name.startsWith("$") ? [] : [{ [name]: filter[name] }];
  });
}

/**
 * An index for each branch of an `$or`, if every branch has one and this reads less than `rival`. The conditions
 * outside the `$or` hold in each branch too.
 */
function branchesPlan(
  collection: Collection,
  filter: Document,
  { alternatives }: Demands,
  sort: SortField[],
  rival: Plan | undefined,
): Plan | undefined {
  if (!alternatives || (rival && endsWithin(FEW, rival.candidates))) return undefined;
  const others = fieldConditions(filter);
  const branches = alternatives.map((branch) =>
    planFor(collection, { $and: [...others, branch] }, sort),
  );
  if (branches.some(({ stage }) => stage === "COLLSCAN")) return undefined;
  const plan = joinedPlan(branches, sort);
  return !rival || readsLess(plan, rival) ? plan : undefined;
}

/** The documents of several scans, each of them once. */
export function joinedPlan(branches: Plan[], sort: SortField[]): Plan {
  const scans = branches.map(({ candidates }) => candidates);
  const isSorted = sort.length > 0 && branches.every((branch) => branch.isSorted);
  const candidates = isSorted
    ? rereadable(() => mergeSorted(scans, sort))
    : rereadable(() => joined(scans));
  return { stage: "OR", branches, candidates, isSorted };
}

function* joined(scans: readonly Iterable<StoredDocument>[]): Generator<StoredDocument> {
  const seen = new Set<StoredDocument>();
  for (const scan of scans) {
    for (const document of scan) {
      if (!seen.has(document)) yield document;
      seen.add(document);
    }
  }
}
