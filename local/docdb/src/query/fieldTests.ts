import { BSONRegExp, ObjectId } from "bson";
import { badValue } from "../errors.ts";
import { compare, equal } from "../values/compare.ts";
import { isNumber, type NumberValue, toDouble } from "../values/numbers.ts";
import { type Path, someValueAt } from "../values/paths.ts";
import {
  type Document,
  fieldOf,
  isDocument,
  isMissingOrNull,
  Kind,
  kindOf,
  type Value,
} from "../values/value.ts";
import { regularExpression } from "./regularExpression.ts";

export type DocumentTest = (document: Document) => boolean;
export type ValueTest = (value: Value) => boolean;

/** A filter condition on one field, independent of the field's path. */
export interface FieldTest {
  /** Builds a predicate that applies the condition to the value at `path` in a document. */
  at: (path: Path) => DocumentTest;
  /** Applies the condition to a single array element, for `$elemMatch`. */
  ofElement: ValueTest;
}

/** Satisfied by the field's value as a whole, even if that is an array. */
export function wholeValue(test: ValueTest): FieldTest {
  return {
    at: (path) => {
      const [name = ""] = path;
      return path.length === 1
        ? (document) => test(fieldOf(document, name))
        : (document) => someValueAt(document, path, test);
    },
    ofElement: test,
  };
}

/** Satisfied by the field's value or, when that is an array, by any of its elements. */
export function valueOrElement(test: ValueTest): FieldTest {
  const either: ValueTest = (value) => test(value) || (Array.isArray(value) && value.some(test));
  return { at: wholeValue(either).at, ofElement: test };
}

export function not(test: FieldTest): FieldTest {
  return {
    at: (path) => {
      const holds = test.at(path);
      return (document) => !holds(document);
    },
    ofElement: (element) => !test.ofElement(element),
  };
}

export function allOf(tests: FieldTest[]): FieldTest {
  const [only] = tests;
  if (only && tests.length === 1) return only;
  return {
    at: (path) => {
      const holding = tests.map((test) => test.at(path));
      return (document) => holding.every((holds) => holds(document));
    },
    ofElement: (element) => tests.every((test) => test.ofElement(element)),
  };
}

export function equality(wanted: Value): ValueTest {
  if (isMissingOrNull(wanted)) return isMissingOrNull;
  if (wanted instanceof BSONRegExp) return patternOrSame(wanted);
  if (typeof wanted === "string" || typeof wanted === "boolean") return (value) => value === wanted;
  return (value) => value !== undefined && equal(value, wanted);
}

function patternOrSame(pattern: BSONRegExp): ValueTest {
  const expression = regularExpression(pattern);
  return (value) =>
    typeof value === "string"
      ? expression.test(value)
      : value instanceof BSONRegExp && equal(value, pattern);
}

const comparisons = {
  $gt: (order: number) => order > 0,
  $gte: (order: number) => order >= 0,
  $lt: (order: number) => order < 0,
  $lte: (order: number) => order <= 0,
};
export type Comparison = keyof typeof comparisons;

/** Only values of the same kind match: no string is greater than 5, and no number is greater than "5". */
export function comparedWith(operator: Comparison, limit: Value): ValueTest {
  const holds = comparisons[operator];
  const kind = kindOf(limit);
  if (kind === Kind.null) return (value) => isMissingOrNull(value) && holds(0);
  if (kind === Kind.minKey || kind === Kind.maxKey) {
    return (value) => value !== undefined && holds(compare(value, limit));
  }
  if (isNumber(limit)) return comparedWithNumber(holds, limit);
  return (value) => value !== undefined && kindOf(value) === kind && holds(compare(value, limit));
}

/** NaN equals only NaN, and is never greater or less than a number. */
function comparedWithNumber(holds: (order: number) => boolean, limit: NumberValue): ValueTest {
  const limitIsNaN = Number.isNaN(toDouble(limit));
  return (value) =>
    isNumber(value) && Number.isNaN(toDouble(value)) === limitIsNaN && holds(compare(value, limit));
}

/** Long lists are usually strings or ids, so those are looked up in sets instead of compared one by one. */
export function oneOf(values: Value[]): ValueTest {
  const texts = new Set(values.filter((value) => typeof value === "string"));
  const ids = new Set(values.flatMap((value) => (isId(value) ? value.toHexString() : [])));
  const others = values.filter((value) => typeof value !== "string" && !isId(value)).map(equality);
  return (value) =>
    (typeof value === "string" && texts.has(value)) ||
    (isId(value) && ids.has(value.toHexString())) ||
    others.some((test) => test(value));
}

function isId(value: Value): value is ObjectId {
  return value instanceof ObjectId;
}

export function matchingPattern(pattern: Value, options: Value): ValueTest {
  if (typeof pattern !== "string" && !(pattern instanceof BSONRegExp)) {
    throw badValue("$regex has to be a string");
  }
  const source = typeof pattern === "string" ? { pattern, options: "" } : pattern;
  const expression = regularExpression({
    pattern: source.pattern,
    options: typeof options === "string" ? options : source.options,
  });
  return (value) => typeof value === "string" && expression.test(value);
}

export function withRemainder(condition: Value): ValueTest {
  const [divisor, wanted, ...more] = Array.isArray(condition) ? condition : [];
  if (!isNumber(divisor) || !isNumber(wanted) || more.length > 0) {
    throw badValue("malformed mod, not enough elements");
  }
  const by = Math.trunc(toDouble(divisor));
  if (by === 0) throw badValue("divisor cannot be 0");
  const rest = Math.trunc(toDouble(wanted));
  return (value) => isNumber(value) && Math.trunc(toDouble(value)) % by === rest;
}

export function withAllBitsSet(condition: Value): ValueTest {
  const isWhole = (value: Value): value is NumberValue =>
    isNumber(value) && Number.isInteger(toDouble(value));
  if (!isWhole(condition)) throw badValue("$bitsAllSet takes a whole number");
  const mask = BigInt(condition.toString());
  return (value) => isWhole(value) && (BigInt(value.toString()) & mask) === mask;
}

/** True for an operator object such as `{$gt: 5}`, false for a sub-document to compare with. */
export function isOperators(value: Value): value is Document {
  if (!isDocument(value)) return false;
  const [first] = Object.keys(value);
  return first !== undefined && first.startsWith("$");
}
