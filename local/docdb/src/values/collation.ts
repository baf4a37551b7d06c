import { DatabaseError } from "../errors.ts";
import { asDocument } from "./fields.ts";
import { toDouble, isNumber } from "./numbers.ts";
import { type Document, isDocument, type Value } from "./value.ts";

/**
 * The only collation that this server knows: `{ locale: "en", strength: 2 }` takes upper and lower case for the same
 * letters, and ignores invisible characters.
 */
export function ignoresCase(collation: Value): boolean {
  if (collation === undefined) return false;
  const { locale, strength, ...others } = asDocument("collation", collation);
  const isKnown = locale === "en" && isNumber(strength) && toDouble(strength) === 2;
  if (isKnown && Object.keys(others).length === 0) return true;
  throw new DatabaseError("BadValue", "only the collation { locale: 'en', strength: 2 } is known");
}

/** The same value, with every text in the form that equals all others which this collation doesn't tell apart. */
export function withoutCase(value: Document): Document;
export function withoutCase(value: Value): Value;
export function withoutCase(value: Value): Value {
  if (typeof value === "string") {
    return value
      .normalize("NFD")
      .toLowerCase()
      .replaceAll(/\p{Cf}|\p{Cc}/gu, "");
  }
  if (Array.isArray(value)) return value.map((item) => withoutCase(item));
  if (!isDocument(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, withoutCase(item)]));
}
