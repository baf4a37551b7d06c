import type { BSONRegExp } from "bson";
import { DatabaseError } from "../errors.ts";

/**
 * A regular expression as the wire carries it (pattern and option letters), for JavaScript. Of the
 * options, `i`, `m` and `s` mean the same in both; `x` (free spacing) isn't supported.
 */
export function regularExpression({
  pattern,
  options,
}: Pick<BSONRegExp, "pattern" | "options">): RegExp {
  if (/[^imsu]/.test(options)) {
    throw new DatabaseError(51108, `invalid flag in regex options: ${options}`);
  }
  const flags = options.replaceAll("u", "");
  const source = withAsciiBlanks(pattern);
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

const ASCII_BLANKS = String.raw`\t-\r `;

/** On the wire `\s` means the blanks of ASCII; in JavaScript also those that don't break a line, and others. */
function withAsciiBlanks(pattern: string): string {
  let isInClass = false;
  return pattern.replaceAll(/\\.|[[\]]/gsu, (part) => {
    if (part === "[" || part === "]") isInClass = part === "[";
    if (part === String.raw`\s`) return isInClass ? ASCII_BLANKS : `[${ASCII_BLANKS}]`;
    return part === String.raw`\S` && !isInClass ? `[^${ASCII_BLANKS}]` : part;
  });
}
