import type { Request } from "../commands/command.ts";
import { badValue } from "../errors.ts";
import { isDocument, type Value } from "../values/value.ts";

/**
 * In JavaScript a field of this name is not a field but what an object inherits from. A document that
 * has one is refused, as is a path through one.
 */
const FORBIDDEN = "__proto__";
const forbiddenBytes = Buffer.from(FORBIDDEN);

/** Looks closer only when the text occurs at all: as a value it's fine. */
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
