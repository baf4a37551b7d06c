import type { SortField } from "../query/sort.ts";
import type { Document, Value } from "../values/value.ts";
import type { CollectionIndex } from "./collectionIndex.ts";
import type { Demands, FieldBounds } from "./fieldBounds.ts";
import { implies } from "./implication.ts";

/** How an index can serve a query. */
export interface Fit {
  index: CollectionIndex;
  /** The values that the first fields may have. */
  equal: Value[][];
  /** The range of the next field. */
  range: FieldBounds | undefined;
  /** Further fields with conditions, which are tested on the index's keys. */
  tested: string[];
  /** Whether the index gives the requested order, and whether from its end. */
  isSorted: boolean;
  /** Whether its keys are in that order, so that the values of an `$in` need no merging. */
  isKeyOrder: boolean;
  isDescending: boolean;
  isOneDocument: boolean;
  /** Equality fields count most, then a range, then other conditions, then the sort order. */
  score: number;
}

/** Above this many key lookups, a collection scan is faster. */
const MAX_LOOKUPS = 10_000;

/** For each value of an `$in`, the rest of the index is in order. So many such parts are merged, and more are sorted. */
const MAX_MERGED = 200;

/** The indexes that can serve a query, the best fitting first. */
export function fitsOf(
  indexes: readonly CollectionIndex[],
  filter: Document,
  demands: Demands,
  sort: readonly SortField[],
): Fit[] {
  return indexes
    .map((index) => fitOf(index, demands, sort))
    .filter(({ index, score }) => score > 0 && holdsAll(index, filter))
    .toSorted((a, b) => b.score - a.score);
}

function fitOf(index: CollectionIndex, { fields }: Demands, sort: readonly SortField[]): Fit {
  const equal: Value[][] = [];
  let lookups = 1;
  for (const name of index.fields) {
    const values = fields.get(name)?.values;
    if (!values || lookups * values.length > MAX_LOOKUPS) break;
    lookups *= values.length;
    equal.push(values);
  }
  const [nextName = "", ...others] = index.fields.slice(equal.length);
  const next = fields.get(nextName);
  const hasRange = next?.values === undefined && (next?.from ?? next?.to) !== undefined;
  // Fields that have only one value don't affect the order.
  const free = sort.filter(({ name }) => equal[index.fields.indexOf(name)]?.length !== 1);
  const several = index.fields.filter((_name, i) => equal[i]?.length !== 1);
  const isKeyOrder = sort.length > 0 && isInOrder(index, several, free);
  const isMerged =
    sort.length > 0 &&
    lookups <= MAX_MERGED &&
    isInOrder(index, index.fields.slice(equal.length), free);
  const isSorted = isKeyOrder || isMerged;
  const isOneDocument = index.isUnique && equal.length === index.fields.length;
  // An index is of no use if the query says nothing about its first field.
  const canTest = !index.hasSeveralKeys && (equal.length > 0 || next !== undefined);
  const tested = canTest ? [nextName, ...others].filter((name) => fields.has(name)) : [];
  const isValueTested = tested.some((name) => fields.get(name)?.values !== undefined);
  return {
    index,
    equal,
    range: hasRange ? next : undefined,
    tested,
    isSorted,
    isKeyOrder,
    isDescending: isSorted && free[0]?.descending === true,
    isOneDocument,
    score:
      equal.length * 16 +
      (hasRange || isOneDocument ? 8 : 0) +
      (isValueTested ? 4 : 0) +
      (tested.length > 0 ? 2 : 0) +
      (isSorted ? 1 : 0),
  };
}

/**
 * The fields have to follow each other in the index, all in its direction or all against it. Keys are stored
 * ascending here, so mixed directions are never in order.
 */
function isInOrder(
  { hasSeveralKeys, definition }: CollectionIndex,
  fields: readonly string[],
  sort: readonly SortField[],
): boolean {
  if (hasSeveralKeys) return false;
  const directions = fields.map((name) => definition.key[name]);
  return sort.every(
    ({ name, descending }, i) =>
      name === fields[i] && directions[i] === directions[0] && descending === sort[0]?.descending,
  );
}

/** A sparse or partial index is usable only if it contains every document that the filter can match. */
function holdsAll(index: CollectionIndex, filter: Document): boolean {
  const exists = (name: string) => ({ name, operator: "$exists", value: true });
  const isSparse = index.definition.sparse === true;
  return (
    (!isSparse || index.fields.some((name) => implies(filter, exists(name)))) &&
    index.conditions.every((condition) => implies(filter, condition))
  );
}
