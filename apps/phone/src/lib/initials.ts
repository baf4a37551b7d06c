const firstLetters = (words: string[]): string =>
  words
    .slice(0, 2)
    .map((word) => word.charAt(0))
    .join("")
    .toUpperCase();

/** Skips words that don't begin with a letter A to Z: "3D Print Works" gives "PW". */
export const companyInitials = (name = ""): string =>
  firstLetters(name.split(/\s+/u).filter((word) => /^[a-z]/iu.test(word)));

/** Of the first two words, whatever they begin with. For people, and for companies on the employer's screens. */
export const initials = (name = ""): string => firstLetters(name.trim().split(/\s+/u));
