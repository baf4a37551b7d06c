/*
 * Supplies the functions behind expression operators, in two tables: one for operators with
 * positional arguments and one for those with named options. The functions get values that are
 * already evaluated, and the compiler checks argument counts and option names beforehand, so what
 * remains here is checking types. Small helpers do that and throw an error naming the operator.
 * Null and missing arguments are handled either by the ofPresent wrapper, before the function
 * runs, or by the function itself. Text positions and lengths are given in code points, though
 * JavaScript strings count UTF-16 units.
 */
import { calculateObjectSize, Long, ObjectId } from "bson";
import { DatabaseError } from "../errors.ts";
import { compareWithMissing } from "../values/compare.ts";
import { formatDate, startOf } from "../values/dates.ts";
import {
  add,
  isNumber,
  multiply,
  type NumberValue,
  round,
  subtract,
  toDouble,
} from "../values/numbers.ts";
import { typeNameOf } from "../values/types.ts";
import { type Document, isDocument, isMissingOrNull, type Value } from "../values/value.ts";

/** An operator that gets the values of its arguments, in order. A missing field is `undefined`. */
export interface Operator {
  /**
   * Bounds on the number of arguments as written, checked while compiling; an argument that
   * evaluates to a missing value still counts.
   */
  minimum: number;
  maximum: number;
  call: (...values: Value[]) => Value;
}

/** Truthiness in expressions: everything is true except false, zero, null and missing. */
export function isTrue(value: Value): boolean {
  // Numbers of every type are converted first, so each kind of zero is false. NaN is true, as are
  // empty arrays and documents.
  return isNumber(value) ? toDouble(value) !== 0 : value !== false && !isMissingOrNull(value);
}

/** The maximum of the arguments, or of a single array argument's items. Ignores null and missing values. */
function largest(...values: Value[]): Value {
  const [first] = values;
  // `{$max: [[3, 7]]}` has one argument, an array, and gives 7. With two or more arguments an
  // array is compared as a whole.
  const candidates = values.length === 1 && Array.isArray(first) ? first : values;
  let best: Value = null;
  for (const value of candidates) {
    if (isMissingOrNull(value)) continue;
    // The strict comparison keeps the first of equal values. If no value is present, the result
    // stays null.
    if (best === null || compareWithMissing(value, best) > 0) best = value;
  }
  return best;
}

function numberFor(operator: string, value: Value): NumberValue {
  if (isNumber(value)) return value;
  throw new DatabaseError(
    16554,
    `${operator} only supports numeric types, not ${typeNameOf(value)}`,
  );
}

/**
 * The error code is a parameter because operators report the same mistake under different codes.
 */
function arrayFor(operator: string, value: Value, code = 17124): Value[] {
  if (Array.isArray(value)) return value;
  throw new DatabaseError(
    code,
    `The argument to ${operator} must be an array, but was of type: ${typeNameOf(value)}`,
  );
}

function textFor(operator: string, value: Value): string {
  if (typeof value === "string") return value;
  throw new DatabaseError(16702, `${operator} only supports strings, not ${typeNameOf(value)}`);
}

function comparison(holds: (order: number) => boolean): Operator {
  return { minimum: 2, maximum: 2, call: (a, b) => holds(compareWithMissing(a, b)) };
}

/** An operator that returns null if any argument is null or missing. */
function ofPresent(
  minimum: number,
  maximum: number,
  call: (...values: Value[]) => Value,
): Operator {
  return {
    minimum,
    maximum,
    // Null is settled before any type check, so `{$add: [null, "x"]}` gives null instead of
    // throwing. The wrapped function can rely on its arguments being present.
    call: (...values) => (values.some(isMissingOrNull) ? null : call(...values)),
  };
}

/** Adds numbers. If one value is a date, the others are added to it as milliseconds. */
function sum(...values: Value[]): Value {
  const date = values.find((value) => value instanceof Date);
  // The date is set aside and the rest summed from 0, so it may stand anywhere in the list, and an
  // empty `$add` gives 0.
  const total = values
    .filter((value) => value !== date)
    .map((value) => numberFor("$add", value))
    .reduce(add, 0);
  return date ? new Date(date.getTime() + toDouble(total)) : total;
}

function difference(from: Value, what: Value): Value {
  if (!(from instanceof Date)) {
    return subtract(numberFor("$subtract", from), numberFor("$subtract", what));
  }
  // Two dates give their distance in milliseconds as a Long: 5000 minus 2000 is 3000. A date minus
  // a number gives a date, and a number minus a date throws in numberFor above.
  if (what instanceof Date) return Long.fromNumber(from.getTime() - what.getTime());
  return new Date(from.getTime() - toDouble(numberFor("$subtract", what)));
}

function conversionFailure(value: Value, type: string): DatabaseError {
  return new DatabaseError(
    "ConversionFailure",
    `Unsupported conversion from ${typeNameOf(value)} to ${type} in $convert with no onError value`,
  );
}

