import { AFTER_ALL_KEYS, keyOf } from "../values/keys.ts";
import type { Catalog } from "./catalog.ts";
import type { CollectionIndex } from "./collectionIndex.ts";

/** Sorts before every date key and after the keys of all lower-ranked kinds. */
const FIRST_DATE_KEY = keyOf(new Date(Number.NaN));

/** Removes documents whose date in a TTL index is older than the index's `expireAfterSeconds`. */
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
