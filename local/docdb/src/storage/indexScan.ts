import type { SortField } from "../query/sort.ts";
import { AFTER_ALL_KEYS, keyOf } from "../values/keys.ts";
import type { Value } from "../values/value.ts";
import type { FieldBounds } from "./fieldBounds.ts";
import type { Fit } from "./indexFit.ts";
import { mergeSorted } from "./mergeSorted.ts";
import type { StoredDocument } from "./storedDocument.ts";

/** The documents within the bounds of a fit, in the order of `sort` if the fit gives it. */
export function documentsOf(fit: Fit, sort: readonly SortField[] = []): Iterable<StoredDocument> {
  const { index, equal } = fit;
  const [prefix = "", ...more] = prefixesFrom(equal);
  if (equal.length === index.fields.length && more.length === 0) return index.withKey(prefix);
  const prefixes = [prefix, ...more];
  if (fit.isKeyOrder) {
    const ascending = prefixes.toSorted((a, b) => (a < b ? -1 : 1));
    return documentsWith(fit.isDescending ? ascending.toReversed() : ascending, fit);
  }
  const isMerged = fit.isSorted && sort.length > 0 && more.length > 0;
  return isMerged
    ? mergeSorted(
        prefixes.map((one) => documentsWith([one], fit)),
        sort,
      )
    : documentsWith(prefixes, fit);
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
  { index, equal, range, isDescending }: Fit,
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
