/** Finds what would let an uploaded file read others of the server: the tools have no option that forbids it. */
import { SaxesParser, type SaxesTagNS } from "saxes";

const XSD = "http://www.w3.org/2001/XMLSchema";
const LOADS_SCHEMA = new Set(["include", "import", "redefine"]);
const XSLT = "http://www.w3.org/1999/XSL/Transform";
const LOADS_STYLESHEET = new Set(["include", "import"]);
/** `document('')` is the stylesheet itself, unless this attribute or a second argument names another file. */
const BASE = "xml:base";
/**
 * `document()`, except `document('')`, and the extension functions that run XPath made at run time, where the
 * same call could hide.
 */
const READS_FILE =
  /(?<![\w.-])document\s*\((?!\s*(?:''|"")\s*\))|:\s*(?:evaluate|eval|expression|map)\s*\(/u;

/** Throws if the text isn't well-formed XML. */
function hasElement(xml: string, matches: (tag: SaxesTagNS) => boolean): boolean {
  let found = false;
  const parser = new SaxesParser({ xmlns: true });
  parser.on("error", (error) => {
    throw error;
  });
  parser.on("opentag", (tag) => {
    found ||= matches(tag);
  });
  parser.write(xml).close();
  return found;
}

/** An import without a location only names a namespace. Throws if the text isn't well-formed XML. */
export function schemaReadsFiles(xsd: string): boolean {
  return hasElement(
    xsd,
    ({ uri, local, attributes }) =>
      uri === XSD && LOADS_SCHEMA.has(local) && "schemaLocation" in attributes,
  );
}

/**
 * Throws if the text isn't well-formed XML. For a stylesheet that names another one in a processing instruction,
 * xsltproc runs that one instead.
 */
export function stylesheetReadsFiles(xslt: string): boolean {
  if (xslt.includes("<?xml-stylesheet")) return true;
  return hasElement(
    xslt,
    ({ uri, local, attributes }) =>
      (uri === XSLT && LOADS_STYLESHEET.has(local)) ||
      BASE in attributes ||
      Object.values(attributes).some(({ value }) => READS_FILE.test(value)),
  );
}
