/** Builds XML as text. Each function returns a complete fragment, or empty text to omit it. */

const ENTITIES: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&apos;",
};

/** Characters that XML forbids even when escaped: they would make the whole message unparsable. */
const NOT_IN_XML = /[^\t\n\r\u0020-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu;
/**
 * The replacement character. It is in none of HMRC's character sets, so schema validation names the field.
 */
const UNREADABLE = "\uFFFD";

/** Escapes a value for an element or attribute. Anything but a string or number gives empty text. */
export function xmlEscape(value: unknown): string {
  if (typeof value !== "string" && typeof value !== "number") return "";
  return String(value)
    .replace(NOT_IN_XML, UNREADABLE)
    .replace(/[&<>"']/gu, (mark) => ENTITIES[mark] ?? mark);
}

/** False only for undefined, null and empty text; true for 0. */
export function isGiven<T>(value: T): value is NonNullable<T> {
  return value !== undefined && value !== null && value !== "";
}

export type Attributes = Readonly<Record<string, string | undefined>>;

/** Wraps `content`, which must already be XML. Undefined attributes are omitted. */
export function element(name: string, content: string, attributes?: Attributes): string {
  if (!attributes) return `<${name}>${content}</${name}>`;
  const written = Object.entries(attributes)
    .filter(([, value]) => value !== undefined)
    .map(([attribute, value]) => ` ${attribute}="${xmlEscape(value)}"`);
  return `<${name}${written.join("")}>${content}</${name}>`;
}

export function textElement(name: string, value: unknown, attributes?: Attributes): string {
  return element(name, xmlEscape(value), attributes);
}

/** The element with its text, or nothing where there is no value. */
export function optionalText(name: string, value: unknown, attributes?: Attributes): string {
  return isGiven(value) ? textElement(name, value, attributes) : "";
}
