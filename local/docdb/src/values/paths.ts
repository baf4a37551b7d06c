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

/** The value at a path that goes through documents only; an array on the way ends it. */
export function valueOutsideArrays(document: Document, path: Path): Value {
  let value: Value = document;
  for (const part of path) value = isDocument(value) ? fieldOf(value, part) : undefined;
  return value;
}

/**
 * A copy of the document with the value at the path changed; a change to `undefined` removes the field.
 * An array on the way is changed in each of its elements. What lies beside the path is shared with
 * the original.
 */
export function withChangeAt(
  document: Document,
  path: Path,
  change: (value: Value) => Value,
): Document {
  return changedAt(document, path, change, 0) as Document;
}

export function withValueAt(document: Document, path: Path, value: Value): Document {
  return withChangeAt(document, path, () => value);
}

function changedAt(
  container: Value,
  path: Path,
  change: (value: Value) => Value,
  depth: number,
): Value {
  if (depth === path.length) return change(container);
  if (Array.isArray(container)) {
    return container.map((item) => changedAt(item, path, change, depth));
  }
  const part = path[depth] ?? "";
  const old = isDocument(container) ? fieldOf(container, part) : undefined;
  const value = changedAt(old, path, change, depth + 1);
  if (value === old) return container;
  const copy: Document = isDocument(container) ? { ...container } : {};
  if (value === undefined) delete copy[part];
  else copy[part] = value;
  return copy;
}
