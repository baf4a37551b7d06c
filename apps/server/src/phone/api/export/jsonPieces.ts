/** JSON for values that don't fit into the memory. */

function isStream(value: unknown): value is AsyncIterable<unknown> {
  return typeof value === "object" && value !== null && Symbol.asyncIterator in value;
}

/**
 * The text of `JSON.stringify(value, null, 2)` in pieces. Streams become lists: `value` itself, the fields of an
 * object, and those of a stream's items.
 */
export async function* jsonPieces(value: unknown, indent = ""): AsyncGenerator<string> {
  const inner = `${indent}  `;
  const fields = typeof value === "object" && value !== null ? Object.entries(value) : [];
  if (isStream(value)) {
    let opening = "[";
    for await (const item of value) {
      yield `${opening}\n${inner}`;
      yield* jsonPieces(item, inner);
      opening = ",";
    }
    yield opening === "[" ? "[]" : `\n${indent}]`;
  } else if (fields.some(([, field]) => isStream(field))) {
    let opening = "{";
    for (const [name, field] of fields) {
      yield `${opening}\n${inner}${JSON.stringify(name)}: `;
      yield* jsonPieces(field, inner);
      opening = ",";
    }
    yield `\n${indent}}`;
  } else {
    yield JSON.stringify(value, null, 2).replaceAll("\n", `\n${indent}`);
  }
}
