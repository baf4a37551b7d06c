import { DatabaseError } from "../errors.ts";
import { equal } from "../values/compare.ts";
import { ignoresCase } from "../values/collation.ts";
import { asCount, asDocument, asText } from "../values/fields.ts";
import { isPosition, pathFrom } from "../values/paths.ts";
import { isNumber, toDouble } from "../values/numbers.ts";
import { type Document, isDocument, type Value } from "../values/value.ts";

/** An index as clients describe it and as `listIndexes` shows it. */
export interface IndexDefinition {
  v: 2;
  /** The fields in order, each with 1 (ascending) or -1. */
  key: Document;
  name: string;
  /** No two documents may have the same values. */
  unique?: true;
  /** Documents that have none of the fields are left out. */
  sparse?: true;
  /** Only documents that pass this filter are in it. */
  partialFilterExpression?: Document;
  /** Documents whose date is older than this are removed. */
  expireAfterSeconds?: number;
  /** Only searches with the same collation can use it. */
  collation?: Document;
}

export const ID_INDEX: IndexDefinition = { v: 2, key: { _id: 1 }, name: "_id_" };

/** `background` and `v` come from older clients and change nothing. */
const knownOptions = [
  "v",
  "key",
  "name",
  "unique",
  "sparse",
  "partialFilterExpression",
  "expireAfterSeconds",
  "collation",
  "background",
];

export function indexDefinitionFrom(source: Document): IndexDefinition {
  const unknown = Object.keys(source).find((option) => !knownOptions.includes(option));
  if (unknown !== undefined) {
    throw new DatabaseError(
      "InvalidIndexSpecificationOption",
      `The field '${unknown}' is not valid for an index specification`,
    );
  }
  const key = asDocument("key", source["key"]);
  checkKey(key);
  const definition: IndexDefinition = { v: 2, key, name: asText("name", source["name"]) };
  if (isOn(source["unique"])) definition.unique = true;
  if (isOn(source["sparse"])) definition.sparse = true;
  if (ignoresCase(source["collation"])) {
    definition.collation = asDocument("collation", source["collation"]);
  }
  const { partialFilterExpression: filter, expireAfterSeconds: seconds } = source;
  if (filter !== undefined) {
    definition.partialFilterExpression = asDocument("partialFilterExpression", filter);
    checkPartialFilter(definition.partialFilterExpression);
    if (definition.sparse) {
      throw cannotCreate('cannot mix "partialFilterExpression" and "sparse" options');
    }
  }
  if (seconds !== undefined) {
    definition.expireAfterSeconds = asCount("expireAfterSeconds", seconds);
    if (Object.keys(key).length > 1) {
      throw cannotCreate(
        "TTL indexes are single-field indexes, compound indexes do not support TTL",
      );
    }
  }
  return definition;
}

/** An option is on if it is true or a number other than 0. */
function isOn(option: Value): boolean {
  return option === true || (isNumber(option) && toDouble(option) !== 0);
}

function cannotCreate(message: string): DatabaseError {
  return new DatabaseError("CannotCreateIndex", message);
}

function checkKey(key: Document): void {
  const fields = Object.entries(key);
  if (fields.length === 0) throw cannotCreate("Index keys cannot be an empty object");
  for (const [name, direction] of fields) {
    const isDirection = isNumber(direction) && Math.abs(toDouble(direction)) === 1;
    if (!isDirection) throw cannotCreate(`Unknown index plugin or direction for field '${name}'`);
    if (pathFrom(name).some((part) => part === "" || part.startsWith("$") || isPosition(part))) {
      throw cannotCreate(`Index key contains an illegal field name: '${name}'`);
    }
  }
}

const partialOperators = ["$eq", "$exists", "$gt", "$gte", "$lt", "$lte", "$type"];

/**
 * Allows only conditions that hold for a document whenever they hold for one of its values. The planner
 * relies on this to decide whether a partial index contains every document that a query can match.
 */
function checkPartialFilter(filter: Document): void {
  for (const [name, value] of Object.entries(filter)) {
    if (name === "$and" && Array.isArray(value)) {
      for (const part of value) checkPartialFilter(asDocument(name, part));
      continue;
    }
    const operators = isDocument(value) ? value : { $eq: value };
    const isAllowed =
      !name.startsWith("$") &&
      Object.keys(operators).every((operator) => partialOperators.includes(operator)) &&
      operators["$exists"] !== false;
    if (!isAllowed) throw cannotCreate(`Expression not supported in partial index: ${name}`);
  }
}

/** Compares key, partial filter, `unique` and `sparse`, but not the name. */
export function isSameIndex(a: IndexDefinition, b: IndexDefinition): boolean {
  return (
    equal(a.key, b.key) &&
    equal(a.partialFilterExpression, b.partialFilterExpression) &&
    equal(a.collation, b.collation) &&
    a.unique === b.unique &&
    a.sparse === b.sparse
  );
}
