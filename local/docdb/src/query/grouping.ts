/*
 * Turns the specifications of grouping stages into functions from a list of documents to a new
 * list. Specifications are checked and their expressions compiled once, before any documents
 * arrive. Plain groups and buckets share one routine, which keeps a set of running accumulators
 * per group; a bucket only supplies a different way to find the id. Windows instead keep every
 * document and add fields calculated from its neighbours in the same partition.
 */
import { DatabaseError } from "../errors.ts";
import { compareWithMissing } from "../values/compare.ts";
import { asDocument, onlyKnown } from "../values/fields.ts";
import { keyOf } from "../values/keys.ts";
import { pathFrom, withValueAt } from "../values/paths.ts";
import type { Document, Value } from "../values/value.ts";
import { compileGroupFields, type GroupField } from "./accumulators.ts";
import { compileExpression, type Expression } from "./expression.ts";
import { sortFieldsFrom, sortItems } from "./sort.ts";

type Grouping = (documents: Document[], variables: Document) => Document[];

/** Groups documents by the value of `groupOf` and computes the fields of each group. */
function groupBy(groupOf: Expression, fields: GroupField[]): Grouping {
  // Accumulators hold running state, so each group needs its own set, in the same order as
  // `fields`.
  const begin = (id: Value) => ({ id, fields: fields.map((field) => field.begin()) });
  return (documents, variables) => {
    const groups = new Map<string, ReturnType<typeof begin>>();
    for (const document of documents) {
      const scope = { document, variables };
      // A missing value becomes null here, so documents without the field share a group with those
      // where it is null.
      const id = groupOf(scope) ?? null;
      // A Map compares objects by identity, so the id is turned into a string key. The first id
      // seen for a key becomes the group's `_id`.
      const key = keyOf(id);
      const group = groups.get(key) ?? begin(id);
      groups.set(key, group);
      for (const field of group.fields) field.add(scope);
    }
    // A Map keeps insertion order, so groups come out in the order in which their first documents
    // arrived.
    return [...groups.values()].map((group) => {
      const outcome: Document = { _id: group.id };
      for (const [i, { name }] of fields.entries()) outcome[name] = group.fields[i]?.result();
      return outcome;
    });
  };
}

export function compileGroup(specification: Document): Grouping {
  const { _id: id, ...fields } = specification;
  // Only an absent `_id` is refused; an explicit null passes.
  if (id === undefined) {
    throw new DatabaseError(15955, "a group specification must include an _id");
  }
  return groupBy(compileExpression(id), compileGroupFields(fields));
}

/** Groups by ranges: boundaries 0, 10, 20 make the groups "0 to below 10" and "10 to below 20". */
export function compileBucket(specification: Document): Grouping {
  onlyKnown("$bucket", specification, ["groupBy", "boundaries", "default", "output"]);
  const { boundaries, default: otherwise, output = { count: { $sum: 1 } } } = specification;
  if (!Array.isArray(boundaries) || boundaries.length < 2) {
    throw new DatabaseError(40192, "The $bucket 'boundaries' field must have at least 2 values");
  }
  const groupedValue = compileExpression(specification["groupBy"]);
  const bucketOf: Expression = (scope) => {
    const value = groupedValue(scope);
    // Finds the first boundary above the value, which relies on ascending boundaries. With 0, 10,
    // 20, the value 10 gives index 2 and so the id 10. A value of 20 gives -1 and -5 gives 0; both
    // are outside the ranges and go to the default.
    const above = boundaries.findIndex((boundary) => compareWithMissing(value, boundary) < 0);
    if (above > 0) return boundaries[above - 1];
    if (otherwise !== undefined) return otherwise;
    throw new DatabaseError(40066, "$bucket found a value in no range, and there is no default");
  };
  const group = groupBy(bucketOf, compileGroupFields(asDocument("output", output)));
  // Groups arrive in order of first appearance, so buckets are put in order of their ids
  // afterwards.
  const byId = sortFieldsFrom({ _id: 1 });
  return (documents, variables) =>
    sortItems(group(documents, variables), byId, (outcome) => outcome);
}

/**
 * `$setWindowFields`: computes fields such as running totals over neighbouring documents. The window bounds
 * are document offsets from the current document.
 */
export function compileWindows(specification: Document): Grouping {
  onlyKnown("$setWindowFields", specification, ["partitionBy", "sortBy", "output"]);
  const partitionBy = compileExpression(specification["partitionBy"] ?? null);
  const order = sortFieldsFrom(asDocument("sortBy", specification["sortBy"] ?? {}));
  const output = asDocument("output", specification["output"]);
  const windows = Object.keys(output).map((name) => compileWindow(name, output[name]));

  const withWindows = (partition: Document[], variables: Document) =>
    partition.map((document, place) =>
      windows.reduce((changed, { path, neighbours, field }) => {
        const calculation = field.begin();
        // Neighbours are read from the untouched partition, so one window's output never feeds
        // another window or another document.
        for (const neighbour of neighbours(partition, place)) {
          calculation.add({ document: neighbour, variables });
        }
        return withValueAt(changed, path, calculation.result());
      }, document),
    );

  return (documents, variables) => {
    const partitions = new Map<string, Document[]>();
    // Sorting before partitioning leaves each partition in order, because documents are appended
    // as they come.
    for (const document of sortItems(documents, order, (item) => item)) {
      const key = keyOf(partitionBy({ document, variables }));
      const partition = partitions.get(key);
      if (partition) partition.push(document);
      else partitions.set(key, [document]);
    }
    return [...partitions.values()].flatMap((partition) => withWindows(partition, variables));
  };
}

function compileWindow(name: string, specification: Value) {
  // What remains beside `window` is the accumulator, compiled like a field of a group.
  const { window = {}, ...calculation } = asDocument(name, specification);
  const range = asDocument("window", window);
  onlyKnown("window", range, ["documents"]);
  const [from, to] = Array.isArray(range["documents"])
    ? range["documents"]
    : ["unbounded", "unbounded"];
  const [field] = compileGroupFields({ [name]: calculation });
  if (!field) throw new DatabaseError("FailedToParse", `'${name}' calculates nothing`);
  return {
    path: pathFrom(name),
    field,
    // `slice` excludes its end, hence the + 1. Bounds [-1, "current"] at place 3 give slice(2, 4),
    // two documents. At place 0 the start would be -1, which `slice` counts from the end, so it is
    // raised to 0.
    neighbours: (partition: Document[], place: number) =>
      partition.slice(
        Math.max(0, placeOf(from, place, 0)),
        Math.max(0, placeOf(to, place, partition.length) + 1),
      ),
  };
}

/**
 * `unbounded` is the place to use for an open end: 0 for the lower bound, the partition's length
 * for the upper.
 */
function placeOf(bound: Value, current: number, unbounded: number): number {
  if (bound === "unbounded") return unbounded;
  if (bound === "current") return current;
  if (typeof bound === "number") return current + bound;
  throw new DatabaseError(
    "FailedToParse",
    "a window's bound is 'unbounded', 'current' or a number",
  );
}
