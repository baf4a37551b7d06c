import { BSONRegExp } from "bson";
import { isOperators } from "../query/fieldTests.ts";
import { compileFilter } from "../query/filter.ts";
import { compare, equal } from "../values/compare.ts";
import { asDocuments } from "../values/fields.ts";
import { type Document, isMissingOrNull, kindOf, type Value } from "../values/value.ts";

/** One condition on one field, such as `{email: {$type: "string"}}`. */
export interface Condition {
  name: string;
  operator: string;
  value: Value;
}

/** The conditions of a partial index, all of which its documents satisfy. */
export function conditionsOf(filter: Document): Condition[] {
  return Object.entries(filter).flatMap(([name, value]) =>
    name === "$and" ? asDocuments(name, value).flatMap(conditionsOf) : testsOf(name, value),
  );
}

function testsOf(name: string, value: Value): Condition[] {
  if (!isOperators(value)) return [{ name, operator: "$eq", value }];
  return Object.keys(value).map((operator) => ({ name, operator, value: value[operator] }));
}

/**
 * Whether a query says that the condition holds, so that an index of only such documents misses none. It has to
 * follow from the query as written, as in MongoDB: `{email: "a"}` doesn't imply `{email: {$type: "string"}}`.
 */
export function implies(query: Document, condition: Condition): boolean {
  return Object.keys(query).some((name) => {
    const value = query[name];
    if (name === "$and") return asDocuments(name, value).some((part) => implies(part, condition));
    if (name === "$or") return asDocuments(name, value).every((part) => implies(part, condition));
    return (
      name === condition.name && testsOf(name, value).some((test) => isAsStrict(test, condition))
    );
  });
}

function isAsStrict({ operator, value }: Condition, condition: Condition): boolean {
  if (operator === condition.operator && equal(value, condition.value)) return true;
  if (condition.operator === "$type") return false;
  if (condition.operator === "$exists") return isNeverMissing(operator, value);
  if (operator === "$eq") return satisfies(value, condition);
  if (operator === "$in" && Array.isArray(value)) {
    return value.every((one) => satisfies(one, condition));
  }
  return isNarrowerRange(operator, value, condition);
}

function isNeverMissing(operator: string, value: Value): boolean {
  if (operator === "$in") return Array.isArray(value) && !value.some(isMissingOrNull);
  if (operator === "$ne") return isMissingOrNull(value);
  if (operator === "$nin") return Array.isArray(value) && value.some(isMissingOrNull);
  const needsValue = ["$eq", "$gt", "$gte", "$lt", "$lte", "$type", "$regex"].includes(operator);
  return needsValue && !isMissingOrNull(value);
}

/** Null also finds missing fields. A pattern or an array can find values other than itself. */
function satisfies(value: Value, { operator, value: limit }: Condition): boolean {
  if (value instanceof BSONRegExp || Array.isArray(value)) return false;
  const holds = compileFilter({ value: { [operator]: limit } });
  return holds({ value }) && (!isMissingOrNull(value) || holds({}));
}

function isNarrowerRange(
  operator: string,
  value: Value,
  { operator: wanted, value: limit }: Condition,
) {
  const isSameEnd = operator.slice(0, 3) === wanted.slice(0, 3) && /^\$[gl]te?$/u.test(operator);
  if (!isSameEnd || kindOf(value) !== kindOf(limit) || Number.isNaN(value)) return false;
  const order = operator.startsWith("$g") ? compare(value, limit) : compare(limit, value);
  return order > 0 || (order === 0 && (wanted.endsWith("e") || !operator.endsWith("e")));
}
