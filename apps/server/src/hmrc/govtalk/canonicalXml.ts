/** Canonical XML 1.0, inclusive and without comments (W3C, 15 March 2001), of a whole document element. */
import { type SaxesAttributeNS, SaxesParser } from "saxes";

const TEXT: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  "\r": "&#xD;",
};
const ATTRIBUTE: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  '"': "&quot;",
  "\t": "&#x9;",
  "\n": "&#xA;",
  "\r": "&#xD;",
};

function escapeText(text: string): string {
  return text.replace(/[&<>\r]/g, (mark) => TEXT[mark] ?? mark);
}

function attributeXml(name: string, value: string): string {
  return ` ${name}="${value.replace(/[&<"\t\n\r]/g, (mark) => ATTRIBUTE[mark] ?? mark)}"`;
}

/** By code point, as the Recommendation has it; JavaScript compares by UTF-16 unit. */
function compare(a: string, b: string): number {
  return Buffer.compare(Buffer.from(a), Buffer.from(b));
}

type Namespaces = Readonly<Record<string, string>>;
type Attributes = Readonly<Record<string, SaxesAttributeNS>>;

/** A fast path: almost all elements have no declarations or attributes, and this halves the run time. */
function isEmpty(record: object): boolean {
  for (const _ in record) return false;
  return true;
}

/** The declarations that differ from the outer scope, the default one ("") first. `xml` is never declared. */
function namespacesXml(declared: Namespaces, outer: Namespaces): string {
  if (isEmpty(declared)) return "";
  return Object.entries(declared)
    .filter(([prefix, uri]) => prefix !== "xml" && uri !== (outer[prefix] ?? ""))
    .toSorted(([a], [b]) => compare(a, b))
    .map(([prefix, uri]) => attributeXml(prefix === "" ? "xmlns" : `xmlns:${prefix}`, uri))
    .join("");
}

/** By namespace, then by name; those without a namespace come first. */
function attributesXml(attributes: Attributes): string {
  if (isEmpty(attributes)) return "";
  return Object.values(attributes)
    .filter(({ prefix, name }) => prefix !== "xmlns" && name !== "xmlns")
    .toSorted((a, b) => compare(a.uri, b.uri) || compare(a.local, b.local))
    .map(({ name, value }) => attributeXml(name, value))
    .join("");
}

/** Throws for malformed XML. Never reads a DTD. */
export function canonicalXml(text: string): string {
  let written = "";
  const scopes: Namespaces[] = [{}];
  const isInside = () => scopes.length > 1;
  const write = (characters: string): void => {
    if (isInside()) written += escapeText(characters);
  };

  const parser = new SaxesParser({ xmlns: true });
  parser.on("error", (error) => {
    throw error;
  });
  parser.on("doctype", () => {
    throw new Error("a document type is not allowed");
  });
  parser.on("opentag", ({ name, ns, attributes }) => {
    const outer = scopes.at(-1) ?? {};
    written += `<${name}${namespacesXml(ns, outer)}${attributesXml(attributes)}>`;
    scopes.push(isEmpty(ns) ? outer : { ...outer, ...ns });
  });
  parser.on("closetag", ({ name }) => {
    written += `</${name}>`;
    scopes.pop();
  });
  parser.on("text", write);
  parser.on("cdata", write);
  parser.on("processinginstruction", ({ target, body }) => {
    if (isInside()) written += body === "" ? `<?${target}?>` : `<?${target} ${body}?>`;
  });
  parser.write(text).close();
  return written;
}
