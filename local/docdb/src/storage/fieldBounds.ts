import { BSONRegExp, MaxKey, MinKey } from "bson";
import { isOperators } from "../query/fieldTests.ts";
import { type Document, isMissingOrNull, type Value } from "../values/value.ts";

/** What a filter demands of one field, as far as an index can make use of it. */
export interface FieldBounds {
  /** The field, or an element of it, is one of these. */
  values?: Value[];
  /** Inclusive lower and upper bounds. They match only values of the same kind. */
  from?: Value;
  to?: Value;
}

export interface Demands {
  fields: Map<string, FieldBounds>;
  /** The branches of an `$or`, one of which has to hold. */
  alternatives?: Document[];
}

/** Necessary conditions: every matching document satisfies them, but the filter may require more. */
export function demandsOf(filter: Document): Demands {
  const demands: Demands = { fields: new Map() };
  addDemands(filter, demands);
  return demands;
}

function addDemands(filter: Document, demands: Demands): void {
  for (const name of Object.keys(filter)) {
    const value = filter[name];
    if (name === "$and") {
      for (const part of value as Document[]) addDemands(part, demands);
    } else if (name === "$or") {
      demands.alternatives = value as Document[];
    } else if (!name.startsWith("$")) {
      const bounds = demands.fields.get(name) ?? {};
      narrow(bounds, isOperators(value) ? value : { $eq: value });
      demands.fields.set(name, bounds);
    }
  }
}

function narrow(bounds: FieldBounds, operators: Document): void {
  const { $eq: equal, $in: list, $gt, $gte, $lt, $lte, $regex } = operators;
  if ("$eq" in operators && isIndexed(equal)) bounds.values = [equal];
  if (Array.isArray(list) && list.every(isIndexed)) {
    if (!bounds.values || bounds.values.length > list.length) bounds.values = list;
  }
  const from = $gt ?? $gte;
  const to = $lt ?? $lte;
  if (!isMissingOrNull(from) && isIndexed(from)) bounds.from = from;
  if (!isMissingOrNull(to) && isIndexed(to)) bounds.to = to;
  const { $options = "" } = operators;
  const prefix = equal instanceof BSONRegExp ? prefixOf(equal) : prefixOf($regex, $options);
  if (prefix) Object.assign(bounds, { from: prefix, to: `${prefix}\u{10FFFF}` });
}

/** What every match of a pattern begins with: "deadline." for /^deadline\./. */
function prefixOf(expression: Value, $options: Value = ""): string | undefined {
  const isWhole = expression instanceof BSONRegExp;
  const { pattern, options } = isWhole ? expression : { pattern: expression, options: $options };
  const isExact = options === "" || options === "u";
  if (typeof pattern !== "string" || pattern.includes("|") || !isExact) return undefined;
  const [, prefix] = /^\^((?:\w|\\\W)+)(?![?*{])/u.exec(pattern) ?? [];
  return prefix?.replaceAll("\\", "");
}

/**
 * Whether a value can be looked up by its own index key. It can't if it is a regular expression (matches many
 * keys), an array (indexed by its elements), or MinKey or MaxKey (compare with every kind).
 */
function isIndexed(value: Value): boolean {
  return !(
    Array.isArray(value) ||
    value instanceof BSONRegExp ||
    value instanceof MinKey ||
    value instanceof MaxKey
  );
}
