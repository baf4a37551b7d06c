import { DatabaseError } from "../errors.ts";
import { isOperators } from "../query/fieldTests.ts";
import type { FieldNames } from "../query/fieldsRead.ts";
import { compileFilter } from "../query/filter.ts";
import { type SortField, sortFieldsFrom, sortItems } from "../query/sort.ts";
import { withoutCase } from "../values/collation.ts";
import { type Document, isMissingOrNull, type Value } from "../values/value.ts";
import type { Collection } from "./collection.ts";
import { bestPlan, slowestPlan } from "./extremePlans.ts";
import { planFor, planIgnoringCase } from "./planner.ts";
import type { Plan } from "./plan.ts";
import type { StoredDocument } from "./storedDocument.ts";
import { isMeasured, noteSearch } from "./workDone.ts";

export interface Search {
  filter: Document;
  sort?: Document;
  skip?: number;
  /** No limit when missing or zero. */
  limit?: number;
  /** Whether texts are compared without regard to case, see `values/collation.ts`. Such a search has no sort. */
  ignoresCase?: boolean;
  /** Whether a sort may need more memory than `MAX_SORT_BYTES`. */
  allowDiskUse?: boolean;
  /** The fields that the command uses of what it finds. If the index has them all, no document is read. */
  fields?: FieldNames;
  /** Throws if the command has exceeded its `maxTimeMS`. */
  checkTime: () => void;
}

export interface SearchResult {
  documents: StoredDocument[];
  plan: Plan;
  /** How many documents were read, after the conditions that can be tested on the index's keys. */
  examined: number;
}

/** The timeout is checked once per this many documents. */
const CHECK_EVERY = 256;

const MAX_SORT_BYTES = 100 * 1024 * 1024;

export function search(collection: Collection | undefined, wanted: Search): SearchResult {
  const { skip = 0 } = wanted;
  const sort = sortFieldsFrom(wanted.sort ?? {});
  const filter = wanted.ignoresCase ? withoutCase(wanted.filter) : wanted.filter;
  const end = wanted.limit ? skip + wanted.limit : Number.POSITIVE_INFINITY;
  const plan = wanted.ignoresCase
    ? planIgnoringCase(collection, filter)
    : planFor(collection, filter, sort);
  // What a search examines is only counted in the usual order: to reverse it, all candidates are read.
  const isReversed = Boolean(collection?.isReversed) && !isMeasured();
  const readWith = (one: Plan) => read(one, { ...wanted, filter }, { sort, end, isReversed });
  const measured = collection && isMeasured() && !wanted.ignoresCase ? collection : undefined;
  const question = {
    filter,
    sort,
    limit: end,
    needsKeysOnly: (one: Plan) => needsKeysOnly(one, wanted),
  };
  const taken = (measured && slowestPlan(measured, question)) ?? plan;
  const { found, examined, isInOrder } = readWith(taken);
  if (isMeasured()) {
    const best = measured && bestPlan(measured, question);
    noteSearch(taken, examined, best ? readWith(best).examined : examined);
  }
  const documents = isInOrder ? found : sorted(found, sort, end);
  // A covered query reads no document that a sort could hold.
  if (!isInOrder && examined > 0 && !wanted.allowDiskUse) checkSortMemory(documents);
  return { documents: documents.slice(skip, end), plan: taken, examined };
}

/** The matches among a plan's candidates: only the first ones if it gives them in the right order. */
function read(
  plan: Plan,
  wanted: Search,
  { sort, end, isReversed }: { sort: SortField[]; end: number; isReversed: boolean },
): { found: StoredDocument[]; examined: number; isInOrder: boolean } {
  const passes = compileFilter(wanted.filter);
  const matches = (content: Document) =>
    passes(wanted.ignoresCase ? withoutCase(content) : content);
  const isInOrder = sort.length === 0 || plan.isSorted;
  const enough = isInOrder ? end : Number.POSITIVE_INFINITY;
  const found: StoredDocument[] = [];
  let tested = 0;
  const keepsOrder = !isReversed || (sort.length > 0 && plan.isSorted);
  for (const document of keepsOrder ? plan.candidates : [...plan.candidates].toReversed()) {
    if (++tested % CHECK_EVERY === 0) wanted.checkTime();
    if (!matches(document.content)) continue;
    found.push(document);
    if (found.length >= enough) break;
  }
  return { found, examined: needsKeysOnly(plan, wanted) ? 0 : tested, isInOrder };
}

function sorted(documents: StoredDocument[], sort: SortField[], limit: number): StoredDocument[] {
  return sortItems(documents, sort, (document) => document.content, limit);
}

/** A sort holds whole documents: as many as are skipped and returned. */
function checkSortMemory(documents: readonly StoredDocument[]): void {
  let size = 0;
  for (const { bytes } of documents) size += bytes.length;
  if (size <= MAX_SORT_BYTES) return;
  throw new DatabaseError(
    "QueryExceededMemoryLimitNoDiskUseAllowed",
    `Sort exceeded memory limit of ${MAX_SORT_BYTES} bytes, but did not opt in to external sorting. Aborting operation. Pass allowDiskUse:true to opt in.`,
  );
}

/** The conditions that a key decides alone. It doesn't tell the type of a value. */
const ON_KEYS = ["$eq", "$ne", "$in", "$nin", "$gt", "$gte", "$lt", "$lte", "$regex", "$options"];

/** A key can't tell null from a missing field, so MongoDB reads the documents that are asked for with null. */
function asksForNull(condition: Value): boolean {
  if (!isOperators(condition)) return isMissingOrNull(condition);
  return ["$eq", "$in", "$gte", "$lte"].some((operator) => {
    const value = condition[operator];
    return value === null || (Array.isArray(value) && value.some(isMissingOrNull));
  });
}

function needsKeysOnly({ stage, index }: Plan, { filter, sort = {}, fields }: Search): boolean {
  if (!fields || !index || stage !== "IXSCAN" || index.hasSeveralKeys) return false;
  const isInIndex = (name: string) => index.fields.includes(name);
  return (
    [...fields, ...Object.keys(sort)].every(isInIndex) &&
    Object.keys(filter).every((name) => {
      const condition = filter[name];
      const operators = isOperators(condition) ? Object.keys(condition) : [];
      return (
        isInIndex(name) &&
        !asksForNull(condition) &&
        operators.every((operator) => ON_KEYS.includes(operator))
      );
    })
  );
}
