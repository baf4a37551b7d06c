/*
 * Compiles an aggregation pipeline into one function and runs it stage by stage. Each stage's
 * specification is looked up by name and turned into a function that takes the complete array from
 * the stage before and returns the array for the next. Stages that contain pipelines of their own
 * call the same compiler, so nested mistakes also surface before any document is processed. What a
 * stage needs from outside, such as other collections, variables and the time limit, is passed in
 * at each run, so a compiled pipeline holds no data between runs.
 */
import { DatabaseError } from "../errors.ts";
import { asCount, asDocument, asDocuments, asText, onlyKnown } from "../values/fields.ts";
import { pathFrom, valueAt, valueOutsideArrays, withValueAt } from "../values/paths.ts";
import { typeNameOf } from "../values/types.ts";
import { type Document, isDocument, isMissingOrNull, type Value } from "../values/value.ts";
import { compileExpression } from "./expression.ts";
import { compileFilter } from "./filter.ts";
import { compileBucket, compileGroup, compileWindows } from "./grouping.ts";
import { compileProjection } from "./projection.ts";
import { sortFieldsFrom, sortItems } from "./sort.ts";

/** What a pipeline needs from the database it runs in. */
export interface Surroundings {
  /** Documents of another collection or view. */
  read: (collection: string, filter: Document) => Document[];
  /** The values of `$$name` variables. */
  variables: Document;
  /** Throws if the command has exceeded its `maxTimeMS`. */
  checkTime: () => void;
}

/** Turns the documents of one stage into those of the next. */
export type Stage = (documents: Document[], surroundings: Surroundings) => Document[];

/** Compiles a list of stages to a function. Invalid stages throw here. */
export function compilePipeline(stages: Document[]): Stage {
  // All stages are compiled before the first one runs, so an invalid last stage fails the pipeline
  // without any work done.
  const steps = stages.map(compileStage);
  return (documents, surroundings) =>
    steps.reduce((current, step) => {
      // The time limit is tested between stages, not within them; a stage with long inner work has
      // to call `checkTime` itself, as `$lookup` does.
      surroundings.checkTime();
      return step(current, surroundings);
    }, documents);
}

function compileStage(stage: Document): Stage {
  // An empty stage leaves `name` as "", and a second key lands in `more`; both are refused.
  const [name = "", ...more] = Object.keys(stage);
  if (name === "" || more.length > 0) {
    throw new DatabaseError(
      40323,
      "A pipeline stage specification object must contain exactly one field.",
    );
  }
  // The own-property test keeps a name such as "toString" from finding a method inherited from
  // `Object.prototype`.
  const compile = Object.hasOwn(stageKinds, name) ? stageKinds[name] : undefined;
  if (!compile) throw new DatabaseError(40324, `Unrecognized pipeline stage name: '${name}'`);
  return compile(stage[name]);
}

