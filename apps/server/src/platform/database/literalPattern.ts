/**
 * MongoDB refuses a NUL in a pattern, and the `\u` escapes that JavaScript writes for the line and
 * paragraph separators. Both engines understand these forms; a `RegExp` needs the "u" flag for them.
 */
const SPELLED_OUT: Readonly<Record<string, string>> = {
  "\0": String.raw`\x00`,
  "\u2028": String.raw`\p{Zl}`,
  "\u2029": String.raw`\p{Zp}`,
};

/** Escapes text so that it matches only itself in a database pattern. */
export function escapePattern(text: string): string {
  return text.replace(
    /[$()*+.?[\\\]^{|}\0\u2028\u2029]/gu,
    (found) => SPELLED_OUT[found] ?? `\\${found}`,
  );
}
