/**
 * Estimates, in one pass, the size and depth of the tree that the parser would build. Some inputs of a
 * few kilobytes take the parser seconds, so they are refused before parsing.
 */

export const MAX_HTML_CHARS = 10 * 1024 * 1024;
/** Start tags, comments, doctypes and processing instructions together. */
export const MAX_TAGS = 200_000;
export const MAX_ATTRS = 100;
/** The deepest nesting of elements. */
export const MAX_DEPTH = 256;

const words = (text: string): ReadonlySet<string> => new Set(text.split(" "));

const VOID = words(
  "area base basefont bgsound br col embed frame hr img input keygen link meta param source track wbr",
);
/** Elements whose content is parsed as text, even when it looks like markup. */
const RAW_TEXT = words(
  "iframe noembed noframes noscript plaintext script style textarea title xmp",
);
/** Elements whose start tag implicitly closes an open parent with the same name. */
const ENDS_ITS_LIKE = words(
  "a button caption colgroup dd dt h1 h2 h3 h4 h5 h6 li nobr optgroup option p rp rt tbody td tfoot th thead tr",
);
const INTEGRATION_POINTS = words("foreignobject desc title annotation-xml");
/** HTML elements whose start tag ends the surrounding SVG or MathML. */
const BREAKS_OUT = words(
  "b big blockquote body br center code dd div dl dt em embed h1 h2 h3 h4 h5 h6 head hr i img li listing menu meta nobr ol p pre ruby s small span strike strong sub sup table tt u ul var",
);

function isBlank(code: number): boolean {
  return code === 32 || code === 9 || code === 10 || code === 12 || code === 13;
}

function isLetter(code: number): boolean {
  const lower = code | 32;
  return lower >= 97 && lower <= 122;
}

const SLASH = 47;
const EQUALS = 61;
const TAG_END = 62;

type Test = (code: number) => boolean;
const isBlankOrSlash: Test = (code) => isBlank(code) || code === SLASH;
const endsName: Test = (code) => isBlankOrSlash(code) || code === TAG_END;
const endsAttributeName: Test = (code) => endsName(code) || code === EQUALS;
const endsPlainValue: Test = (code) => isBlank(code) || code === TAG_END;

function skipWhile(html: string, from: number, test: Test): number {
  let at = from;
  while (at < html.length && test(html.charCodeAt(at))) at += 1;
  return at;
}

function skipUntil(html: string, from: number, test: Test): number {
  let at = from;
  while (at < html.length && !test(html.charCodeAt(at))) at += 1;
  return at;
}

/** The index of the next occurrence, or the input's length when there is none. */
function find(html: string, text: string, from: number): number {
  const at = html.indexOf(text, from);
  return at < 0 ? html.length : at;
}

/** The index after an attribute's value; `from` when it has no value. */
function skipValue(html: string, from: number): number {
  const sign = skipWhile(html, from, isBlank);
  if (html.charCodeAt(sign) !== EQUALS) return from;
  const value = skipWhile(html, sign + 1, isBlank);
  const quote = html[value];
  return quote === '"' || quote === "'"
    ? find(html, quote, value + 1) + 1
    : skipUntil(html, value, endsPlainValue);
}

interface Tag {
  name: string;
  attributes: number;
  selfCloses: boolean;
  /** The index of the tag's ">", or the input's length when it is missing. */
  end: number;
}

/** Stops reading as soon as the tag has more than `MAX_ATTRS` attributes. */
function readTag(html: string, nameAt: number): Tag {
  const nameEnd = skipUntil(html, nameAt, endsName);
  const name = html.slice(nameAt, nameEnd).toLowerCase();
  let attributes = 0;
  let at = nameEnd;
  for (;;) {
    const gap = at;
    at = skipWhile(html, gap, isBlankOrSlash);
    if (at >= html.length || html.charCodeAt(at) === TAG_END || attributes > MAX_ATTRS) {
      const selfCloses = at > gap && html.charCodeAt(at - 1) === SLASH;
      return { name, attributes, selfCloses, end: Math.min(at, html.length) };
    }
    attributes += 1;
    at = skipValue(html, skipUntil(html, at + 1, endsAttributeName));
  }
}

/** The end index of the comment, doctype or processing instruction that starts at `at`. */
function endOfMarkup(html: string, at: number): number {
  if (!html.startsWith("<!--", at)) return find(html, ">", at);
  if (html.startsWith(">", at + 4) || html.startsWith("->", at + 4)) return at + 4;
  const end = /--!?>/gu;
  end.lastIndex = at + 4;
  return end.exec(html)?.index ?? html.length;
}

/** The index of the end tag that closes a raw-text element. */
function endOfRawText(html: string, name: string, from: number): number {
  if (name === "plaintext") return html.length;
  const endTag = new RegExp(`</${name}[\\t\\n\\f\\r />]`, "gi");
  endTag.lastIndex = from;
  return endTag.exec(html)?.index ?? html.length;
}

class OpenElements {
  /** The stack of open elements. `inForeign` is true when an element's content is SVG or MathML. */
  readonly #open: { name: string; inForeign: boolean }[] = [];

  get depth(): number {
    return this.#open.length;
  }

  get inForeign(): boolean {
    return this.#open.at(-1)?.inForeign ?? false;
  }

  start({ name, selfCloses }: Tag): void {
    while (this.inForeign && BREAKS_OUT.has(name)) this.#open.pop();
    const isPicture = name === "svg" || name === "math";
    if (this.inForeign || isPicture) {
      const inForeign = isPicture || !INTEGRATION_POINTS.has(name);
      if (!selfCloses) this.#open.push({ name, inForeign });
      return;
    }
    if (ENDS_ITS_LIKE.has(name) && this.#open.at(-1)?.name === name) this.#open.pop();
    if (!VOID.has(name)) this.#open.push({ name, inForeign: false });
  }

  end({ name }: Tag): void {
    if (this.#open.at(-1)?.name === name) this.#open.pop();
    else if (name === "svg" || name === "math") this.#endPicture(name);
  }

  #endPicture(name: string): void {
    const from = this.#open.findLastIndex(
      (element) => element.name === name || INTEGRATION_POINTS.has(element.name),
    );
    if (this.#open[from]?.name === name) this.#open.length = from;
  }
}

export function tooComplex(html: string): boolean {
  if (html.length > MAX_HTML_CHARS) return true;
  const open = new OpenElements();
  let tags = 0;
  for (let at = find(html, "<", 0); at < html.length; at = find(html, "<", at)) {
    const sign = html[at + 1];
    const isEndTag = sign === "/";
    const nameAt = isEndTag ? at + 2 : at + 1;
    if (sign === "!" || sign === "?") {
      tags += 1;
      at = endOfMarkup(html, at);
    } else if (!isLetter(html.charCodeAt(nameAt))) {
      at = isEndTag ? find(html, ">", at) : at + 1;
    } else {
      const tag = readTag(html, nameAt);
      if (tag.attributes > MAX_ATTRS) return true;
      at = tag.end;
      if (isEndTag) open.end(tag);
      else {
        tags += 1;
        if (!open.inForeign && RAW_TEXT.has(tag.name)) at = endOfRawText(html, tag.name, at);
        else open.start(tag);
      }
    }
    if (tags > MAX_TAGS || open.depth > MAX_DEPTH) return true;
  }
  return false;
}
