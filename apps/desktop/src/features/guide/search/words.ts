/** Folding and comparing of words, for English and Turkish alike. */

/** Lower case, without accents or punctuation: "İŞ", "iş" and "IS" all give "is". */
export function normalise(text: string): string {
  return text
    .toLocaleLowerCase("tr")
    .normalize("NFD")
    .replaceAll(/[\u0300-\u036F]/gu, "")
    .replaceAll("ı", "i")
    .replaceAll(/[’'"“”()…,.;:!?<>/\s-]+/gu, " ")
    .trim();
}

export const stripTags = (text: string): string => text.replaceAll(/<[^>]*>/gu, " ");

/** Leaves out the endings "-s" and "-ing": "quits" and "quitting" both give "quit". */
export const withoutEndings = (text: string): string =>
  text.replaceAll(/(?<=[a-z]{2})(?:([bdgmnprt])\1ing|(?<=[a-z]{3})(?:ing|s))\b/gu, "$1");

/** A short phrase counts only as whole words, so that "ni" doesn't match "night". */
export function has(text: string, phrase: string): boolean {
  return phrase.length >= 4 ? text.includes(phrase) : ` ${text} `.includes(` ${phrase} `);
}

/** Optimal string alignment distance. Returns `max + 1` as soon as the distance must exceed `max`. */
export function distance(a: string, b: string, max: number): number {
  if (Math.abs(a.length - b.length) > max) return max + 1;
  let twoAbove: number[] = [];
  let above = Array.from({ length: b.length + 1 }, (_, column) => column);
  const at = (row: number[], column: number) => row[column] ?? Infinity;
  for (let i = 1; i <= a.length; i++) {
    const row = [i];
    for (let j = 1; j <= b.length; j++) {
      const isSwap = i > 1 && j > 1 && a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1];
      row[j] = Math.min(
        at(above, j) + 1,
        at(row, j - 1) + 1,
        at(above, j - 1) + (a[i - 1] === b[j - 1] ? 0 : 1),
        isSwap ? at(twoAbove, j - 2) + 1 : Infinity,
      );
    }
    if (b.length > 0 && Math.min(...row.slice(1)) > max) return max + 1;
    [twoAbove, above] = [above, row];
  }
  return at(above, b.length);
}
