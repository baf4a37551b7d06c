import { DatabaseError } from "../errors.ts";
import { compareWithMissing } from "../values/compare.ts";
import { entriesOf } from "../values/entries.ts";
import { isNumber, toDouble } from "../values/numbers.ts";
import { type Path, pathFrom } from "../values/paths.ts";
import { type Document, fieldOf, type Value } from "../values/value.ts";

export interface SortField {
  name: string;
  path: Path;
  descending: boolean;
}

/** `{createdAt: -1, name: 1}`: newest first and, where equal, by name. */
export function sortFieldsFrom(specification: Document): SortField[] {
  return Object.entries(specification).map(([name, direction]) => {
    const sign = isNumber(direction) ? toDouble(direction) : 0;
    if (sign !== 1 && sign !== -1) {
      throw new DatabaseError(
        15975,
        "$sort key ordering must be 1 (for ascending) or -1 (for descending)",
      );
    }
    if (name.startsWith("$")) {
      throw new DatabaseError(16410, `FieldPath field names may not start with '$': ${name}`);
    }
    return { name, path: pathFrom(name), descending: sign < 0 };
  });
}

/** An array sorts by its smallest element when ascending, and by its largest when descending. */
function sortValue(document: Document, { name, path, descending }: SortField): Value {
  if (path.length === 1) {
    const value = fieldOf(document, name);
    if (!Array.isArray(value)) return value ?? null;
  }
  return entriesOf(document, [path])
    .map(([value]) => value)
    .reduce((best, value) => {
      const order = compareWithMissing(value, best);
      return (descending ? order > 0 : order < 0) ? value : best;
    });
}

/** Compares two documents. `sortItems` is faster for many. */
export function compareBy(fields: readonly SortField[]): (a: Document, b: Document) => number {
  return (a, b) => {
    for (const field of fields) {
      const difference = compareWithMissing(sortValue(a, field), sortValue(b, field));
      if (difference !== 0) return field.descending ? -difference : difference;
    }
    return 0;
  };
}

/** An item with its precomputed sort keys. */
interface Ranked<Item> {
  item: Item;
  values: Value[];
}

/** Above this limit, a full sort is faster than keeping only the top items. */
const MAX_SHORT_LIST = 1000;

/** A stable sort. With `limit`, returns only the first items, such as one page of a long list. */
export function sortItems<Item>(
  items: readonly Item[],
  fields: readonly SortField[],
  documentOf: (item: Item) => Document,
  limit = Number.POSITIVE_INFINITY,
): Item[] {
  const rank = (item: Item): Ranked<Item> => {
    const document = documentOf(item);
    return { item, values: fields.map((field) => sortValue(document, field)) };
  };
  const order = (a: Ranked<Item>, b: Ranked<Item>): number => {
    for (let i = 0; i < fields.length; i++) {
      const difference = compareWithMissing(a.values[i], b.values[i]);
      if (difference !== 0) return fields[i]?.descending ? -difference : difference;
    }
    return 0;
  };
  const ranked =
    limit <= MAX_SHORT_LIST && limit < items.length / 4
      ? firstOf(items, rank, order, limit)
      : items.map(rank).toSorted(order);
  return ranked.slice(0, limit).map(({ item }) => item);
}

/** Goes through the items once and keeps the first `limit` of them in order. */
function firstOf<Item>(
  items: readonly Item[],
  rank: (item: Item) => Ranked<Item>,
  order: (a: Ranked<Item>, b: Ranked<Item>) => number,
  limit: number,
): Ranked<Item>[] {
  const first: Ranked<Item>[] = [];
  for (const item of items) {
    const candidate = rank(item);
    const last = first[limit - 1];
    if (last && order(candidate, last) >= 0) continue;
    const place = first.findIndex((other) => order(candidate, other) < 0);
    first.splice(place < 0 ? first.length : place, 0, candidate);
    if (first.length > limit) first.pop();
  }
  return first;
}
