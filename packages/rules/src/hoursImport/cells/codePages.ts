/**
 * Which Windows code page a text was saved in. Computers in Western Europe, Poland and Turkey write different letters with
 * the same bytes: "Paweł" of a Polish one would be read as "Pawe³". A file doesn't say where it comes from, so its words
 * decide.
 */

export const CODE_PAGES = ["windows-1252", "windows-1254", "windows-1250"] as const;
export type CodePage = (typeof CODE_PAGES)[number];

/** Letters, and the symbols that are letters in another code page. */
const WORD = /[a-zÀ-ÖØ-öø-ÿŒœŠšŽžŸ\x8D\x8F\x9D£¥¯¹²³¼¾¿]+/giu;
const MOST_WORDS = 20_000;

/** The final letter of Czech names such as Novotný. Anywhere else it is a Turkish ı. */
const FINAL_Y = String.raw`(?<=[hklnrtv])ý$`;
/** Most other Icelandic letters would pass for Turkish ones. */
const ICELANDIC = String.raw`^\p{L}+(?:sson|dóttir)$`;
const POUND = String.raw`^£(?!u[ck])`;

/** Words as the languages of each code page have them. The pound sign comes before amounts and units: "£pa". */
const LIKELY: Record<CodePage, RegExp> = {
  "windows-1252": new RegExp(
    String.raw`^(?:[a-zàáâãäåçèéêëìíîïòóôõöøùúûüÿßšž]|ñ(?=[aeiouáéíóú])|æ(?!$)|œ(?=[eiu])|${FINAL_Y}|${POUND}|(?<=^k?m)[²³]$)+$|${ICELANDIC}`,
    "iu",
  ),
  "windows-1254": new RegExp(
    String.raw`^(?:[a-zçöüâîûışİ]|(?<=[aeıioöuü])ğ|${POUND}|(?<=^k?m)[²³]$)+$`,
    "iu",
  ),
  "windows-1250": new RegExp(
    String.raw`^(?:[a-ząćęńóśźżáčďéěíňřšťúůžőűöüäôľĺŕëçâăđß]|(?<=[aeiouyąęó])ł|ł(?=[aeiouyąęó])|${FINAL_Y})+$`,
    "iu",
  ),
};

/** `texts` holds the file as each code page reads it. Without a reason for another, it is that of Western Europe. */
export function likelyCodePage(texts: Readonly<Record<CodePage, string>>): CodePage {
  const counts: Record<CodePage, number> = {
    "windows-1252": 0,
    "windows-1254": 0,
    "windows-1250": 0,
  };
  let words = 0;
  for (const { 0: word, index } of texts["windows-1252"].matchAll(WORD)) {
    if (/^[a-z]+$/iu.test(word)) continue;
    for (const page of CODE_PAGES) {
      // Each byte is one character in all of them.
      if (LIKELY[page].test(texts[page].slice(index, index + word.length))) counts[page] += 1;
    }
    words += 1;
    if (words === MOST_WORDS) break;
  }
  const most = Math.max(...Object.values(counts));
  return CODE_PAGES.find((page) => counts[page] === most) ?? "windows-1252";
}
