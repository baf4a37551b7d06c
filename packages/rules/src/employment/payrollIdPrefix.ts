/** The prefix that a company's payroll IDs get from its name. */

const NO_LETTERS = "EMP";

/** Removes diacritics from Latin letters: ğ becomes g and ı becomes i. Other characters are unchanged. */
export function toBaseLetters(text: string): string {
  return text
    .normalize("NFD")
    .replace(/(\p{Script=Latin})\p{M}+/gu, "$1")
    .normalize("NFC")
    .replaceAll("ı", "i");
}

/** The initials of a name of three words or more, otherwise its first letters. */
export function derivePrefix(companyName: string, letters = 3): string {
  const length = letters === 2 ? 2 : 3;
  const words = toBaseLetters(companyName)
    .split(/\s+/u)
    .map((word) => word.replace(/[^A-Za-z]/gu, ""))
    .filter(Boolean);
  const [first = ""] = words;
  const initials = words.map((word) => word.charAt(0)).join("");
  const spelled = first.length >= length ? first : words.join("");
  const prefix = words.length >= 3 ? initials : spelled;
  return prefix.slice(0, length).toUpperCase() || NO_LETTERS;
}
