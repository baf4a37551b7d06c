/*
 * Compiles a filter document into one predicate, recursing through the logical operators down to
 * conditions on single fields. A field condition is first built as a FieldTest, which knows
 * nothing of its path, and is then bound to the path with `at`, or applied to one array element
 * with `ofElement`. How arrays match depends on the wrapper chosen: valueOrElement also tries the
 * elements, wholeValue does not. Negation wraps the finished test, so it rejects a document if any
 * element satisfies the inner condition.
 */
import { BSONRegExp } from "bson";
import { badValue } from "../errors.ts";
import { equal } from "../values/compare.ts";
import { pathFrom } from "../values/paths.ts";
import { typeTest } from "../values/types.ts";
import { type Document, isDocument, type Value } from "../values/value.ts";
import { compileExpression } from "./expression.ts";
import {
  allOf,
  comparedWith,
  equality,
  type FieldTest,
  isOperators,
  matchingPattern,
  not,
  oneOf,
  valueOrElement,
  wholeValue,
  withAllBitsSet,
  withRemainder,
} from "./fieldTests.ts";
import { isTrue } from "./functions.ts";

/** Whether a document matches. `variables` are those that `$expr` may refer to. */
export type Filter = (document: Document, variables?: Document) => boolean;

/**
 * Compiles a filter such as `{status: "active", salary: {$gt: 0}}` to a predicate. An invalid filter throws
 * here, before any document is read.
 */
export function compileFilter(filter: Document): Filter {
  const tests = Object.keys(filter)
    .filter((name) => name !== "$comment")
    .map((name) => compileEntry(name, filter[name]));
  const [first, second] = tests;
  // An empty filter matches every document. Filters of one or two conditions get a direct
  // predicate instead of a loop over the tests.
  if (!first) return () => true;
  if (!second) return first;
  if (tests.length === 2)
    return (document, vars) => first(document, vars) && second(document, vars);
  return (document, variables) => tests.every((test) => test(document, variables));
}

function compileEntry(name: string, value: Value): Filter {
  switch (name) {
    case "$and": {
      const parts = compileList(name, value);
      return (document, variables) => parts.every((test) => test(document, variables));
    }
    case "$or": {
      const parts = compileList(name, value);
      return (document, variables) => parts.some((test) => test(document, variables));
    }
    case "$nor": {
      const parts = compileList(name, value);
      return (document, variables) => !parts.some((test) => test(document, variables));
    }
    case "$expr": {
      const expression = compileExpression(value);
      // compileElementTest calls its filter without variables, so they default to none here.
      return (document, variables = {}) => isTrue(expression({ document, variables }));
    }
    default:
      if (name.startsWith("$")) throw badValue(`unknown top level operator: ${name}`);
      return compileFieldTest(value).at(pathFrom(name));
  }
}

function compileList(name: string, value: Value): Filter[] {
  if (!Array.isArray(value) || value.length === 0) {
    throw badValue(`${name} argument must be a non-empty array`);
  }
  return value.map((entry) => {
    if (!isDocument(entry)) throw badValue(`${name} entries need to be full objects`);
    // Each entry is a complete filter, so logical operators can nest to any depth.
    return compileFilter(entry);
  });
}

function compileFieldTest(value: Value): FieldTest {
  // The first key decides: `{$gt: 5}` is a set of operators, while `{a: 1}` and `{}` are values to
  // compare with.
  return isOperators(value) ? compileOperators(value) : valueOrElement(equality(value));
}

/** `{$gte: 1, $lt: 5}`: all must hold, though in an array different elements may satisfy them. */
function compileOperators(operators: Document): FieldTest {
  // `$options` is no condition of its own. It is taken out here and passed along for `$regex` to
  // use, wherever it stands in the document.
  const { $options: options, ...others } = operators;
  if (options !== undefined && !("$regex" in others)) throw badValue("$options needs a $regex");
  // For the array `[0, 9]`, `{$gte: 1, $lt: 5}` holds: 9 satisfies the first and 0 the second.
  return allOf(
    Object.keys(others).map((operator) => compileOperator(operator, others[operator], options)),
  );
}

