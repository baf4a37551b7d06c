import { DatabaseError } from "../errors.ts";
import { isPosition, type Path } from "./paths.ts";
import { type Document, fieldOf, isDocument, type Value } from "./value.ts";

/** How far one path has been followed into a document. */
interface Walk {
  value: Value;
  path: Path;
  /** How many parts of the path have been followed. */
  depth: number;
  /** True for an array element. An array nested directly in an array isn't expanded again. */
  isElement: boolean;
}

/**
 * The values of a document for an index or a sort, one per path. An array on a path gives one entry per
 * element; the paths may share one array, but may not cross two different arrays. A missing value counts as
 * null, and an empty array as `undefined`, which sorts before null.
 */
export function entriesOf(document: Document, paths: readonly Path[]): Value[][] {
  return entriesFrom(paths.map((path) => ({ value: document, path, depth: 0, isElement: false })));
}

function entriesFrom(walks: Walk[]): Value[][] {
  const stops = walks.map(follow);
  const arrays = new Set(stops.filter(isAtArray).map(({ value }) => value as Value[]));
  const [array] = arrays;
  if (!array) return [stops.map(({ value }) => value ?? null)];
  if (arrays.size > 1) {
    throw new DatabaseError("CannotIndexParallelArrays", "cannot index parallel arrays");
  }
  const isThere = (walk: Walk) => isAtArray(walk) && walk.value === array;
  if (array.length === 0) {
    return [
      stops.map((walk) =>
        isThere(walk) && walk.depth === walk.path.length ? undefined : scalarOrNull(walk, array),
      ),
    ];
  }
  return array.flatMap((element) =>
    entriesFrom(stops.map((walk) => (isThere(walk) ? intoElement(walk, element) : walk))),
  );
}

function scalarOrNull({ value }: Walk, emptyArray: Value[]): Value {
  return value === emptyArray ? null : (value ?? null);
}

function isAtArray({ value, isElement }: Walk): boolean {
  return Array.isArray(value) && !isElement;
}

/** Goes on along the path until it ends or meets an array. */
function follow({ value: start, path, depth: begin, isElement }: Walk): Walk {
  let value = start;
  let depth = begin;
  for (; depth < path.length; depth++) {
    const part = path[depth] ?? "";
    if (Array.isArray(value)) {
      if (!isPosition(part)) break;
      value = value[Number(part)];
    } else {
      value = isDocument(value) ? fieldOf(value, part) : undefined;
    }
  }
  return { value, path, depth, isElement };
}

function intoElement(walk: Walk, element: Value): Walk {
  const isLast = walk.depth === walk.path.length;
  return { ...walk, value: isLast || isDocument(element) ? element : undefined, isElement: isLast };
}
