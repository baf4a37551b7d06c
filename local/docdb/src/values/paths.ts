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
 * Whether any value at the path satisfies the test. At an array, the path continues into every document in
 * it, and a numeric part also selects the element at that index. The test receives `undefined` if the path
 * doesn't exist.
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

/**
 * The value of a field path in an expression. An array on the path gives an array of its documents' values.
 */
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

/** The value at a path through documents only. Undefined if the path crosses an array. */
export function valueOutsideArrays(document: Document, path: Path): Value {
  let value: Value = document;
  for (const part of path) value = isDocument(value) ? fieldOf(value, part) : undefined;
  return value;
}

/**
 * A copy of the document with the value at the path changed; a change to `undefined` removes the field. If
 * the path crosses an array, every element is changed. Everything else is shared with the original.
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
