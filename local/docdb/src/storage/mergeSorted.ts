import { compareBy, type SortField } from "../query/sort.ts";
import type { StoredDocument } from "./storedDocument.ts";

/**
 * Joins several index scans, each in the requested order, to one. Nothing is read before it is asked for, so
 * a page of the newest documents of many companies reads little more than that page.
 */
export function* mergeSorted(
  scans: readonly Iterable<StoredDocument>[],
  sort: readonly SortField[],
): Generator<StoredDocument> {
  const compare = compareBy(sort);
  const heads = scans.flatMap((scan) => {
    const rest = scan[Symbol.iterator]();
    const next = rest.next();
    return next.done === true ? [] : [{ rest, document: next.value }];
  });
  const seen = new Set<StoredDocument>();
  while (heads.length > 0) {
    const first = heads.reduce((best, head) =>
      compare(head.document.content, best.document.content) < 0 ? head : best,
    );
    if (!seen.has(first.document)) yield first.document;
    seen.add(first.document);
    const next = first.rest.next();
    if (next.done === true) heads.splice(heads.indexOf(first), 1);
    else first.document = next.value;
  }
}
