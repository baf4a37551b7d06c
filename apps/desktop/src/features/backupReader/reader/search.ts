/** The searches that the reader's guesses are made of. Each is linear in the length of the text. */

/** Gives the values found in a text, left to right and without overlap. */
export type Search = (text: string) => string[];

export const NUMBER = String.raw`[\d.,]+`;
export const TWO_WORDS = "[a-z]{2,} +[a-z]{2,}";
export const DOMAIN = /@([a-z\d.-]+\.[a-z]{2,})/giu;

/** The pattern's group if it has one, else the whole match. */
export function matches(pattern: RegExp): Search {
  return (text) => Array.from(text.matchAll(pattern), (match) => (match[1] ?? match[0]).trim());
}

/** What follows a keyword and its colons or spaces, in any case and also inside a longer word. */
export function after(keyword: string, value: string): Search {
  return matches(new RegExp(`${keyword}[: ]+(?![: ])(${value})`, "giu"));
}

export function afterEach(keywords: string[], value: string): Search[] {
  return keywords.map((keyword) => after(keyword, value));
}

export function searchAll(text: string, searches: Search[], minLength = 1): string[] {
  return searches.flatMap((search) => search(text)).filter(({ length }) => length >= minLength);
}

const LOCAL_PART_CHARACTER = /[\w.%+-]/u;

/** Starts from each domain and looks back: matching forwards would rescan a long run of letters from every letter. */
export const emailAddresses: Search = (text) => {
  const found: string[] = [];
  let floor = 0;
  for (const { index, 0: domain } of text.matchAll(DOMAIN)) {
    let start = index;
    while (start > floor && LOCAL_PART_CHARACTER.test(text.charAt(start - 1))) start--;
    if (start === index) continue;
    floor = index + domain.length;
    found.push(text.slice(start, floor));
  }
  return found;
};

const LONGEST_NAME = 51;

/** Names that end in a suffix such as "Ltd". Skips ahead to each suffix, as the pattern is slow on plain text. */
export function namesEndingIn(suffix: string): Search {
  return (text) => {
    const ending = new RegExp(` ${suffix}`, "giu");
    const name = new RegExp(`[a-z][a-z &.,]{5,${LONGEST_NAME - 1}} +${suffix}`, "giu");
    const found: string[] = [];
    for (let end = ending.exec(text); end; end = ending.exec(text)) {
      name.lastIndex = Math.max(name.lastIndex, end.index - LONGEST_NAME);
      const match = name.exec(text);
      if (!match) break;
      found.push(match[0]);
      ending.lastIndex = name.lastIndex;
    }
    return found;
  };
}
