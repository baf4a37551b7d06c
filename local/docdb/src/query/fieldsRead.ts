import { type Document, isDocument, type Value } from "../values/value.ts";

/** Field names; undefined stands for whole documents. */
export type FieldNames = ReadonlySet<string> | undefined;

/** The fields that a find with this projection returns. */
export function fieldsOfProjection(projection: Document): FieldNames {
  const { _id: id = 1, ...others } = projection;
  const names = Object.keys(others);
  const isInclusion = names.length > 0 || "_id" in projection;
  if (!isInclusion || !names.every((name) => isOn(others[name]))) return undefined;
  if (isOn(id)) names.push("_id");
  return names.length > 0 ? new Set(names) : undefined;
}

/** The fields that a pipeline reads of the documents that it is given. */
export function fieldsReadBy(stages: readonly Document[]): FieldNames {
  for (const stage of stages) {
    const [name = ""] = Object.keys(stage);
    const specification = stage[name];
    if (name === "$count") return new Set();
    if (name === "$group") return fieldsIn(specification);
    if (name === "$project" && isDocument(specification)) return fieldsOfProjection(specification);
    if (name !== "$skip" && name !== "$limit") return undefined;
  }
  return undefined;
}

function isOn(value: Value): boolean {
  return value === 1 || value === true;
}

/** The fields that an expression names: "$company" names one, "$$ROOT" them all. */
function fieldsIn(expression: Value): FieldNames {
  if (typeof expression === "string") {
    if (expression.startsWith("$$")) return undefined;
    return new Set(expression.startsWith("$") ? [expression.slice(1)] : []);
  }
  if (!Array.isArray(expression) && !isDocument(expression)) return new Set();
  const all = new Set<string>();
  for (const part of Object.values(expression)) {
    const names = fieldsIn(part);
    if (!names) return undefined;
    for (const name of names) all.add(name);
  }
  return all;
}
