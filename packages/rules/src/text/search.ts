/** Every search in Quorvex compares folded texts: "izin" finds "İzin formu", and "sian" finds "Siân". */

const ACCENTS = /[\u0300-\u036F]/gu;

/** Unicode takes these for letters of their own, not for a letter with an accent. */
const PLAIN_LETTERS: Readonly<Record<string, string>> = { ı: "i", ł: "l", ø: "o", đ: "d" };

/** Lower case, without accents, and with one letter for i, ı, İ and I. "lukasz" finds "Łukasz". */
export function foldText(text: string): string {
  const withoutAccents = text.toLowerCase().normalize("NFD").replaceAll(ACCENTS, "");
  return withoutAccents.replaceAll(/[ıłøđ]/gu, (letter) => PLAIN_LETTERS[letter] ?? letter);
}

/** True if one of the texts contains what was typed. An empty search is in every text. */
export function containsText(
  texts: string | null | undefined | readonly (string | null | undefined)[],
  search: string,
): boolean {
  const wanted = foldText(search.trim());
  const all = typeof texts === "string" ? [texts] : (texts ?? []);
  return !wanted || all.some((text) => text && foldText(text).includes(wanted));
}