function toText(value: Value): Value {
  if (typeof value === "string") return value;
  if (value instanceof ObjectId) return value.toHexString();
  if (value instanceof Date) return value.toISOString();
  if (isNumber(value) || typeof value === "boolean") return value.toString();
  // Arrays, documents and other types have no text form here. Null doesn't arrive, as ofPresent
  // has already answered it.
  throw conversionFailure(value, "string");
}

function toObjectId(value: Value): Value {
  if (value instanceof ObjectId) return value;
  if (typeof value !== "string") throw conversionFailure(value, "objectId");
  // Checked before parsing, so that malformed text gets a DatabaseError instead of an error from
  // the library. Both cases of hex digits are accepted.
  if (/^[0-9a-f]{24}$/i.test(value)) return ObjectId.createFromHexString(value);
  throw new DatabaseError(
    "ConversionFailure",
    `Failed to parse objectId '${value}' in $convert with no onError value`,
  );
}

/** The index of a substring in code points, or -1 if it isn't found. */
function indexOfText(text: Value, wanted: Value): Value {
  if (isMissingOrNull(text)) return null;
  const before = textFor("$indexOfCP", text).indexOf(textFor("$indexOfCP", wanted));
  // `indexOf` counts UTF-16 units, so the text before the match is split into code points and
  // counted again. For "b" in an emoji followed by "ab", the unit index is 3 and the result 2.
  return before < 0 ? -1 : Array.from((text as string).slice(0, before)).length;
}

/** The length of a text in code points. */
function lengthOf(text: string): number {
  // Characters beyond U+FFFF take two units each, so subtracting one for each gives code points:
  // an emoji followed by "ab" has length 4, less 1, which is 3. This avoids splitting the whole
  // text.
  const pairs = text.match(/[\u{10000}-\u{10FFFF}]/gu) ?? [];
  return text.length - pairs.length;
}

/** The size of a document as the database stores it. */
function storedSize(value: Value): Value {
  if (isDocument(value)) return calculateObjectSize(value);
  throw new DatabaseError(
    31393,
    `$bsonSize requires a document input, found: ${typeNameOf(value)}`,
  );
}

/** A part of a text, counted in code points. A missing text is empty. */
function partOfText(text: Value, first: Value, length: Value): Value {
  if (isMissingOrNull(text)) return "";
  const from = toDouble(numberFor("$substrCP", first));
  const to = from + toDouble(numberFor("$substrCP", length));
  // A code point takes at most two characters, so the rest of a long text needn't be split.
  const start = textFor("$substrCP", text).slice(0, 2 * to);
  // With first 1 and length 2, `to` is 3, so 6 units were kept and code points 1 and 2 are
  // returned. If the cut at 6 splits a pair, the stray half lies at or after `to` and is left out.
  return Array.from(start).slice(from, to).join("");
}

/** The distinct items of several arrays. */
function union(...lists: Value[]): Value {
  const distinct: Value[] = [];
  for (const item of lists.flatMap((list) => arrayFor("$setUnion", list, 17043))) {
    // Compares by value, so equal documents or dates in separate objects count once. The first
    // occurrence stays in place: `[1, 2]` and `[2, 3]` give `[1, 2, 3]`. Each item is compared
    // with those kept so far, so the cost grows with the square of the distinct items.
    if (!distinct.some((known) => compareWithMissing(known, item) === 0)) distinct.push(item);
  }
  return distinct;
}

/** The first items of an array, or the last ones if the count is negative. */
function partOfArray(list: Value, count: Value): Value {
  const length = toDouble(numberFor("$slice", count));
  const items = arrayFor("$slice", list, 28724);
  // For `[1, 2, 3, 4]`, a count of 2 gives `[1, 2]` and -2 gives `[3, 4]`. A count beyond the
  // length gives all items.
  return length < 0 ? items.slice(length) : items.slice(0, length);
}

/**
 * As a maximum, it lets any number of arguments through the count check.
 */
const MANY = Number.POSITIVE_INFINITY;

/**
 * Entries wrapped in ofPresent give null for a null or missing argument. The others receive it and
 * decide themselves: `$eq` compares it, `$max` skips it, and `$size` throws because it isn't an
 * array.
 */
