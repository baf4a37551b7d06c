import { AFTER_ALL_KEYS, keyOf } from "../values/keys.ts";
import type { Catalog } from "./catalog.ts";
import type { CollectionIndex } from "./collectionIndex.ts";

/** Comes before the keys of all dates, and after those of every other kind of lower rank. */
const FIRST_DATE_KEY = keyOf(new Date(Number.NaN));

/** Removes the documents whose date in an index with `expireAfterSeconds` is that long ago. */
export function removeExpired(catalog: Catalog, nowMs: number): void {
  for (const collection of catalog.allCollections) {
    for (const index of collection.indexes) {
      for (const document of new Set(expiredIn(index, nowMs))) collection.remove(document);
    }
  }
  catalog.commit();
}

function expiredIn(index: CollectionIndex, nowMs: number) {
  const { expireAfterSeconds } = index.definition;
  if (expireAfterSeconds === undefined) return [];
  const last = new Date(nowMs - expireAfterSeconds * 1000);
  return index.between(FIRST_DATE_KEY, keyOf(last) + AFTER_ALL_KEYS, false);
}
