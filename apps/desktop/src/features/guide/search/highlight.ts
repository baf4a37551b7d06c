/*
 * Splits a text into marked and unmarked pieces for a search query. It searches a folded copy of
 * the text and marks the same positions in the original, so both must have equal length.
 */
import { COMMON_WORDS } from "./commonWords.ts";
import type { Expansion } from "./search.ts";
import { normalise, rootOf } from "./words.ts";

export interface Piece {
  text: string;
  hit: boolean;
}

/** Cuts a text into pieces, marking the words that begin with a term of the query, but not each "the". */
export function highlightParts(text: string, query: Expansion | undefined): Piece[] {
  const letters = text.split("");
  const folded = letters.map((letter) => normalise(letter) || " ").join("");
  // A letter that folds to several characters would shift every later mark, so such a text comes
  // back whole and unmarked.
  if (!query || folded.length !== text.length) return [{ text, hit: false }];

  const hits = letters.map(() => false);
  for (const term of new Set([...query.words, ...query.synonyms])) {
    // This also stops an empty term, with which the loop below would never advance.
    if (term.length < 2 || COMMON_WORDS.has(rootOf(term))) continue;
    for (let at = folded.indexOf(term); at >= 0; at = folded.indexOf(term, at + term.length)) {
      if (at === 0 || folded[at - 1] === " ") hits.fill(true, at, at + term.length);
    }
  }

  const pieces: Piece[] = [];
  for (const [at, letter] of letters.entries()) {
    const [last, hit] = [pieces.at(-1), hits[at] === true];
    if (last?.hit === hit) last.text += letter;
    else pieces.push({ text: letter, hit });
  }
  return pieces;
}
