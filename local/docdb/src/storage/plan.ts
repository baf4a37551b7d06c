import type { CollectionIndex } from "./collectionIndex.ts";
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
  /** The documents whose keys the index scan looks at, if these are more. */
  scanned?: Iterable<StoredDocument>;
  /** Whether the candidates are already in the requested sort order. */
  isSorted: boolean;
}
