import type { Request } from "../commands/request.ts";
import { badValue } from "../errors.ts";
import { isDocument, type Value } from "../values/value.ts";

/**
 * In JavaScript, assigning a field of this name changes the object's prototype. Documents and paths that
 * contain it are refused.
 */
const FORBIDDEN = "__proto__";
const forbiddenBytes = Buffer.from(FORBIDDEN);

/** Inspects field names only if the raw bytes contain the text. The text is allowed as a value. */
export function refuseForbiddenName(bytes: Buffer, { body, documents }: Request): void {
  if (!bytes.includes(forbiddenBytes)) return;
  if ([body, ...documents.map(({ content }) => content)].some(hasForbiddenName)) {
    throw badValue(`a field named ${FORBIDDEN} is not supported`);
  }
}

function hasForbiddenName(value: Value): boolean {
  if (Array.isArray(value)) return value.some(hasForbiddenName);
  return (
    isDocument(value) &&
    Object.keys(value).some(
      (name) => name.split(".").includes(FORBIDDEN) || hasForbiddenName(value[name]),
    )
  );
}
