/*
 * Compiles a projection into a function that builds a new document from selected, remaining or
 * computed fields. A plan first reads the whole specification into a tree of field names and
 * settles whether it includes or excludes, since `_id` and `$slice` depend on that answer. The
 * compiled function then walks document and tree together, and the same "chosen" leaf means keep
 * in one mode and drop in the other. Array operators of a find run last, on the selected result.
 */
import { badValue, DatabaseError } from "../errors.ts";
import { isNumber, toDouble } from "../values/numbers.ts";
import { pathFrom, withChangeAt, withValueAt } from "../values/paths.ts";
import { type Document, fieldOf, isDocument, type Value } from "../values/value.ts";
import { compileExpression, type Expression, type Scope } from "./expression.ts";
import { isOperators } from "./fieldTests.ts";
import { compileFilter } from "./filter.ts";
import { isTrue } from "./functions.ts";

export type Projection = (document: Document, variables?: Document) => Document;

/**
 * The projected fields as a tree: `{"address.postcode": 1}` is address → postcode → "chosen". A leaf can also
 * be an expression that computes the field.
 */
type Branch = Map<string, Branch | "chosen" | Expression>;

/** A post-processing step after the fields are selected: `$slice` and `$elemMatch` of a find. */
type Finish = (outcome: Document, document: Document) => Document;

/**
 * Compiles `{name: 1}` (only these fields), `{photo: 0}` (all but these) or `{total: {$add: […]}}` to a
 * function. `_id` is included unless it is excluded explicitly. `$slice` and `$elemMatch` are projection
 * operators only in a find; a pipeline reads them as expressions.
 */
export function compileProjection(specification: Document, from: "find" | "pipeline"): Projection {
  if (Object.keys(specification).length === 0) return (document) => document;
  const plan = new Plan(from);
  plan.addAll(specification, "");
  const { fields, finishes, slices } = plan;
  // `_id` alone doesn't set the mode, so {_id: 1} needs this test to count as an inclusion.
  // Together with a `$slice` it doesn't: the other fields then stay.
  const onlyId = plan.mode === undefined && slices.length === 0 && plan.withId === true;
  const includes = plan.mode === "include" || onlyId;
  // An inclusion would otherwise leave out the sliced field, and the later slice would find
  // nothing. This waits until all fields are read because the mode may be set by the last one.
  if (includes) for (const name of slices) plan.put(name, "chosen");
  // The tree may already hold `_id` as an expression or a branch, which must not be overwritten.
  if (includes && plan.withId !== false && !fields.has("_id")) fields.set("_id", "chosen");
  // In an exclusion "chosen" marks a field to drop. An inclusion needs no entry to leave `_id`
  // out.
  if (!includes && plan.withId === false) fields.set("_id", "chosen");
  return (document, variables = {}) => {
    const outcome = includes
      ? included(document, fields, { document, variables })
      : excluded(document, fields);
    return finishes.reduce((result, finish) => finish(result, document), outcome);
  };
}

/** Parses a projection specification and rejects contradictory ones. */
class Plan {
  readonly fields: Branch = new Map();
  readonly finishes: Finish[] = [];
  readonly slices: string[] = [];
  /**
   * Undefined until a field other than a plain `_id` choice or a `$slice` decides it.
   */
  mode: "include" | "exclude" | undefined;
  /**
   * Kept apart from `mode` because `_id` may contradict it, as in {name: 1, _id: 0}.
   */
  withId: boolean | undefined;
  private readonly from: "find" | "pipeline";

  constructor(from: "find" | "pipeline") {
    this.from = from;
  }

  addAll(specification: Document, prefix: string): void {
    for (const name of Object.keys(specification)) {
      this.add(prefix + name, specification[name]);
    }
  }

  private add(name: string, value: Value): void {
    if (name.endsWith(".$")) throw badValue("positional projection is not supported");
    // The order of these tests matters: numbers and booleans select, find operators come before
    // general objects, nested fields are unfolded, and whatever is left is an expression.
    if (isNumber(value) || typeof value === "boolean") {
      this.choose(name, isTrue(value));
    } else if (this.from === "find" && isDocument(value) && "$slice" in value) {
      this.slice(name, value["$slice"]);
    } else if (this.from === "find" && isDocument(value) && "$elemMatch" in value) {
      this.firstMatch(name, value);
    } else if (isDocument(value) && !isOperators(value) && Object.keys(value).length > 0) {
      // {address: {city: 1}} is read as {"address.city": 1}.
      this.addAll(value, `${name}.`);
    } else {
      if (this.mode === "exclude") {
        throw new DatabaseError(31252, `Cannot use expression for ${name} in exclusion projection`);
      }
      // A computed field makes the projection an inclusion, so a later {photo: 0} is refused.
      this.mode = "include";
      this.put(name, compileExpression(value));
    }
  }

  private choose(name: string, include: boolean): void {
    if (name === "_id") {
      this.withId = include;
      return;
    }
    const mode = include ? "include" : "exclude";
    if (this.mode !== undefined && this.mode !== mode) {
      throw include
        ? new DatabaseError(31253, `Cannot do inclusion on field ${name} in exclusion projection`)
        : new DatabaseError(31254, `Cannot do exclusion on field ${name} in inclusion projection`);
    }
    this.mode = mode;
    this.put(name, "chosen");
  }

