/*
 * Each update operator is a function in two stages: `compile` takes the operator's argument and
 * returns a Change, which then maps the old value of one field to the new one for each document.
 * The changes never modify the old value in place; they build a new one, or return the old one
 * itself to report that nothing changed. Array operators share the helpers for reading `$each` and
 * for removing items. The table at the end connects operator names to these functions and is what
 * update.ts looks them up in.
 */
import { badValue, DatabaseError } from "../errors.ts";
import { compare, equal } from "../values/compare.ts";
import { add, isNumber, multiply, type NumberValue, toDouble } from "../values/numbers.ts";
import { typeNameOf } from "../values/types.ts";
import { copyOf, type Document, isDocument, type Value } from "../values/value.ts";
import { compileElementTest } from "./filter.ts";
import { sortFieldsFrom, sortItems } from "./sort.ts";

/**
 * Maps a field's old value to its new one. `undefined` means a missing field, as argument and as result.
 * Returning the old value itself means no change.
 */
export type Change = (old: Value) => Value;

export interface UpdateOperator {
  /** Whether the operator creates a missing field, including its parents. */
  createsField: boolean;
  compile: (argument: Value, path: string) => Change;
}

/**
 * Serves both for arguments and for old field values, so the same error can mean a bad update or
 * an unsuitable document.
 */
function numberFor(operator: string, path: string, value: Value): NumberValue {
  if (isNumber(value)) return value;
  throw new DatabaseError(
    "TypeMismatch",
    `Cannot apply ${operator} to a value of non-numeric type: '${path}' is of type ${typeNameOf(value)}`,
  );
}

function arrayFor(operator: string, path: string, value: Value): Value[] {
  if (Array.isArray(value)) return value;
  throw badValue(
    `Cannot apply ${operator}: the field '${path}' must be an array but is of type ${typeNameOf(value)}`,
  );
}

/** Equal numbers can differ in BSON type, so numbers count as unchanged only if they are identical. */
function isSame(old: Value, value: Value): boolean {
  return old === value || (old !== undefined && !isNumber(old) && equal(old, value));
}

function set(value: Value): Change {
  return (old) => (isSame(old, value) ? old : copyOf(value));
}

/** `{$each: […], …}` or a single value to add to an array. */
function additions(operator: string, argument: Value, modifiers: string[]): Document {
  // Modifiers count only beside `$each`. Any other argument is one element as it stands, even an
  // array: pushing `[1, 2]` adds a single nested array.
  if (!isDocument(argument) || !("$each" in argument)) return { $each: [argument] };
  if (!Array.isArray(argument["$each"])) {
    throw badValue(`The argument to $each in ${operator} must be an array`);
  }
  // `$addToSet` passes no modifiers, so there even `$position` is refused.
  const unknown = Object.keys(argument).find(
    (name) => name !== "$each" && !modifiers.includes(name),
  );
  if (unknown !== undefined) throw badValue(`Unrecognized clause in ${operator}: ${unknown}`);
  return argument;
}

function push(argument: Value, path: string): Change {
  const {
    $each: each,
    $position: position,
    $sort: sort,
    $slice: slice,
  } = additions("$push", argument, ["$position", "$sort", "$slice"]);
  const added = copyOf(each) as Value[];
  return (old) => {
    const list = old === undefined ? [] : arrayFor("$push", path, old);
    // Without a position the items go to the end. A negative one counts back from the end: adding
    // 9 at -1 to `[1, 2, 3]` gives `[1, 2, 9, 3]`. A position past the end means the end.
    const place = isNumber(position) ? toDouble(position) : list.length;
    let result = list.toSpliced(place, 0, ...added);
    // Insert, sort and slice must run in this order, since the slice is taken from the sorted
    // whole. Pushing 3 onto `[5, 1]` with `$sort: 1` and `$slice: 2` gives `[5, 1, 3]`, then `[1,
    // 3, 5]`, then `[1, 3]`.
    if (sort !== undefined) result = sortedBy(sort, result);
    if (isNumber(slice)) {
      const length = toDouble(slice);
      // A negative length keeps the last items, a positive one the first. Zero empties the array.
      result = length < 0 ? result.slice(length) : result.slice(0, length);
    }
    // A missing field still becomes an array, even an empty one, so only an existing field can be
    // unchanged.
    return old !== undefined && equal(result, old) ? old : result;
  };
}

/** By fields of the elements (`{at: 1}`) or by the elements themselves (1 or -1). */
function sortedBy(order: Value, list: Value[]): Value[] {
  // A plain direction is turned into a sort by a made-up field `item`, under which each element is
  // wrapped. Sorting `[3, 1]` by 1 thus compares `{item: 3}` with `{item: 1}`.
  const fields = sortFieldsFrom(isDocument(order) ? order : { item: order });
  const documentOf = (item: Value) => (isDocument(order) && isDocument(item) ? item : { item });
  return sortItems(list, fields, documentOf);
}