function compileOperator(operator: string, value: Value, patternOptions: Value): FieldTest {
  switch (operator) {
    case "$eq":
      return valueOrElement(equality(value));
    case "$ne":
      if (value instanceof BSONRegExp) throw badValue("Can't have regex as arg to $ne.");
      // The negation is outside the element search, so `{$ne: 1}` rejects `[1, 2]` although 2
      // differs from 1. A document without the field matches.
      return not(valueOrElement(equality(value)));
    case "$gt":
    case "$gte":
    case "$lt":
    case "$lte":
      return valueOrElement(comparedWith(operator, value));
    case "$in":
      return valueOrElement(oneOf(listFor(operator, value)));
    case "$nin":
      return not(valueOrElement(oneOf(listFor(operator, value))));
    case "$exists": {
      // A field that holds null exists; only a missing one doesn't.
      const exists = wholeValue((found) => found !== undefined);
      return isTrue(value) ? exists : not(exists);
    }
    case "$type":
      return valueOrElement(typeTest(value));
    case "$regex":
      return valueOrElement(matchingPattern(value, patternOptions));
    case "$mod":
      return valueOrElement(withRemainder(value));
    case "$bitsAllSet":
      return valueOrElement(withAllBitsSet(value));
    case "$size":
      // Tests the whole value, so the inner array of `[[1, 2]]` isn't considered and the size is
      // 1.
      return wholeValue((found) => Array.isArray(found) && equal(found.length, value));
    case "$all":
      return everyOneOf(value);
    case "$elemMatch":
      return someElement(value);
    case "$not":
      return not(negated(value));
    default:
      throw badValue(`unknown operator: ${operator}`);
  }
}

function listFor(operator: string, value: Value): Value[] {
  if (!Array.isArray(value)) throw badValue(`${operator} needs an array`);
  // The entries are values to compare with, so an operator document such as `{$gt: 5}` is refused.
  // Regular expressions pass and match as patterns, through equality.
  if (value.some(isOperators)) throw badValue(`cannot nest $ under ${operator}`);
  return value;
}

function everyOneOf(value: Value): FieldTest {
  if (!Array.isArray(value)) throw badValue("$all needs an array");
  // Needed because allOf holds for an empty list, whereas an empty `$all` must match nothing.
  if (value.length === 0) return wholeValue(() => false);
  if (value.some((entry) => isOperators(entry) && !("$elemMatch" in entry))) {
    throw badValue("no $ expressions in $all");
  }
  // Different elements may satisfy the entries, in any order: `[2, 3, 1]` matches `{$all: [1,
  // 2]}`.
  return allOf(value.map(compileFieldTest));
}

/** `$elemMatch`: a single array element must satisfy all the conditions. */
function someElement(condition: Value): FieldTest {
  if (!isDocument(condition)) throw badValue("$elemMatch needs an Object");
  const test = compileElementTest(condition);
  // A value that isn't an array doesn't match, even if it meets the condition itself.
  return wholeValue((value) => Array.isArray(value) && value.some(test));
}

/** A condition on one array element: a filter on its fields, or operators on the element itself. */
export function compileElementTest(condition: Document): (element: Value) => boolean {
  const [first = ""] = Object.keys(condition);
  // The logical operators start with a dollar but hold filters, so they are applied to the element
  // as a document.
  const isFilter = !first.startsWith("$") || ["$and", "$or", "$nor"].includes(first);
  // All operators see the same element, so `{$gte: 1, $lt: 5}` finds nothing in `[0, 9]`, unlike
  // the same operators directly on a field.
  if (!isFilter) return compileOperators(condition).ofElement;
  const filter = compileFilter(condition);
  return (element) => isDocument(element) && filter(element);
}

function negated(condition: Value): FieldTest {
  if (!(condition instanceof BSONRegExp) && !isOperators(condition)) {
    throw badValue("$not needs a regex or a document");
  }
  // The caller negates the result, so `{$not: {$gt: 5}}` also matches strings and missing fields,
  // for which `$gt` doesn't hold.
  return compileFieldTest(condition);
}
