/** Finds what would let an uploaded stylesheet read files of the server: xsltproc has no option that forbids it. */
import { SaxesParser } from "saxes";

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
export function readsFiles(xslt: string): boolean {
  let found = false;
  const parser = new SaxesParser({ xmlns: true });
  parser.on("error", (error) => {
    throw error;
  });
  parser.on("opentag", ({ uri, local, attributes }) => {
    found ||= (uri === XSLT && LOADS_STYLESHEET.has(local)) || BASE in attributes;
    found ||= Object.values(attributes).some(({ value }) => READS_FILE.test(value));
  });
  parser.write(xslt).close();
  return found;
}
