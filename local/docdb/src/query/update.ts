/*
 * Compiling an update and applying it are separate steps: compileUpdate checks the update's form
 * once and returns an apply function that can then run on many documents. An operator update
 * becomes a list of steps and renamings, which a fresh DocumentEditor carries out for each
 * document, asking elementChooser which array elements a positional path part means. Replacements
 * and pipelines build a whole new document instead. Each kind hands back the original object when
 * nothing changed, and callers may rely on that identity. documentFromFilter stands apart and
 * derives the starting document of an upsert from its filter.
 */
import { BSONRegExp } from "bson";
import { badValue, DatabaseError } from "../errors.ts";
import { equal } from "../values/compare.ts";
import { asDocument, asDocuments, asText } from "../values/fields.ts";
import { type Path, pathFrom, valueOutsideArrays, withValueAt } from "../values/paths.ts";
import { typeNameOf } from "../values/types.ts";
import { copyOf, type Document, isDocument, type Value } from "../values/value.ts";
import { DocumentEditor, type ElementChooser } from "./documentEditor.ts";
import { isOperators } from "./fieldTests.ts";
import { compileFilter, type Filter } from "./filter.ts";
import { compilePipeline } from "./pipeline.ts";
import { type Change, updateOperators } from "./updateOperators.ts";

/** The filter that matched the document, and whether an upsert is inserting the document. */
export interface UpdateContext {
  /**
   * Needed to resolve the positional `$`, which refers to the element that this filter matched.
   */
  filter: Document;
  /**
   * Steps of $setOnInsert run only when this is true.
   */
  inserting: boolean;
}

/** `apply` returns the updated document, or the same object if nothing changed. */
export interface Update {
  apply(document: Document, context: UpdateContext): Document;
  /** True if the update replaces the whole document except its `_id`. */
  replaces: boolean;
}

/** An update comes as operators (`{$set: …}`), as a pipeline or as the whole new document. */
export function compileUpdate(
  update: Value,
  arrayFilters: Document[],
  variables: Document,
): Update {
  const apply = compileKind(update, arrayFilters, variables);
  return {
    replaces: isReplacement(update),
    apply(document, context) {
      const updated = apply(document, context);
      // The check covers all three kinds of update. A document without an `_id` passes, so an
      // update may still give it one, and an unchanged document needs no comparison.
      if ("_id" in document && updated !== document && !equal(updated["_id"], document["_id"])) {
        throw new DatabaseError(
          "ImmutableField",
          "Performing an update on the path '_id' would modify the immutable field '_id'",
        );
      }
      return updated;
    },
  };
}

/**
 * The array test comes first because an array is a pipeline, whatever its elements look like.
 */
function isReplacement(update: Value): boolean {
  return !Array.isArray(update) && !isOperators(update);
}

function compileKind(
  update: Value,
  arrayFilters: Document[],
  variables: Document,
): Update["apply"] {
  if (Array.isArray(update)) return compilePipelineUpdate(asDocuments("u", update), variables);
  const document = asDocument("u", update);
  return isReplacement(update)
    ? compileReplacement(document)
    : compileOperatorUpdate(document, arrayFilters);
}

function compileReplacement(replacement: Document): Update["apply"] {
  // Only the top level is searched here, so a `$` name deeper inside the replacement doesn't raise
  // this error.
  const misplaced = Object.keys(replacement).find((name) => name.startsWith("$"));
  if (misplaced !== undefined) {
    throw new DatabaseError(
      "DollarPrefixedFieldName",
      `The dollar ($) prefixed field '${misplaced}' is not allowed in a replacement document`,
    );
  }
  return (document) => {
    // The old `_id` is spread first, so it stays the first field and survives a replacement that
    // has none: `{_id: 1, a: 2}` replaced by `{b: 3}` gives `{_id: 1, b: 3}`. An `_id` in the
    // replacement overrides it, and compileUpdate then refuses the result if the two differ.
    const result =
      "_id" in document ? { _id: document["_id"], ...replacement } : { ...replacement };
    // Handing back the original object is how the caller learns that nothing changed.
    return equal(result, document) ? document : result;
  };
}

const pipelineUpdateStages = new Set([
  "$set",
  "$addFields",
  "$unset",
  "$project",
  "$replaceRoot",
  "$replaceWith",
]);

