/** A person's gender, title and passport number in the forms that the FPS takes. */
import { CHARSET_G, fits } from "./characterSets.ts";
import { collapseSpaces, textOf } from "./fieldText.ts";
import { toAscii } from "./rtiText.ts";

const GENDERS: ReadonlyMap<string, "male" | "female"> = new Map([
  ["m", "male"],
  ["male", "male"],
  ["erkek", "male"],
  ["f", "female"],
  ["female", "female"],
  ["kadin", "female"],
]);
/** Each title with the words that files use for it. */
export const TITLE_WORDS: readonly (readonly [title: string, words: string])[] = [
  ["Mr", "mr mister"],
  ["Mrs", "mrs"],
  ["Miss", "miss"],
  ["Ms", "ms"],
  ["Mx", "mx"],
  ["Dr", "dr doctor"],
  ["Prof", "prof professor"],
  ["Rev", "rev revd reverend"],
  ["Sir", "sir"],
];
const TITLES: ReadonlyMap<string, string> = new Map(
  TITLE_WORDS.map(([title]) => [title.toLowerCase(), title]),
);
const TITLE = /^[A-Za-z][A-Za-z '-]{0,34}$/u;
const MAX_PASSPORT = 35;

export function normaliseGender(value: unknown): "male" | "female" | null {
  return GENDERS.get(toAscii(value).trim().toLowerCase()) ?? null;
}

/** The usual titles in their own spelling, others as typed; null for what is no title. */
export function normaliseTitle(value: unknown): string | null {
  const title = collapseSpaces(textOf(value)).replace(/\.$/u, "");
  if (!TITLE.test(title)) return null;
  return TITLES.get(title.toLowerCase()) ?? title;
}

export function isValidPassport(value: unknown): boolean {
  const number = textOf(value);
  return number !== "" && number.length <= MAX_PASSPORT && fits(CHARSET_G, number);
}
