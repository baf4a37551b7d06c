import { badValue, DatabaseError } from "../errors.ts";
import { isPosition, type Path } from "../values/paths.ts";
import { typeNameOf } from "../values/types.ts";
import { type Document, fieldOf, isDocument, type Value } from "../values/value.ts";
import type { Change } from "./updateOperators.ts";

/** Chooses the elements of an array that `$`, `$[]` or `$[name]` in a path stands for. */
export type ElementChooser = (part: string, array: Value[], pathToArray: Path) => number[];

/** The maximum number of nulls that may be added as padding when setting an index beyond an array's end. */
const MAX_FILLED_ELEMENTS = 1_500_000;

/**
 * A copy-on-write editor: copies each changed container once and shares the rest. The stored original is
 * never modified, because the write may still be refused.
 */
export class DocumentEditor {
  private current: Document;
  private readonly copies = new Set<Value>();
  private readonly chooseElements: ElementChooser;

  constructor(document: Document, chooseElements: ElementChooser) {
    this.current = document;
    this.chooseElements = chooseElements;
  }

  /** The document after all changes; the original itself when nothing has changed. */
  get document(): Document {
    return this.current;
  }

  change(path: Path, change: Change, createsField: boolean): void {
    const step = (container: Document | Value[], depth: number): Document | Value[] => {
      let result = container;
      for (const place of this.placesIn(container, path, depth, createsField)) {
        const old = Array.isArray(result) ? result[Number(place)] : fieldOf(result, place);
        const value = depth === path.length - 1 ? change(old) : stepInto(old, depth + 1);
        if (value === old) continue;
        result = this.ownCopy(result);
        put(result, place, value);
      }
      return result;
    };
    const stepInto = (value: Value, depth: number): Value => {
      if (isDocument(value) || Array.isArray(value)) return step(value, depth);
      if (path.slice(depth).some((part) => part.startsWith("$"))) throw noArray(path, depth, value);
      if (!createsField) return value;
      if (value === undefined) return step({}, depth);
      throw notViable(path, depth, value);
    };
    this.current = step(this.current, 0) as Document;
  }

  private placesIn(
    container: Document | Value[],
    path: Path,
    depth: number,
    createsField: boolean,
  ): string[] {
    const part = path[depth] ?? "";
    if (!Array.isArray(container)) {
      if (!part.startsWith("$")) return [part];
      throw noArray(path, depth, container);
    }
    if (part.startsWith("$")) {
      return this.chooseElements(part, container, path.slice(0, depth)).map(String);
    }
    if (isPosition(part)) return [part];
    if (createsField) throw notViable(path, depth, container);
    return [];
  }

  private ownCopy(container: Document | Value[]): Document | Value[] {
    if (this.copies.has(container)) return container;
    const copy = Array.isArray(container) ? [...container] : { ...container };
    this.copies.add(copy);
    return copy;
  }
}

function put(container: Document | Value[], place: string, value: Value): void {
  if (!Array.isArray(container)) {
    if (value === undefined) delete container[place];
    else container[place] = value;
    return;
  }
  const position = Number(place);
  if (position - container.length > MAX_FILLED_ELEMENTS) {
    throw badValue(`can't backfill more than ${MAX_FILLED_ELEMENTS} elements`);
  }
  while (container.length < position) container.push(null);
  container[position] = value ?? null; // removing an element leaves null in its place
}

/** The error for a positional path without an array. Applies even to operators that only remove values. */
function noArray(path: Path, depth: number, value: Value): DatabaseError {
  const parent = path.slice(0, depth).join(".");
  return badValue(
    value === undefined
      ? `The path '${parent}' must exist in the document in order to apply array updates.`
      : `Cannot apply array updates to non-array element ${parent}: <${typeNameOf(value)}>`,
  );
}

function notViable(path: Path, depth: number, value: Value): DatabaseError {
  const parent = path.slice(0, depth).join(".");
  return new DatabaseError(
    "PathNotViable",
    `Cannot create field '${path[depth]}' in element {${parent}: <${typeNameOf(value)}>}`,
  );
}
