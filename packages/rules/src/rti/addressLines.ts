/** Packing the parts of an address into the lines that an RTI message has room for. */

/** Characters in one line, and in a foreign country's name. */
export const MAX_LINE = 35;
export const MAX_LINES = 4;

/** Each part joins the line before it, after a comma, while both fit; a longer part stays a line of its own. */
export function packLines(parts: readonly string[]): string[] {
  const lines: string[] = [];
  for (const part of parts) {
    const joined = `${lines.at(-1)}, ${part}`;
    if (lines.length > 0 && joined.length <= MAX_LINE) lines[lines.length - 1] = joined;
    else lines.push(part);
  }
  return lines;
}
