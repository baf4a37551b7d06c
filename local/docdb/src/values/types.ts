import { Decimal128, Long } from "bson";
import { badValue } from "../errors.ts";
import { Kind, kindOf, type Value } from "./value.ts";

/** The names that `$type` knows, with the numbers that stand for them on the wire. */
const typeNumbers = {
  double: 1,
  string: 2,
  object: 3,
  array: 4,
  binData: 5,
  objectId: 7,
  bool: 8,
  date: 9,
  null: 10,
  regex: 11,
  int: 16,
  timestamp: 17,
  long: 18,
  decimal: 19,
  minKey: -1,
  maxKey: 127,
} as const;
type TypeName = keyof typeof typeNumbers;

const typeNames = new Map<number, string>(
  Object.entries(typeNumbers).map(([name, number]) => [number, name]),
);

const namesOfKinds = {
  [Kind.minKey]: "minKey",
  [Kind.null]: "null",
  [Kind.text]: "string",
  [Kind.document]: "object",
  [Kind.array]: "array",
  [Kind.binary]: "binData",
  [Kind.objectId]: "objectId",
  [Kind.boolean]: "bool",
  [Kind.date]: "date",
  [Kind.timestamp]: "timestamp",
  [Kind.regularExpression]: "regex",
  [Kind.maxKey]: "maxKey",
} satisfies Partial<Record<Kind, TypeName>>;

/** The name of a value's type, "missing" for a field that isn't there. */
export function typeNameOf(value: Value): TypeName | "missing" {
  if (value === undefined) return "missing";
  const kind = kindOf(value);
  if (kind !== Kind.number) return namesOfKinds[kind];
  if (value instanceof Long) return "long";
  if (value instanceof Decimal128) return "decimal";
  return isInt32(value as number) ? "int" : "double";
}

function isInt32(value: number): boolean {
  return (value | 0) === value && !Object.is(value, -0);
}

/** The test behind `$type`: one type or a list of them, each by name or number. */
export function typeTest(wanted: Value): (value: Value) => boolean {
  const names = new Set((Array.isArray(wanted) ? wanted : [wanted]).map(typeNameFrom));
  const anyNumber = names.has("number");
  return (value) =>
    names.has(typeNameOf(value)) ||
    (anyNumber && value !== undefined && kindOf(value) === Kind.number);
}

function typeNameFrom(wanted: Value): string {
  if (typeof wanted === "number") {
    const name = typeNames.get(wanted);
    if (name === undefined) throw badValue(`Invalid numerical type code: ${wanted}`);
    return name;
  }
  if (typeof wanted === "string" && (wanted === "number" || Object.hasOwn(typeNumbers, wanted))) {
    return wanted;
  }
  throw badValue(`Unknown type name alias: ${JSON.stringify(wanted)}`);
}
