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

/** A word without its English ending: "quits", "quitting" and "quit" all give "quit". */
export const rootOf = (word: string): string =>
  word
    .replace(/(?<=[a-z]{3})ies$/u, "y")
    .replace(/(?<=\w{3})(?<!s)s$/u, "")
    .replace(/(?<=[a-z]{2})([bdgmnprt])\1(?:ing|ed)$/u, "$1")
    .replace(/^([a-z][aeiou][b-df-hj-np-tvz])(?:ing|ed)$/u, "$1e")
    .replace(/(?<=[a-z]{3})(?:ing|(?<!e)ed)$/u, "")
    // "Leave" and "leaving", but not "care" and "car".
    .replace(/(?<=[a-z]{4})e$/u, "");

/** The roots of a text's words. Single letters are what "don't" and "e-mail" leave over. */
export const rootsOf = (text: string): string[] =>
  text
    .split(" ")
    .filter((word) => word.length >= 2)
    .map(rootOf);

/** Turkish endings, and a word that is still being typed: one root begins with the other. */
const BEGINNING = 0.7;

/** 1 for the same root, 0 for different ones. */
export function likeness(a: string, b: string): number {
  if (a === b) return 1;
  const [short, long] = a.length < b.length ? [a, b] : [b, a];
  return short.length >= 4 && long.startsWith(short) ? BEGINNING : 0;
}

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
