/*
 * Compiles the computed fields of a group stage into objects that calculate them. Names and
 * operators are checked once, while compiling; afterwards `begin()` creates separate state for a
 * group, `add` evaluates the field's expression for a document and feeds the accumulator, and
 * `result` is read at the end. A missing value arrives as undefined, and each operator decides for
 * itself whether it counts.
 */
import { DatabaseError } from "../errors.ts";
import { compare } from "../values/compare.ts";
import { keyOf } from "../values/keys.ts";
import { isNumber, toDouble, Total } from "../values/numbers.ts";
import { type Document, isDocument, isMissingOrNull, type Value } from "../values/value.ts";
import { compileExpression, type Scope } from "./expression.ts";

/** Receives one value from each document of a group and returns the result at the end. */
interface Accumulator {
  add(value: Value): void;
  /**
   * A property with a closure, so it can be passed on without its object.
   */
  result: () => Value;
}

/** The greatest or least value; null and missing ones don't count. */
function best(isBetter: (order: number) => boolean): Accumulator {
  // Null also means "nothing found yet", which works because `add` skips nulls.
  let found: Value = null;
  return {
    add(value) {
      if (isMissingOrNull(value)) return;
      // Both callers test strictly, so the first of equal values stays.
      if (found === null || isBetter(compare(value, found))) found = value;
    },
    result: () => found,
  };
}

/**
 * Factories, because groups must not share state.
 */
const accumulators: Record<string, () => Accumulator> = {
  $sum: () => {
    const total = new Total();
    return {
      add(value) {
        if (isNumber(value)) total.add(value);
      },
      result: () => total.value,
    };
  },

  $avg: () => {
    const total = new Total();
    let count = 0;
    return {
      add(value) {
        if (!isNumber(value)) return;
        total.add(value);
        count++;
      },
      // Avoids dividing by zero when no number was seen.
      result: () => (count === 0 ? null : toDouble(total.value) / count),
    };
  },

  $max: () => best((order) => order > 0),
  $min: () => best((order) => order < 0),

  $first: () => {
    // An array distinguishes "nothing yet" from a first value of null.
    const values: Value[] = [];
    return {
      add(value) {
        if (values.length === 0) values.push(value ?? null);
      },
      result: () => values[0],
    };
  },

  $push: () => {
    const values: Value[] = [];
    return {
      add(value) {
        if (value !== undefined) values.push(value);
      },
      result: () => values,
    };
  },

  $addToSet: () => {
    const values = new Map<string, Value>();
    return {
      add(value) {
        // An equal value replaces the earlier one but keeps its position in the map.
        if (value !== undefined) values.set(keyOf(value), value);
      },
      result: () => [...values.values()],
    };
  },
};

/** One computed field of a group: `total: {$sum: "$amount"}`. */
export interface GroupField {
  name: string;
  /** Begins a new group. */
  begin(): { add(scope: Scope): void; result(): Value };
}

export function compileGroupFields(fields: Document): GroupField[] {
  return Object.keys(fields).map((name) => {
    const field = fields[name];
    const [operator = "", ...more] = isDocument(field) ? Object.keys(field) : [];
    if (!isDocument(field) || more.length > 0) {
      throw new DatabaseError(40234, `The field '${name}' must be an accumulator object`);
    }
    // Keeps inherited names such as "toString" from passing as operators.
    const create = Object.hasOwn(accumulators, operator) ? accumulators[operator] : undefined;
    if (!create) throw new DatabaseError(15952, `unknown group operator '${operator}'`);
    const expression = compileExpression(field[operator]);
    return {
      name,
      begin() {
        const accumulator = create();
        return {
          add: (scope) => accumulator.add(expression(scope)),
          result: accumulator.result,
        };
      },
    };
  });
}
