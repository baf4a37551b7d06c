/** The database's side of `foldText`: a pattern that finds what a client's own filter finds. */
import { foldText } from "@quorvex/rules/text/search";
import { escapePattern } from "./literalPattern.ts";

/** MongoDB compiles a pattern to at most 64 KB, and one letter can take 220 bytes of them. */
export const MAX_SEARCH_LENGTH = 200;

/** The main and the admin API answer it with 400. The mobile API cuts the text instead. */
export class SearchTooLong extends Error {}

const ACCENTS = "\u0300-\u036F";

/** Latin, Greek and Cyrillic letters, then rarer Latin ones, such as the Welsh and the Vietnamese. */
const ACCENTED_LETTERS = [
  [0xc0, 0x24f],
  [0x386, 0x4ff],
  [0x1e00, 0x1eff],
] as const;

/** The letters that fold to another one, by that one. Capitals are left out: the pattern ignores case. */
const SAME_LETTERS = new Map<string, string>();
for (const [first, last] of ACCENTED_LETTERS) {
  for (let code = first; code <= last; code += 1) {
    const letter = String.fromCodePoint(code);
    const folded = foldText(letter);
    const lower = letter.toLowerCase();
    // "İ" has no single small letter, so ignoring case doesn't cover it.
    const isCapital = lower !== letter && lower.length === 1;
    if (folded !== letter && folded.length === 1 && !isCapital) {
      SAME_LETTERS.set(folded, (SAME_LETTERS.get(folded) ?? "") + letter);
    }
  }
}

/** An accent can also be stored as a character of its own, after the letter. */
function letterPattern(letter: string): string {
  const folded = foldText(letter);
  if (folded === "") return "";
  if (!/^\p{L}$/u.test(folded)) return escapePattern(letter);
  return `[${folded}${SAME_LETTERS.get(folded) ?? ""}][${ACCENTS}]*`;
}

function refuseLong(text: string): void {
  if (text.length > MAX_SEARCH_LENGTH) throw new SearchTooLong("the search is too long");
}

/** Matches a field that contains this text. Throws `SearchTooLong`. */
export function containing(text: string): { $regex: string; $options: string } {
  refuseLong(text);
  const $regex = Array.from(text.normalize("NFC"), letterPattern).join("");
  return { $regex, $options: "i" };
}

/** So that a pasted text doesn't become a hundred patterns a field. The other words are ignored. */
const MOST_WORDS = 8;

/**
 * Matches records that have every word of this text in one of the fields, so that "Ann Baker" finds Ann Baker. Throws
 * `SearchTooLong`.
 */
export function containingWords(text: string, fields: readonly string[]) {
  refuseLong(text);
  const words = text.split(/ +/u).filter(Boolean).slice(0, MOST_WORDS);
  if (words.length === 0) return {};
  return {
    $and: words.map((word) => {
      const pattern = containing(word);
      return { $or: fields.map((field) => ({ [field]: pattern })) };
    }),
  };
}
