import { compileFilter } from "../query/filter.ts";
import { type SortField, sortFieldsFrom, sortItems } from "../query/sort.ts";
import type { Document } from "../values/value.ts";
import type { Collection } from "./collection.ts";
import { type Plan, planFor } from "./planner.ts";
import type { StoredDocument } from "./storedDocument.ts";

export interface Search {
  filter: Document;
  sort?: Document;
  skip?: number;
  /** No limit when missing or zero. */
  limit?: number;
  /** Throws if the command has exceeded its `maxTimeMS`. */
  checkTime: () => void;
}

export interface SearchResult {
  documents: StoredDocument[];
  plan: Plan;
  examined: number;
}

/** Reverses the results of unsorted queries, to expose code that relies on an unspecified order. */
const REVERSES = process.env["DOCDB_REVERSED"] === "1";

/** The timeout is checked once per this many documents. */
const CHECK_EVERY = 256;

export function search(collection: Collection | undefined, wanted: Search): SearchResult {
  const { skip = 0, checkTime } = wanted;
  const matches = compileFilter(wanted.filter);
  const sort = sortFieldsFrom(wanted.sort ?? {});
  const plan = planFor(collection, wanted.filter, sort);
  const end = wanted.limit ? skip + wanted.limit : Number.POSITIVE_INFINITY;
  const isInOrder = sort.length === 0 || plan.isSorted;
  const enough = isInOrder ? end : Number.POSITIVE_INFINITY;

  const found: StoredDocument[] = [];
  let examined = 0;
  const keepsOrder = !REVERSES || (sort.length > 0 && plan.isSorted);
  for (const document of keepsOrder ? plan.candidates : [...plan.candidates].toReversed()) {
    if (++examined % CHECK_EVERY === 0) checkTime();
    if (!matches(document.content)) continue;
    found.push(document);
    if (found.length >= enough) break;
  }
  const documents = isInOrder ? found : sorted(found, sort, end);
  return { documents: documents.slice(skip, end), plan, examined };
}

function sorted(documents: StoredDocument[], sort: SortField[], limit: number): StoredDocument[] {
  return sortItems(documents, sort, (document) => document.content, limit);
}