export const operators = new Map<string, Operator>([
  ["$eq", comparison((order) => order === 0)],
  ["$ne", comparison((order) => order !== 0)],
  ["$gt", comparison((order) => order > 0)],
  ["$gte", comparison((order) => order >= 0)],
  ["$lt", comparison((order) => order < 0)],
  ["$lte", comparison((order) => order <= 0)],
  ["$not", { minimum: 1, maximum: 1, call: (value) => !isTrue(value) }],

  ["$add", ofPresent(0, MANY, sum)],
  ["$subtract", ofPresent(2, 2, difference)],
  [
    "$multiply",
    ofPresent(0, MANY, (...values) =>
      values.map((value) => numberFor("$multiply", value)).reduce(multiply, 1),
    ),
  ],
  [
    "$round",
    ofPresent(1, 2, (value, places = 0) =>
      round(numberFor("$round", value), toDouble(numberFor("$round", places))),
    ),
  ],

  [
    "$concat",
    ofPresent(0, MANY, (...values) => values.map((value) => textFor("$concat", value)).join("")),
  ],
  ["$indexOfCP", { minimum: 2, maximum: 2, call: indexOfText }],
  ["$substrCP", { minimum: 3, maximum: 3, call: partOfText }],
  ["$strLenCP", { minimum: 1, maximum: 1, call: (text) => lengthOf(textFor("$strLenCP", text)) }],
  ["$toString", ofPresent(1, 1, toText)],
  ["$toObjectId", ofPresent(1, 1, toObjectId)],
  ["$type", { minimum: 1, maximum: 1, call: typeNameOf }],

  [
    "$in",
    {
      minimum: 2,
      maximum: 2,
      // Uses the comparison instead of `===`, which would miss equal dates or ids held in
      // different objects.
      call: (value, list) =>
        arrayFor("$in", list).some((item) => compareWithMissing(item, value) === 0),
    },
  ],
  [
    "$concatArrays",
    ofPresent(0, MANY, (...lists) =>
      lists.flatMap((list) => arrayFor("$concatArrays", list, 28664)),
    ),
  ],
  ["$max", { minimum: 0, maximum: MANY, call: largest }],
  ["$size", { minimum: 1, maximum: 1, call: (list) => arrayFor("$size", list).length }],
  ["$bsonSize", ofPresent(1, 1, storedSize)],
  ["$setUnion", ofPresent(0, MANY, union)],
  ["$slice", ofPresent(2, 2, partOfArray)],
  [
    "$arrayElemAt",
    ofPresent(2, 2, (list, position) =>
      arrayFor("$arrayElemAt", list).at(toDouble(numberFor("$arrayElemAt", position))),
    ),
  ],
  [
    "$objectToArray",
    ofPresent(1, 1, (value) => {
      if (!isDocument(value)) {
        throw new DatabaseError(
          40390,
          `$objectToArray requires a document input, found: ${typeNameOf(value)}`,
        );
      }
      // Keeps the order of the keys: `{a: 1, b: 2}` gives `[{k: "a", v: 1}, {k: "b", v: 2}]`.
      return Object.keys(value).map((name) => ({ k: name, v: value[name] }));
    }),
  ],
]);

/** An operator whose arguments have names. */
export interface NamedOperator {
  /**
   * The accepted names; the compiler rejects others, but requires none of these to be given.
   */
  options: string[];
  call: (options: Document) => Value;
}

function zoneFrom(value: Value): string {
  // Only a missing zone falls back to UTC; null is refused by textFor.
  return value === undefined ? "UTC" : textFor("timezone", value);
}

function dateFrom(value: Value): Date {
  if (value instanceof Date) return value;
  // An ObjectId contains its creation time, so an id can serve as a date, to the second.
  if (value instanceof ObjectId) return value.getTimestamp();
  throw new DatabaseError(16006, `can't convert from BSON type ${typeNameOf(value)} to Date`);
}

/** Every match in a text, with its position in code points and the texts of its groups. */
function findAll({ input, regex }: Document): Value {
  // Without a text or a pattern there are no matches, hence an empty array and not null.
  if (isMissingOrNull(input) || isMissingOrNull(regex)) return [];
  const text = textFor("$regexFindAll", input);
  // `matchAll` throws without the `g` flag, and `u` makes the pattern match whole code points. The
  // pattern is built on each call, since it may come from the document.
  const pattern = new RegExp(textFor("$regexFindAll", regex), "gu");
  return Array.from(text.matchAll(pattern), (found) => {
    // A group that took no part in the match is undefined, and becomes null so that captures keep
    // their positions.
    const [match, ...captures] = Array.from(found, (part?: string) => part ?? null);
    return { match, idx: Array.from(text.slice(0, found.index)).length, captures };
  });
}

export const namedOperators = new Map<string, NamedOperator>([
  ["$regexFindAll", { options: ["input", "regex"], call: findAll }],
  [
    "$dateToString",
    {
      options: ["date", "format", "timezone", "onNull"],
      // The defaults replace missing options only, so an explicit null format throws in textFor.
      // That check is reached only when there is a date; otherwise `onNull` is returned first.
      call: ({ date, format = "%Y-%m-%dT%H:%M:%S.%LZ", timezone, onNull = null }) =>
        isMissingOrNull(date)
          ? onNull
          : formatDate(dateFrom(date), textFor("$dateToString", format), zoneFrom(timezone)),
    },
  ],
  [
    "$dateTrunc",
    {
      options: ["date", "unit", "timezone"],
      // A null or missing date gives null before the unit and time zone are checked.
      call: ({ date, unit, timezone }) =>
        isMissingOrNull(date)
          ? null
          : startOf(textFor("$dateTrunc", unit), dateFrom(date), zoneFrom(timezone)),
    },
  ],
]);