const stageKinds: Record<string, (specification: Value) => Stage> = {
  $match: (specification) => {
    const filter = compileFilter(asDocument("$match", specification));
    return (documents, { variables }) =>
      documents.filter((document) => filter(document, variables));
  },

  $sort: (specification) => {
    const fields = sortFieldsFrom(asDocument("$sort", specification));
    return (documents) => sortItems(documents, fields, (document) => document);
  },

  $skip: (specification) => {
    const count = asCount("$skip", specification);
    return (documents) => documents.slice(count);
  },

  $limit: (specification) => {
    const count = asCount("$limit", specification);
    // Zero is valid for `$skip` but not here.
    if (count === 0) throw new DatabaseError(15958, "the limit must be positive");
    return (documents) => documents.slice(0, count);
  },

  $count: (specification) => {
    const field = asText("$count", specification);
    // Empty input gives no document at all, rather than one with a count of 0.
    return (documents) => (documents.length > 0 ? [{ [field]: documents.length }] : []);
  },

  $project: (specification) => {
    const project = compileProjection(asDocument("$project", specification), "pipeline");
    return (documents, { variables }) => documents.map((document) => project(document, variables));
  },

  $set: compileSet,
  $addFields: compileSet,

  $unset: (specification) => {
    const fields = Array.isArray(specification) ? specification : [specification];
    // Removal is expressed as an exclusion projection: ["a", "b"] becomes {a: 0, b: 0}. An empty
    // list gives an empty projection, which returns documents unchanged.
    const omitted = fields.map((field) => [asText("$unset", field), 0] as const);
    const project = compileProjection(Object.fromEntries(omitted), "pipeline");
    return (documents) => documents.map((document) => project(document));
  },

  $replaceWith: compileReplacement,
  $replaceRoot: (specification) => {
    const options = asDocument("$replaceRoot", specification);
    onlyKnown("$replaceRoot", options, ["newRoot"]);
    return compileReplacement(options["newRoot"]);
  },

  $unwind: compileUnwind,

  $group: (specification) => {
    const group = compileGroup(asDocument("$group", specification));
    return (documents, { variables }) => group(documents, variables);
  },

  // Shorthand for two other stages. The sort is stable, so values with equal counts stay in the
  // order in which they first appeared.
  $sortByCount: (specification) =>
    compilePipeline([
      { $group: { _id: specification, count: { $sum: 1 } } },
      { $sort: { count: -1 } },
    ]),

  $bucket: (specification) => {
    const group = compileBucket(asDocument("$bucket", specification));
    return (documents, { variables }) => group(documents, variables);
  },

  $setWindowFields: (specification) => {
    const calculate = compileWindows(asDocument("$setWindowFields", specification));
    return (documents, { variables }) => calculate(documents, variables);
  },

  $lookup: compileLookup,

  $unionWith: (specification) => {
    const options = asDocument("$unionWith", specification);
    onlyKnown("$unionWith", options, ["coll", "pipeline"]);
    const collection = asText("coll", options["coll"]);
    const pipeline = compilePipeline(asDocuments("pipeline", options["pipeline"] ?? []));
    // The inner pipeline sees only the other collection's documents; its results follow the
    // current ones, and duplicates are kept.
    return (documents, surroundings) =>
      documents.concat(pipeline(surroundings.read(collection, {}), surroundings));
  },

  $facet: (specification) => {
    const facets = Object.entries(asDocument("$facet", specification)).map(
      ([name, stages]) => [name, compilePipeline(asDocuments(name, stages))] as const,
    );
    // Every facet starts from the same input array, not from another facet's result. The outcome
    // is one document holding an array per facet, even when the input is empty.
    return (documents, surroundings) => [
      Object.fromEntries(facets.map(([name, run]) => [name, run(documents, surroundings)])),
    ];
  },
};

/** `{total: …, "address.city": …}`, also written `{address: {city: …}}`. */
function compileSet(specification: Value): Stage {
  const changes = flatFields(asDocument("$set", specification)).map(
    ([name, value]) => [pathFrom(name), compileExpression(value)] as const,
  );
  // Expressions read the original `document`, while the results accumulate in `changed`. So {a:
  // "$b", b: "$a"} swaps two fields: {a: 1, b: 2} becomes {a: 2, b: 1}.
  return (documents, { variables }) =>
    documents.map((document) =>
      changes.reduce(
        (changed, [path, value]) => withValueAt(changed, path, value({ document, variables })),
        document,
      ),
    );
}

/**
 * Descends into an object as soon as one of its keys lacks a leading "$": {address: {city:
 * "$town"}} yields the pair "address.city" and "$town". Operator objects such as {$add: […]} and
 * the empty object stay whole as values.
 */
function flatFields(document: Document, prefix = ""): [string, Value][] {
  return Object.entries(document).flatMap(([name, value]): [string, Value][] =>
    isDocument(value) && Object.keys(value).some((inner) => !inner.startsWith("$"))
      ? flatFields(value, `${prefix}${name}.`)
      : [[prefix + name, value]],
  );
}

function compileReplacement(specification: Value): Stage {
  const replacement = compileExpression(specification);
  return (documents, { variables }) =>
    documents.map((document) => {
      const value = replacement({ document, variables });
      // A result that is not a document, including a missing one, fails the whole pipeline instead
      // of dropping the document.
      if (isDocument(value)) return value;
      throw new DatabaseError(
        40228,
        `'newRoot' expression must evaluate to an object, but resulted in ${typeNameOf(value)}`,
      );
    });
}