function addToSet(argument: Value, path: string): Change {
  const added = additions("$addToSet", argument, [])["$each"] as Value[];
  return (old) => {
    const list = old === undefined ? [] : arrayFor("$addToSet", path, old);
    const result = [...list];
    for (const value of added) {
      // Compares with the growing result, not the old list, so repeated arguments are added once.
      // Duplicates already in the field stay: `[1, 1]` with `$each: [2, 2]` becomes `[1, 1, 2]`.
      if (!result.some((item) => equal(item, value))) result.push(copyOf(value));
    }
    // Items are only ever appended, so an equal length proves that nothing was added.
    return old !== undefined && result.length === list.length ? old : result;
  };
}

/** Removes the unwanted items. Returns the same array if there are none. */
function without(operator: string, path: string, isUnwanted: (item: Value) => boolean): Change {
  return (old) => {
    // A missing field stays missing and is not an error, unlike a field that holds something other
    // than an array.
    if (old === undefined) return undefined;
    const list = arrayFor(operator, path, old);
    const kept = list.filter((item) => !isUnwanted(item));
    return kept.length === list.length ? old : kept;
  };
}

function pull(condition: Value, path: string): Change {
  // A plain value becomes an equality test, while a document such as `{$gt: 5}` is already a
  // condition on the elements.
  const test = compileElementTest(isDocument(condition) ? condition : { $eq: condition });
  return without("$pull", path, test);
}

function pop(argument: Value, path: string): Change {
  // An argument that isn't a number becomes 0, which the next check refuses together with all
  // other numbers.
  const end = isNumber(argument) ? toDouble(argument) : 0;
  if (end !== 1 && end !== -1) {
    throw new DatabaseError("FailedToParse", "$pop expects 1 or -1");
  }
  return (old) => {
    if (old === undefined) return undefined;
    const list = arrayFor("$pop", path, old);
    // Nothing can be removed, so the old array is returned to signal no change.
    if (list.length === 0) return old;
    // -1 removes the first item and 1 the last: `[1, 2, 3]` becomes `[2, 3]` or `[1, 2]`.
    return end < 0 ? list.slice(1) : list.slice(0, -1);
  };
}

function bits(argument: Value, path: string): Change {
  // An argument that isn't a document is treated like an empty one, and both are refused.
  const operations = isDocument(argument) ? Object.entries(argument) : [];
  if (operations.length === 0) throw badValue("The $bit modifier takes {and, or, xor: <integer>}");
  return (old) => {
    let value = toDouble(numberFor("$bit", path, old ?? 0));
    // The operations apply one after another in the order they are written: 12 with `{and: 10, or:
    // 1}` becomes 8, then 9.
    for (const [operation, operand] of operations) {
      const by = toDouble(numberFor("$bit", path, operand));
      if (operation === "and") value &= by;
      else if (operation === "or") value |= by;
      else if (operation === "xor") value ^= by;
      else
        throw badValue(
          `The $bit modifier only supports 'and', 'or', and 'xor', not '${operation}'`,
        );
    }
    return value;
  };
}

/**
 * Operators that only remove something don't create a missing field; the others do. `$rename` is
 * absent because update.ts carries it out itself.
 */
export const updateOperators = new Map<string, UpdateOperator>([
  ["$set", { createsField: true, compile: set }],
  ["$setOnInsert", { createsField: true, compile: set }],
  ["$unset", { createsField: false, compile: () => () => undefined }],
  [
    "$inc",
    {
      createsField: true,
      compile: (argument, path) => {
        const by = numberFor("$inc", path, argument);
        // A missing field counts as 0, so the result is the increment itself.
        return (old) => (old === undefined ? by : add(numberFor("$inc", path, old), by));
      },
    },
  ],
  [
    "$mul",
    {
      createsField: true,
      compile: (argument, path) => {
        const by = numberFor("$mul", path, argument);
        // A missing field becomes 0 whatever the factor is, though the factor must still be a
        // number.
        return (old) => (old === undefined ? 0 : multiply(numberFor("$mul", path, old), by));
      },
    },
  ],
  [
    "$min",
    {
      createsField: true,
      // The comparison is strict, so a tie keeps the old value and counts as no change. With an
      // old value of 7, `$min: 3` gives 3 and `$min: 9` leaves 7.
      compile: (value) => (old) => (old === undefined || compare(value, old) < 0 ? value : old),
    },
  ],
  [
    "$max",
    {
      createsField: true,
      compile: (value) => (old) => (old === undefined || compare(value, old) > 0 ? value : old),
    },
  ],
  ["$push", { createsField: true, compile: push }],
  ["$addToSet", { createsField: true, compile: addToSet }],
  ["$pull", { createsField: false, compile: pull }],
  [
    "$pullAll",
    {
      createsField: false,
      compile: (argument, path) => {
        if (!Array.isArray(argument)) throw badValue("$pullAll requires an array argument");
        // Whole items are compared with the listed values. Unlike in `$pull`, a document in the
        // list is a value to look for and not a condition.
        return without("$pullAll", path, (item) => argument.some((value) => equal(value, item)));
      },
    },
  ],
  ["$pop", { createsField: false, compile: pop }],
  ["$bit", { createsField: true, compile: bits }],
]);
