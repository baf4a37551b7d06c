import { DatabaseError } from "../errors.ts";
import { isNumber, toDouble } from "./numbers.ts";
import { typeNameOf } from "./types.ts";
import { type Document, isDocument, type Value } from "./value.ts";

/**
 * Client input can hold any type in any field. The functions in this file check a value's type, and throw an
 * error that names the field if it is wrong.
 */
function wrongType(name: string, value: Value, expected: string): DatabaseError {
  const type = typeNameOf(value);
  return type === "missing"
    ? new DatabaseError(40414, `BSON field '${name}' is missing but a required field`)
    : new DatabaseError(
        "TypeMismatch",
        `BSON field '${name}' is the wrong type '${type}', expected type '${expected}'`,
      );
}

export function asDocument(name: string, value: Value): Document {
  if (isDocument(value)) return value;
  throw wrongType(name, value, "object");
}

export function asDocuments(name: string, value: Value): Document[] {
  if (!Array.isArray(value)) throw wrongType(name, value, "array");
  return value.map((item, place) => asDocument(`${name}.${place}`, item));
}

export function asText(name: string, value: Value): string {
  if (typeof value === "string") return value;
  throw wrongType(name, value, "string");
}

/** A non-negative integer. */
export function asCount(name: string, value: Value): number {
  if (!isNumber(value)) throw wrongType(name, value, "long");
  const count = toDouble(value);
  if (Number.isInteger(count) && count >= 0) return count;
  throw new DatabaseError(
    51024,
    `BSON field '${name}' value must be >= 0, actual value '${count}'`,
  );
}

/** Throws on unknown fields, so that a client's option is never silently ignored. */
export function onlyKnown(name: string, document: Document, known: readonly string[]): void {
  for (const field of Object.keys(document)) {
    if (!known.includes(field)) {
      throw new DatabaseError(40415, `BSON field '${name}.${field}' is an unknown field.`);
    }
  }
}
