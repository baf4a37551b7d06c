import { Binary, BSONRegExp, Decimal128, Long, MaxKey, MinKey, ObjectId, Timestamp } from "bson";
import { badValue } from "../errors.ts";

/**
 * What a field can hold. `undefined` stands for a field that isn't there; 64-bit integers, decimals
 * and the like keep the classes of the `bson` package.
 */
export type Value =
  | undefined
  | null
  | boolean
  | number
  | string
  | Date
  | ObjectId
  | Long
  | Decimal128
  | Binary
  | Timestamp
  | BSONRegExp
  | MinKey
  | MaxKey
  | Value[]
  | Document;

export interface Document {
  [field: string]: Value;
}

/**
 * Values of different kinds are never equal and sort by kind, in the order of these numbers. The
 * numbers also begin the keys of an index, so they are below 128 and above 1.
 */
export const Kind = {
  minKey: 2,
  null: 5,
  number: 10,
  text: 15,
  document: 20,
  array: 25,
  binary: 30,
  objectId: 35,
  boolean: 40,
  date: 45,
  timestamp: 47,
  regularExpression: 50,
  maxKey: 127,
} as const;
export type Kind = (typeof Kind)[keyof typeof Kind];

/** The kind of a value; a missing value counts as null. */
export function kindOf(value: Value): Kind {
  if (typeof value === "string") return Kind.text;
  if (typeof value === "number") return Kind.number;
  if (typeof value === "boolean") return Kind.boolean;
  return isMissingOrNull(value) ? Kind.null : kindOfObject(value);
}

function kindOfObject(value: object): Kind {
  if (Object.getPrototypeOf(value) === Object.prototype) return Kind.document;
  if (value instanceof ObjectId) return Kind.objectId;
  if (value instanceof Date) return Kind.date;
  if (Array.isArray(value)) return Kind.array;
  if (value instanceof Timestamp) return Kind.timestamp; // before Long, which it extends
  if (value instanceof Long || value instanceof Decimal128) return Kind.number;
  if (value instanceof Binary) return Kind.binary;
  if (value instanceof BSONRegExp) return Kind.regularExpression;
  if (value instanceof MinKey) return Kind.minKey;
  if (value instanceof MaxKey) return Kind.maxKey;
  throw badValue(`values of type ${value.constructor.name} are not supported`);
}

/** True for a plain object (a sub-document), false for an array or an instance of a BSON class. */
export function isDocument(value: Value): value is Document {
  return (
    typeof value === "object" && value !== null && Object.getPrototypeOf(value) === Object.prototype
  );
}

export function isMissingOrNull(value: Value): value is undefined | null {
  return value === undefined || value === null;
}

/**
 * One field of a document. Stored values are never functions, so one that turns up was inherited
 * (a field named "constructor"); a field named "__proto__" is refused when a message is read.
 */
export function fieldOf(document: Document, name: string): Value {
  const value = document[name];
  return typeof value === "function" ? undefined : value;
}

/** A deep copy of arrays and documents. Other values are shared. */
export function copyOf(value: Value): Value {
  if (Array.isArray(value)) return value.map(copyOf);
  if (!isDocument(value)) return value;
  const copy: Document = {};
  for (const name of Object.keys(value)) copy[name] = copyOf(value[name]);
  return copy;
}
