import type { SortField } from "../query/sort.ts";
import { AFTER_ALL_KEYS, keyOf } from "../values/keys.ts";
import type { Document, Value } from "../values/value.ts";
import type { Collection } from "./collection.ts";
import type { CollectionIndex } from "./collectionIndex.ts";
import { type Demands, demandsOf, type FieldBounds, isPresent } from "./fieldBounds.ts";
import type { StoredDocument } from "./storedDocument.ts";

/**
 * A query plan. The candidates are a superset of the matches: each is still tested against the whole filter.
 */
export interface Plan {
  /**
   * The stage name in `explain`: lookup by `_id`, index scan, one index for each `$or` branch, full
   * collection scan, or EOF if the collection doesn't exist.
   */
  stage: "IDHACK" | "IXSCAN" | "OR" | "COLLSCAN" | "EOF";
  index?: CollectionIndex;
  branches?: Plan[];
  candidates: Iterable<StoredDocument>;
  /** Whether the candidates are already in the requested sort order. */
  isSorted: boolean;
}

/** Above this many key lookups, a collection scan is faster. */
const MAX_LOOKUPS = 10_000;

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
  return (
    bestIndexPlan(collection, demands, sort) ??
    branchesPlan(collection, demands) ?? {
      stage: "COLLSCAN",
      candidates: collection.byId.all,
      isSorted: false,
    }
  );
}

/** How well an index fits a query: equality fields count most, then a range, then the sort order. */
interface Fit {
  index: CollectionIndex;
  /** The values that the first fields may have. */
  equal: Value[][];
  range: FieldBounds | undefined;
  isSorted: boolean;
  score: number;
}

function bestIndexPlan(
  collection: Collection,
  demands: Demands,
  sort: SortField[],
): Plan | undefined {
  if (demands.fields.size === 0 && sort.length === 0) return undefined;
  let best: Fit | undefined;
  for (const index of collection.indexes) {
    const fit = fitOf(index, demands, sort);
    const isBetter = fit.score > (best?.score ?? 0) && holdsAll(index, demands);
    if (isBetter) best = fit;
  }
  if (!best) return undefined;
  const { index, isSorted } = best;
  const isDescending = isSorted && sort[0]?.descending === true;
  return { stage: "IXSCAN", index, candidates: candidatesOf(best, isDescending), isSorted };
}

function fitOf(index: CollectionIndex, { fields }: Demands, sort: SortField[]): Fit {
  const equal: Value[][] = [];
  let lookups = 1;
  for (const name of index.fields) {
    const values = fields.get(name)?.values;
    if (!values || lookups * values.length > MAX_LOOKUPS) break;
    lookups *= values.length;
    equal.push(values);
  }
  const next = fields.get(index.fields[equal.length] ?? "");
  const hasRange = next?.values === undefined && (next?.from ?? next?.to) !== undefined;
  const isSorted = lookups === 1 && isInOrder(index, equal.length, sort);
  const isOneDocument = index.isUnique && equal.length === index.fields.length;
  return {
    index,
    equal,
    range: hasRange ? next : undefined,
    isSorted,
    score: equal.length * 4 + (hasRange || isOneDocument ? 2 : 0) + (isSorted ? 1 : 0),
  };
}

/**
 * Keys are always stored ascending, so an index supports a sort only if all fields have the same direction.
 */
function isInOrder(index: CollectionIndex, equalFields: number, sort: SortField[]): boolean {
  return (
    sort.length > 0 &&
    !index.hasSeveralKeys &&
    sort.every(
      ({ name, descending }, i) =>
        name === index.fields[equalFields + i] && descending === sort[0]?.descending,
    )
  );
}

/** A sparse or partial index is usable only if it contains every document that the filter can match. */
function holdsAll(index: CollectionIndex, { fields }: Demands): boolean {
  const { sparse } = index.definition;
  if (sparse && !index.fields.some((name) => isPresent(fields.get(name)))) return false;
  return index.conditions.every(
    ({ name, accepts }) => fields.get(name)?.values?.every(accepts) ?? false,
  );
}

function candidatesOf(fit: Fit, isDescending: boolean): Iterable<StoredDocument> {
  const { index, equal } = fit;
  const [prefix = "", ...more] = prefixesFrom(equal);
  return equal.length === index.fields.length && more.length === 0
    ? index.withKey(prefix)
    : documentsWith([prefix, ...more], fit, isDescending);
}

/** The key prefixes to look up: every combination of the fields' values. */
function prefixesFrom(equal: Value[][]): string[] {
  let prefixes = [""];
  for (const values of equal) {
    const longer = new Set<string>();
    for (const value of values) {
      const key = keyOf(value);
      for (const prefix of prefixes) longer.add(prefix + key);
    }
    prefixes = [...longer];
  }
  return prefixes;
}

function* documentsWith(
  prefixes: string[],
  { index, equal, range }: Fit,
  isDescending: boolean,
): Generator<StoredDocument> {
  const seen = index.hasSeveralKeys ? new Set<StoredDocument>() : undefined;
  for (const prefix of prefixes) {
    const found =
      equal.length === index.fields.length
        ? index.withKey(prefix)
        : index.between(...keyRange(prefix, range, index.hasSeveralKeys), isDescending);
    for (const document of found) {
      if (seen?.has(document)) continue;
      seen?.add(document);
      yield document;
    }
  }
}

/**
 * The inclusive start key and exclusive end key of a range. In a multikey index, one array element may
 * satisfy the lower bound and another the upper, so only one bound is used.
 */
function keyRange(
  prefix: string,
  range: FieldBounds | undefined,
  hasSeveralKeys: boolean,
): [string, string] {
  if (!range) return [prefix, prefix + AFTER_ALL_KEYS];
  const from = range.from === undefined ? undefined : keyOf(range.from);
  const to = range.to === undefined ? undefined : keyOf(range.to);
  const kind = (from ?? to ?? "").charAt(0);
  const narrowsTo = from === undefined || !hasSeveralKeys;
  return [
    prefix + (from ?? kind),
    prefix + ((narrowsTo ? to : undefined) ?? kind) + AFTER_ALL_KEYS,
  ];
}

/** An index for each branch of an `$or`, if every branch has one. */
function branchesPlan(collection: Collection, { alternatives }: Demands): Plan | undefined {
  if (!alternatives) return undefined;
  const branches = alternatives.map((branch) => planFor(collection, branch, []));
  if (branches.some(({ stage }) => stage === "COLLSCAN")) return undefined;
  const candidates = new Set<StoredDocument>();
  for (const branch of branches) {
    for (const document of branch.candidates) candidates.add(document);
  }
  return { stage: "OR", branches, candidates, isSorted: false };
}