/** `$unwind`: outputs one document per array element, with the element in place of the array. */
function compileUnwind(specification: Value): Stage {
  // The short form, a bare string, is treated as the `path` option, so both forms pass the same
  // checks.
  const options =
    typeof specification === "string"
      ? { path: specification }
      : asDocument("$unwind", specification);
  onlyKnown("$unwind", options, ["path", "preserveNullAndEmptyArrays", "includeArrayIndex"]);
  const field = asText("path", options["path"]);
  if (!field.startsWith("$")) {
    throw new DatabaseError(28818, "path option to $unwind stage should be prefixed with a '$'");
  }
  const path = pathFrom(field.slice(1));
  const keepsEmpty = options["preserveNullAndEmptyArrays"] === true;
  const placeField = options["includeArrayIndex"];
  // `place` is null for a document that did not come from an array element. Without
  // `includeArrayIndex` the document is returned as it is.
  const withPlace = (document: Document, place: number | null) =>
    typeof placeField === "string" ? withValueAt(document, pathFrom(placeField), place) : document;

  return (documents) =>
    documents.flatMap((document) => {
      const value = valueOutsideArrays(document, path);
      if (Array.isArray(value) && value.length > 0) {
        // With items [5, 6] this gives two documents, one with items 5 and place 0, the other with
        // items 6 and place 1.
        return value.map((item, place) => withPlace(withValueAt(document, path, item), place));
      }
      // A value that is neither an array nor null passes through as if it were a single element,
      // but without a place.
      if (!Array.isArray(value) && !isMissingOrNull(value)) return [withPlace(document, null)];
      // Only missing, null and empty-array values get this far, and they are dropped unless the
      // option keeps them.
      if (!keepsEmpty) return [];
      // An empty array is replaced by undefined, whereas a null stays in the document.
      const kept = Array.isArray(value) ? withValueAt(document, path, undefined) : document;
      return [withPlace(kept, null)];
    });
}

/** `$lookup`: adds to each document an array of the matching documents from another collection. */
function compileLookup(specification: Value): Stage {
  const options = asDocument("$lookup", specification);
  const { from, localField, foreignField, as, let: own = {}, pipeline = [] } = options;
  onlyKnown("$lookup", options, ["from", "localField", "foreignField", "as", "let", "pipeline"]);
  const collection = asText("from", from);
  const path = pathFrom(asText("as", as));
  // Compiled once here, then run separately for each document with that document's matches.
  const run = compilePipeline(asDocuments("pipeline", pipeline));
  const ownVariables = Object.entries(asDocument("let", own)).map(
    ([name, value]) => [name, compileExpression(value)] as const,
  );
  const filterFor = compileJoin(localField, foreignField);

  return (documents, surroundings) =>
    documents.map((document) => {
      // Each document causes its own read and pipeline run, so the time limit is checked for each.
      surroundings.checkTime();
      // The copy keeps one document's variables from reaching the next document or the outer
      // pipeline.
      const variables = { ...surroundings.variables };
      for (const [name, value] of ownVariables) {
        // Expressions in `let` see the outer variables, not each other, so their order doesn't
        // matter.
        variables[name] = value({ document, variables: surroundings.variables });
      }
      const matches = surroundings.read(collection, filterFor(document));
      // The field is set even when nothing matched, provided the pipeline returns its empty input
      // unchanged: it then holds an empty array.
      return withValueAt(document, path, run(matches, { ...surroundings, variables }));
    });
}

/** The filter that finds the documents whose foreign field equals the local one. */
function compileJoin(localField: Value, foreignField: Value): (document: Document) => Document {
  // Without either field the filter is empty, and the choice of documents is left to `pipeline`.
  if (localField === undefined && foreignField === undefined) return () => ({});
  const local = pathFrom(asText("localField", localField));
  const foreign = asText("foreignField", foreignField);
  return (document) => {
    const value = valueAt(document, local);
    // A local array matches through any of its elements: [1, 2] becomes {$in: [1, 2]}. A missing
    // local field is looked up as null.
    return { [foreign]: Array.isArray(value) ? { $in: value } : { $eq: value ?? null } };
  };
}