  /** `{$slice: 2}` keeps the first two elements, -2 the last two, [1, 2] two after the first. */
  private slice(name: string, value: Value): void {
    const path = pathFrom(name);
    const [start, count] = Array.isArray(value) ? value : [undefined, value];
    if (!isNumber(count) || (start !== undefined && !isNumber(start))) {
      throw badValue("$slice takes a number or two");
    }
    const length = toDouble(count);
    // A count of 2 gives skip 0 and takes two. A count of -2 gives skip -2, and `slice` then
    // returns the last two. [1, 2] skips one and takes two.
    const skip = start === undefined ? Math.min(length, 0) : toDouble(start);
    const sliced = (list: Value[]) => {
      const rest = list.slice(skip);
      return length < 0 ? rest : rest.slice(0, length);
    };
    // Remembered by name only, because a slice fits either mode and doesn't settle it.
    this.slices.push(name);
    this.finishes.push((outcome) =>
      withChangeAt(outcome, path, (list) => (Array.isArray(list) ? sliced(list) : list)),
    );
  }

  /** Only the first element that matches, and no field when there is none. */
  private firstMatch(name: string, condition: Document): void {
    // The condition is compiled against a made-up field `list`, so that elements can be tested one
    // at a time.
    const matches = compileFilter({ list: condition });
    this.mode ??= "include";
    this.finishes.push((outcome, document) => {
      // Read from the original document, since the selected fields need not include this one.
      const list = fieldOf(document, name);
      const items = Array.isArray(list) ? list : [];
      // `$elemMatch` tests an array, so each element is wrapped in an array of its own.
      const place = items.findIndex((item) => matches({ list: [item] }));
      return withValueAt(outcome, [name], place < 0 ? undefined : items.slice(place, place + 1));
    });
  }

  /**
   * Adds a leaf, creating the branches on the way. A field can't be both a leaf and a branch:
   * "address" followed by "address.city" fails in the loop, and the reverse order fails at the
   * last part.
   */
  put(name: string, leaf: "chosen" | Expression): void {
    const path = pathFrom(name);
    const last = path.at(-1) ?? "";
    let branch = this.fields;
    for (const part of path.slice(0, -1)) {
      const next = branch.get(part) ?? new Map<string, never>();
      if (!(next instanceof Map)) throw new DatabaseError(31249, `Path collision at ${name}`);
      branch.set(part, next);
      branch = next;
    }
    if (branch.has(last)) throw new DatabaseError(31250, `Path collision at ${name}`);
    branch.set(last, leaf);
  }
}

/** The included fields in the document's own order, followed by the computed fields. */
function included(document: Document, fields: Branch, scope: Scope): Document {
  const outcome: Document = {};
  for (const name of Object.keys(document)) {
    const field = fields.get(name);
    if (field === "chosen") {
      outcome[name] = document[name];
    } else if (field instanceof Map) {
      // The scope is passed down unchanged, so nested expressions still read from the whole
      // document.
      const value = includedIn(document[name], field, scope);
      if (value !== undefined) outcome[name] = value;
    }
  }
  // Computed fields were skipped above and are appended here. A branch the document lacks is built
  // from an empty document, but only if it computes something; an expression without a result adds
  // no field.
  for (const [name, field] of fields) {
    const value =
      typeof field === "function"
        ? field(scope)
        : field instanceof Map && !(name in document) && hasExpression(field)
          ? included({}, field, scope)
          : undefined;
    if (value !== undefined) outcome[name] = value;
  }
  return outcome;
}

function includedIn(value: Value, fields: Branch, scope: Scope): Value {
  if (isDocument(value)) return included(value, fields, scope);
  // A scalar has no inner fields to keep, so it is omitted or gives way to the computed ones.
  if (!Array.isArray(value)) return hasExpression(fields) ? included({}, fields, scope) : undefined;
  // Scalars inside an array are dropped: including "a.b" turns [1, {b: 2, c: 3}] into [{b: 2}].
  return value
    .filter((item) => isDocument(item) || Array.isArray(item))
    .map((item) => includedIn(item, fields, scope));
}

function hasExpression(fields: Branch): boolean {
  return [...fields.values()].some(
    (field) => typeof field === "function" || (field instanceof Map && hasExpression(field)),
  );
}

function excluded(document: Document, fields: Branch): Document {
  const outcome: Document = {};
  for (const name of Object.keys(document)) {
    const field = fields.get(name);
    // A "chosen" field meets neither condition and is thereby left out.
    if (field === undefined) outcome[name] = document[name];
    else if (field instanceof Map) outcome[name] = excludedIn(document[name], field);
  }
  return outcome;
}

function excludedIn(value: Value, fields: Branch): Value {
  // Unlike an inclusion, this keeps scalars: excluding "a.b" turns [1, {b: 2, c: 3}] into [1, {c:
  // 3}].
  if (Array.isArray(value)) return value.map((item) => excludedIn(item, fields));
  return isDocument(value) ? excluded(value, fields) : value;
}