function compilePipelineUpdate(stages: Document[], variables: Document): Update["apply"] {
  // Looks at every key of every stage, so a forbidden name is also found beside an allowed one.
  // This happens at compile time, before any document is touched.
  const refused = stages
    .flatMap((stage) => Object.keys(stage))
    .find((name) => !pipelineUpdateStages.has(name));
  if (refused !== undefined) {
    throw new DatabaseError(
      "InvalidOptions",
      `${refused} is not allowed to be used within an update`,
    );
  }
  const run = compilePipeline(stages);
  // The pipeline runs on one document at a time with the few stages allowed above, so reads yield
  // nothing and the time check never stops it.
  const surroundings = { read: () => [], variables, checkTime: () => {} };
  return (document) => {
    // If the pipeline yields no document, the old one stands in and counts as unchanged.
    const [result = document] = run([document], surroundings);
    return equal(result, document) ? document : result;
  };
}

/** One field that an operator changes. */
interface Step {
  path: Path;
  name: string;
  change: Change;
  /**
   * Passed on to the editor, which needs to know whether a missing field is to be created or left
   * missing.
   */
  createsField: boolean;
  onlyOnInsert: boolean;
}

/** A `$rename`. Not a `Step`, because a step can read only the old value of its own field. */
interface Renaming {
  from: Path;
  to: Path;
}

/**
 * All checks of names, conflicts and array filters happen before the returned function exists, so
 * an update that fails them changes no document.
 */
function compileOperatorUpdate(update: Document, arrayFilters: Document[]): Update["apply"] {
  const elementFilters = compileArrayFilters(arrayFilters);
  const steps: Step[] = [];
  const renamings: Renaming[] = [];
  // One instance serves all operators, so `$set` and `$inc` on the same field conflict just like
  // two entries of one operator.
  const paths = new TakenPaths();
  for (const operator of Object.keys(update)) {
    const fields = fieldsOf(operator, update[operator]);
    for (const [name, argument] of Object.entries(fields)) {
      const path = pathFrom(name);
      paths.take(name, path);
      if (operator === "$rename") {
        const newName = asText(name, argument);
        const to = pathFrom(newName);
        // The target is claimed as well as the source. A field renamed to itself is therefore a
        // conflict, and no other operator can write to either end.
        paths.take(newName, to);
        renamings.push({ from: path, to });
      } else {
        steps.push(compileStep(operator, name, path, argument));
      }
    }
  }
  checkElementNames(steps, elementFilters);
  // TakenPaths has refused duplicate names, so the comparison never meets two equal ones. It
  // compares text, not numbers: `item10` comes before `item2`.
  steps.sort((a, b) => (a.name < b.name ? -1 : 1)); // new fields appear in the order of their names

  return (document, { filter, inserting }) => {
    // The chooser gets the document as it was before the steps, so an earlier step can't shift the
    // element that `$` refers to.
    const editor = new DocumentEditor(document, elementChooser(document, filter, elementFilters));
    for (const { path, change, createsField, onlyOnInsert } of steps) {
      if (inserting || !onlyOnInsert) editor.change(path, change, createsField);
    }
    // Renamings follow the steps, but no step can have touched their fields, because the paths of
    // both were claimed in the same TakenPaths.
    for (const { from, to } of renamings) {
      // Read before the source is removed, since the value would be gone afterwards. A missing
      // source skips the renaming and leaves an existing target as it is.
      const value = valueOutsideArrays(editor.document, from);
      if (value === undefined) continue;
      // A change that returns undefined removes the field.
      editor.change(from, () => undefined, false);
      editor.change(to, () => value, true);
    }
    return editor.document;
  };
}

function fieldsOf(operator: string, fields: Value): Document {
  // `$rename` is let through by name because it has no entry in updateOperators: it involves two
  // fields, and a Change sees only one.
  if (operator !== "$rename" && !updateOperators.has(operator)) {
    throw new DatabaseError(
      "FailedToParse",
      `Unknown modifier: ${operator}. Expected a valid update modifier or pipeline-style update specified as an array`,
    );
  }
  if (isDocument(fields)) return fields;
  throw new DatabaseError(
    "FailedToParse",
    `Modifiers operate on fields but we found type ${typeNameOf(fields)} instead. For example: {$mod: {<field>: ...}} not {${operator}: ...}`,
  );
}

