/** Writing XML as text: each function gives a finished piece, and empty text stands for nothing. */

const ENTITIES: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&apos;",
};

/** Characters that no XML can hold, however they are written: they would make the whole message unreadable. */
const NOT_IN_XML = /[^\t\n\r\u0020-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu;
/** None of HMRC's character sets has it, so the schema check names the field at fault. */
const UNREADABLE = "\uFFFD";

/** A value as the text of an element or attribute; nothing for none. */
export function xmlEscape(value: unknown): string {
  if (typeof value !== "string" && typeof value !== "number") return "";
  return String(value)
    .replace(NOT_IN_XML, UNREADABLE)
    .replace(/[&<>"']/gu, (mark) => ENTITIES[mark] ?? mark);
}

/** A value to write: anything but nothing and empty text, so 0 is one. */
export function isGiven<T>(value: T): value is NonNullable<T> {
  return value !== undefined && value !== null && value !== "";
}

export type Attributes = Readonly<Record<string, string | undefined>>;

/** An element around finished XML; an attribute without a value is left out. */
export function element(name: string, content: string, attributes: Attributes = {}): string {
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
