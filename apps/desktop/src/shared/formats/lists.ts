/** The trimmed, non-empty pieces of a comma-separated text. */
export function splitAtCommas(text: string): string[] {
  return text
    .split(",")
    .map((piece) => piece.trim())
    .filter(Boolean);
}