function compileStep(operator: string, name: string, path: Path, argument: Value): Step {
  const { compile, createsField } = updateOperators.get(operator) ?? {
    compile: () => (old: Value) => old,
    createsField: false,
  };
  // The operator shares its Change with `$set`; only this flag, tested when the steps run, tells
  // them apart.
  const onlyOnInsert = operator === "$setOnInsert";
  return { name, path, change: compile(argument, name), createsField, onlyOnInsert };
}

/** Refuses two changes of one field, or of a field and one inside it. */
class TakenPaths {
  /**
   * Full paths that are changed themselves, while `parents` holds every proper prefix of them.
   * Together they find a conflict whichever of the two paths is taken first.
   */
  private readonly changed = new Set<string>();
  private readonly parents = new Set<string>();

  take(name: string, path: Path): void {
    if (path.includes("")) {
      throw new DatabaseError(
        "EmptyFieldName",
        `The update path '${name}' contains an empty field name, which is not allowed.`,
      );
    }
    // Every proper prefix of the path: `a.b.c` gives `a` and `a.b`.
    const parents = path.slice(1).map((_part, i) => path.slice(0, i + 1).join("."));
    // After `a.b`, taking `a` fails because `a` is a known parent. After `a`, taking `a.b` fails
    // because its parent is already changed. Siblings such as `a.b` and `a.c` pass, as sharing a
    // parent is no conflict.
    const conflict =
      this.changed.has(name) || this.parents.has(name)
        ? name
        : parents.find((parent) => this.changed.has(parent));
    if (conflict !== undefined) {
      throw new DatabaseError(
        "ConflictingUpdateOperators",
        `Updating the path '${name}' would create a conflict at '${conflict}'`,
      );
    }
    this.changed.add(name);
    for (const parent of parents) this.parents.add(parent);
  }
}

/** `[{"line.kind": "bonus"}]` says which elements `$[line]` stands for. */
type ElementFilters = Map<string, Filter>;

function compileArrayFilters(filters: Document[]): ElementFilters {
  const compiled: ElementFilters = new Map();
  for (const filter of filters) {
    // The set merges repeated roots, so `{"line.kind": "bonus", "line.at": 3}` has the single name
    // `line`. An empty filter falls back to the empty name and is refused, as are two different
    // roots.
    const [name = "", ...more] = new Set(rootNames(filter));
    if (name === "" || more.length > 0) {
      throw new DatabaseError(
        "FailedToParse",
        "Error parsing array filter :: caused by :: Expected a single top-level field name",
      );
    }
    if (compiled.has(name)) {
      throw new DatabaseError(
        "FailedToParse",
        `Found multiple array filters with the same top-level field name ${name}`,
      );
    }
    compiled.set(name, compileFilter(filter));
  }
  return compiled;
}

/** The top-level field names of all paths in a filter. */
function rootNames(filter: Document): string[] {
  // Descends into operators such as `$or`, so `{$or: [{"x.a": 1}, {"x.b": 2}]}` yields `x` twice.
  return Object.entries(filter).flatMap(([name, value]) =>
    name.startsWith("$") ? asDocuments(name, value).flatMap(rootNames) : pathFrom(name).slice(0, 1),
  );
}

/**
 * Captures `line` from `$[line]`. Neither `$` nor `$[]` matches, since at least one character must
 * stand between the brackets.
 */
const NAMED_ELEMENTS = /^\$\[(.+)\]$/;

function checkElementNames(steps: Step[], filters: ElementFilters): void {
  const marked = steps.filter(({ name }) => name.includes("$["));
  const parts = marked.flatMap(({ path }) => path);
  // Ordinary path parts put a single undefined into this set, which the loop below skips.
  const used = new Set(parts.map((part) => NAMED_ELEMENTS.exec(part)?.[1]));
  for (const name of used) {
    if (name !== undefined && !filters.has(name)) {
      throw badValue(`No array filter found for identifier '${name}'`);
    }
  }
  // The reverse check: a filter that no path mentions is refused too, so a misspelt identifier
  // can't go unnoticed.
  for (const name of filters.keys()) {
    if (!used.has(name)) {
      throw new DatabaseError(
        "FailedToParse",
        `The array filter for identifier '${name}' was not used in the update`,
      );
    }
  }
}

