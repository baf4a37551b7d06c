import { fieldOf, isDocument, type Document, type Value } from "./value.ts";

/** "address.postcode" as its parts. */
export type Path = readonly string[];

export function pathFrom(text: string): Path {
  return text.split(".");
}

const POSITION = /^(?:0|[1-9]\d*)$/;

/** True for a part that can name an element of an array: "0", "12". */
export function isPosition(part: string): boolean {
  return POSITION.test(part);
}

/**
 * Whether any value that the path leads to satisfies the test. On the way the path goes on into
 * every document of an array, and a number also into the element at that place. The test gets
 * `undefined` where the path breaks off.
 */
export function someValueAt(
  start: Value,
  path: Path,
  test: (value: Value) => boolean,
  from = 0,
): boolean {
  let value = start;
  for (let i = from; i < path.length; i++) {
    const part = path[i] ?? "";
    if (Array.isArray(value)) {
      const element = isPosition(part) ? value[Number(part)] : undefined;
      if (element !== undefined && someValueAt(element, path, test, i + 1)) return true;
      return value.some((item) => isDocument(item) && someValueAt(item, path, test, i));
    }
    if (!isDocument(value)) return test(undefined);
    value = fieldOf(value, part);
  }
  return test(value);
}

/** What an expression reads at a path: an array on the way gives the array of what its documents hold. */
export function valueAt(start: Value, path: Path, from = 0): Value {
  let value = start;
  for (let i = from; i < path.length; i++) {
    if (Array.isArray(value)) {
      return value.map((item) => valueAt(item, path, i)).filter((item) => item !== undefined);
    }
    if (!isDocument(value)) return undefined;
    value = fieldOf(value, path[i] ?? "");
  }
  return value;
}

/**
 * A copy of the document with another value at the path; `undefined` removes the field. An array on
 * the way gets it in each of its elements. What lies beside the path is shared with the original.
 */
export function withValueAt(document: Document, path: Path, value: Value): Document {
  return changedAt(document, path, value, 0) as Document;
}

function changedAt(container: Value, path: Path, value: Value, depth: number): Value {
  if (Array.isArray(container)) return container.map((item) => changedAt(item, path, value, depth));
  const part = path[depth] ?? "";
  const copy: Document = isDocument(container) ? { ...container } : {};
  const next =
    depth === path.length - 1 ? value : changedAt(fieldOf(copy, part), path, value, depth + 1);
  if (next === undefined) delete copy[part];
  else copy[part] = next;
  return copy;
}
