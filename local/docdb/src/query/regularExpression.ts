import type { BSONRegExp } from "bson";
import { badValue, DatabaseError } from "../errors.ts";

const MAX_PATTERN_BYTES = 32_764;

/**
 * Converts a BSON regular expression (pattern and option letters) to a JavaScript `RegExp`. The options `i`,
 * `m` and `s` mean the same in both; `x` (free spacing) isn't supported.
 */
export function regularExpression({
  pattern,
  options,
}: Pick<BSONRegExp, "pattern" | "options">): RegExp {
  if (/[^imsu]/.test(options)) {
    throw new DatabaseError(51108, `invalid flag in regex options: ${options}`);
  }
  if (pattern.includes("\0")) {
    throw badValue("Regular expression cannot contain an embedded null byte");
  }
  if (Buffer.byteLength(pattern) > MAX_PATTERN_BYTES) {
    throw badValue("Regular expression is too long");
  }
  const flags = options.replaceAll("u", "");
  const source = withAsciiBlanks(withJavaScriptEscapes(pattern));
  try {
    return new RegExp(source, `${flags}u`);
  } catch {
    // Unicode mode refuses needless escapes such as "\-", which are fine without it.
  }
  try {
    return new RegExp(source, flags);
  } catch (error) {
    throw new DatabaseError(51091, `Regular expression is invalid: ${String(error)}`);
  }
}

/** MongoDB's engine (PCRE2) writes a code point as `\x{2028}`, and refuses JavaScript's `\u` escapes. */
function withJavaScriptEscapes(pattern: string): string {
  return pattern.replaceAll(/\\(?:x\{([\da-f]{1,5})\}|.)/gisu, (escape, hex?: string) => {
    if (escape.toLowerCase() === "\\u") {
      throw new DatabaseError(51091, `Regular expression is invalid: ${escape} is not supported`);
    }
    if (hex === undefined) return escape;
    const code = Number.parseInt(hex, 16);
    return code < 0x80 ? `\\x${code.toString(16).padStart(2, "0")}` : String.fromCodePoint(code);
  });
}

const ASCII_BLANKS = String.raw`\t-\r `;

/** In a query `\s` matches only ASCII whitespace; in JavaScript it also matches no-break and other spaces. */
function withAsciiBlanks(pattern: string): string {
  let isInClass = false;
  return pattern.replaceAll(/\\.|[[\]]/gsu, (part) => {
    if (part === "[" || part === "]") isInClass = part === "[";
    if (part === String.raw`\s`) return isInClass ? ASCII_BLANKS : `[${ASCII_BLANKS}]`;
    return part === String.raw`\S` && !isInClass ? `[^${ASCII_BLANKS}]` : part;
  });
}
