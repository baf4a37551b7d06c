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
  try {
    return new RegExp(pattern, `${flags}u`);
  } catch {
    // Unicode mode refuses needless escapes such as "\-", which are fine without it.
  }
  try {
    return new RegExp(pattern, flags);
  } catch (error) {
    throw new DatabaseError(51091, `Regular expression is invalid: ${String(error)}`);
  }
}