function elementChooser(
  document: Document,
  filter: Document,
  elementFilters: ElementFilters,
): ElementChooser {
  return (part, array, path) => {
    if (part === "$") return [matchedElement(document, path, filter)];
    // `$[]` ends up with the empty name, for which compileArrayFilters never stores a filter, so
    // all places are chosen.
    const name = NAMED_ELEMENTS.exec(part)?.[1] ?? "";
    const matches = elementFilters.get(name);
    const places = [...array.keys()];
    // The filter's paths begin with the identifier, so each element is wrapped under it: `{kind:
    // "bonus"}` is tested as `{line: {kind: "bonus"}}`.
    return matches ? places.filter((place) => matches({ [name]: array[place] })) : places;
  };
}

/**
 * The index that the positional `$` refers to: the first element that satisfies the filter's conditions on
 * the array by itself.
 */
function matchedElement(document: Document, path: Path, filter: Document): number {
  // For the path `lines`, the filter `{"lines.kind": "x", owner: 1}` leaves only the condition on
  // `lines.kind`.
  const conditions = conditionsOn(path.join("."), filter);
  const array = valueOutsideArrays(document, path);
  if (conditions.length > 0 && Array.isArray(array)) {
    const matches = compileFilter({ $and: conditions });
    // Each element is tested alone, in an array of one at the same path, so the conditions keep
    // their original names. With the filter `{scores: 7}` and scores `[3, 7]`, `[3]` fails and
    // `[7]` matches, which gives index 1.
    const place = array.findIndex((element) => matches(withValueAt({}, path, [element])));
    if (place >= 0) return place;
  }
  throw badValue("The positional operator did not find the match needed from the query.");
}

function conditionsOn(path: string, filter: Document): Document[] {
  return Object.entries(filter).flatMap(([name, value]): Document[] => {
    if (name === "$and")
      return asDocuments(name, value).flatMap((part) => conditionsOn(path, part));
    if (name === "$or") {
      const branches = asDocuments(name, value).flatMap((part) => conditionsOn(path, part));
      // Without a branch on this array there is no condition, rather than an empty `$or`.
      return branches.length > 0 ? [{ $or: branches }] : [];
    }
    // The added dot keeps `linesOld` from counting as part of `lines`.
    return name === path || name.startsWith(`${path}.`) ? [{ [name]: value }] : [];
  });
}

/** The initial document of an upsert: the fields that the filter tests for equality. */
export function documentFromFilter(filter: Document): Document {
  const fields = fieldsFixedBy(filter);
  for (const [i, [name]] of fields.entries()) {
    // The dots at the end make whole names count: `a` clashes with `a` and `a.b` but not with
    // `ab`. Even two equal values for one field are refused.
    const isTwice = ([other]: [string, Value]) => `${other}.`.startsWith(`${name}.`);
    if (!fields.some((field, j) => i !== j && isTwice(field))) continue;
    throw new DatabaseError(
      "NotSingleValueField",
      `cannot infer query fields to set, path '${name}' is matched twice`,
    );
  }
  // The filter `{"a.b": 1, c: {$gt: 2}}` gives `{a: {b: 1}}`, because a range fixes no value.
  return fields.reduce(
    (document, [name, value]) => withValueAt(document, pathFrom(name), copyOf(value)),
    {},
  );
}

function fieldsFixedBy(filter: Document): [string, Value][] {
  return Object.entries(filter).flatMap(([name, value]): [string, Value][] => {
    // An `$or` with a single branch must hold, so it fixes values like an `$and`. With several
    // branches it is unknown which one applies, and none contributes.
    if (name === "$and" || (name === "$or" && Array.isArray(value) && value.length === 1)) {
      return asDocuments(name, value).flatMap(fieldsFixedBy);
    }
    const fixed = isOperators(value) ? valueFixedBy(value) : value;
    // Null counts as a fixed value; only undefined means that the condition leaves the value open.
    // A regular expression describes many texts, so it fixes none.
    const isFixed = !name.startsWith("$") && fixed !== undefined && !(fixed instanceof BSONRegExp);
    return isFixed ? [[name, fixed]] : [];
  });
}

function valueFixedBy({ $eq: equalTo, $in: list }: Document): Value {
  if (equalTo !== undefined) return equalTo;
  // `{$in: [4]}` can only mean 4, while `{$in: [4, 5]}` leaves the value open.
  return Array.isArray(list) && list.length === 1 ? list[0] : undefined;
}
