/** The names of one person, which some files keep in one column or with the title: "SMITH, John (Mr)". */
import type { CellValue } from "./coerce.ts";
import { meaningOf, wordsOf } from "./words.ts";

const TITLE_WORDS = wordsOf("title")
  .map(([word]) => word)
  .join("|");
const TITLE_FIRST = new RegExp(`^(${TITLE_WORDS})(?:\\.\\s*|\\s+)(.+)$`, "iu");
const TITLE_LAST = new RegExp(`^(.+?)[\\s,]+\\(?(${TITLE_WORDS})\\.?\\)?$`, "iu");

/** Degrees, professions and honours that people write behind their names. "Ba" and "Ma" are surnames, too. */
const LETTERS =
  "ACA ACCA ACILEX ACMA ATT BDS BEd BEM BEng BSc BVetMed BVMS BVSc CBE CEng CTA DPhil FCA FCCA FCILEX FRCVS FRICS IEng LLB MAAT MBA MBBS MBChB MBE MCIOB MCIPD MCIPP MCIPS MCSP MEd MIET MRCGP MRCP MRCVS MRICS MRPharmS MSc OBE PGCE PhD QTS RDN RGN RIBA RMN RVN SRN".split(
    " ",
  );
const LETTERS_BEHIND = new RegExp(
  `(?:[\\s,]+(?:${LETTERS.flatMap((letters) => [letters, letters.toUpperCase()]).join("|")}))+$`,
  "u",
);

/** "Robert (Bob)" and "Price (née Low), RVN": HMRC knows him as Robert, and her as Price. */
function withoutRemarks(name: string): string {
  const bare = name.replaceAll(/\s*\([^()]+\)/gu, "").replace(LETTERS_BEHIND, "");
  return bare.trim() || name;
}

/** "Mr John" gives "John" and "Mr". */
export function splitTitle(text: string): { name: string; title?: string } {
  const [, first, after] = TITLE_FIRST.exec(text) ?? [];
  const [, before, last] = TITLE_LAST.exec(text) ?? [];
  const name = after ?? before;
  if (name === undefined) return { name: text };
  return { name, title: String(meaningOf("title", first ?? last ?? "")) };
}

interface Names {
  firstName: string;
  lastName: string;
  title?: string;
}

/** Which name a column without commas begins with. */
export type NameOrder = "firstName" | "lastName";

/** "AHMED" and "McDONALD", but not "JP", which may be two initials. */
const IN_CAPITALS = /^(?:Ma?c|\p{Lu}['’])?\p{Lu}[\p{Lu}'’-]{2,}$/u;
/** Other such letters: "HCPC" is hardly a surname. */
const WITHOUT_VOWELS = /^[B-DF-HJ-NP-TV-XZ]+$/u;
const INITIALS = /^(?:\p{L}\.?|(?:\p{L}\.){2,})$/u;
/** The first word of "van der Berg" and "de Souza". */
const SURNAME_BEGINS =
  /^(?:al|ap|bin|da|de|del|della|den|der|di|dos|du|el|ibn|la|le|mac|st|ten|ter|van|von)\.?$/iu;

function namesAt(words: readonly string[], at: number, order: NameOrder): Names | undefined {
  const [before = "", after = ""] = [words.slice(0, at), words.slice(at)].map((part) =>
    part.join(" "),
  );
  if (!before || !after) return undefined;
  return order === "firstName"
    ? { firstName: before, lastName: after }
    : { firstName: after, lastName: before };
}

/** How many words the surname has at the beginning of the name. */
const surnameLength = (words: readonly string[]) =>
  words.findIndex((word) => !SURNAME_BEGINS.test(word)) + 1;

/** A name that shows its surname: "SMITH, John", "AHMED Sara", "Sara AHMED", "Booth K." and "K. Booth". */
function splitClearName(text: string): Names | undefined {
  const [lastName, firstName, ...more] = text.split(",").map((part) => part.trim());
  if (lastName && firstName && more.length === 0) return { firstName, lastName };
  if (text.includes(",")) return undefined;
  const words = text.trim().split(/\s+/u);
  const isCapital = (word: string) => IN_CAPITALS.test(word);
  const isInitial = (word: string) => INITIALS.test(word);
  const capitals = words.filter(isCapital).length;
  if (capitals > 0 && capitals < words.length) {
    const others = words.length - capitals;
    if (words.slice(0, capitals).every(isCapital)) return namesAt(words, capitals, "lastName");
    const isSurname = others === 1 || !WITHOUT_VOWELS.test(words.at(-1) ?? "");
    if (isSurname && words.slice(others).every(isCapital))
      return namesAt(words, others, "firstName");
  }
  const initials = words.filter(isInitial).length;
  if (initials !== words.length - 1 || initials === 0) return undefined;
  if (!isInitial(words[0] ?? "")) return namesAt(words, 1, "lastName");
  return isInitial(words.at(-1) ?? "") ? undefined : namesAt(words, initials, "firstName");
}

function splitBareName(text: string, order: NameOrder): Names | undefined {
  const clear = splitClearName(text);
  const words = text.trim().split(/\s+/u);
  return (
    clear ?? (words.length === 2 && !text.includes(",") ? namesAt(words, 1, order) : undefined)
  );
}

/**
 * The names in one column: "SMITH, John" or "Mr John Smith". Undefined for longer ones, where only the user knows
 * which words are the surname.
 */
export function splitName(text: string, order: NameOrder = "firstName"): Names | undefined {
  const { name, title } = splitTitle(text.trim());
  const names = splitBareName(withoutRemarks(name), order);
  if (names) return { ...names, ...(title && { title }) };
  // "Kim Sir" is a whole name.
  return splitBareName(text, order);
}

/** Common ones that are hardly ever a surname. */
const FIRST_NAMES = new Set(
  "adam agnieszka aisha alan alison amanda amy andrea andrew angela ann anna anne barbara ben beth bob brian carol caroline catherine charlotte chloe chris christine christopher claire daniel david deborah diane emily emma fatima fiona gareth gary georgia hannah heather helen jack jane janet jennifer jessica joan joanne john joshua judith julie karen kate katie kevin laura liam linda lisa lucy maria mary matthew megan michael michelle mohammed natalie nicola olivia patricia paul peter philip rachel rebecca richard robert ruth samantha sam sandra sarah sharon sophie stephen steven susan tom tracey wendy william zoe".split(
    " ",
  ),
);

/** True for "Mrs Price" and "Tom Evans". Without it, "Baby Room" may be a name, too. */
export function isSurelyName(text: string): boolean {
  const { name, title } = splitTitle(text.trim());
  const words = name.toLowerCase().split(/[\s,]+/u);
  return title !== undefined || words.some((word) => FIRST_NAMES.has(word));
}

/** The order that a name shows by itself, if it does. A title is always followed by the first name. */
export function orderOf(text: string): NameOrder | undefined {
  const { name: written, title } = splitTitle(text.trim());
  const name = withoutRemarks(written);
  const lastName = splitClearName(name)?.lastName;
  if (lastName !== undefined) return name.startsWith(lastName) ? "lastName" : "firstName";
  if (title && !text.trim().startsWith(written)) return "firstName";
  const words = name.toLowerCase().split(/\s+/u);
  const particle = words.findIndex((word) => SURNAME_BEGINS.test(word));
  if (particle >= 0 && words.length > 2) return particle === 0 ? "lastName" : "firstName";
  const [isFirst, isLast] = [words[0], words.at(-1)].map((word = "") => FIRST_NAMES.has(word));
  if (isFirst === isLast) return undefined;
  return isFirst ? "firstName" : "lastName";
}

/**
 * The usual order of a column's names. `example` is one that doesn't show its order, if the others show none or don't
 * agree: only the user knows whether "Lee Grace" is Grace Lee.
 */
export function orderOfNames(names: readonly string[]): { order: NameOrder; example?: string } {
  const bare = names.filter((name) => /\S\s+\S/u.test(name.trim()) && !name.includes(","));
  const orders = bare.map(orderOf);
  const [first, last] = (["firstName", "lastName"] as const).map(
    (order) => orders.filter((one) => one === order).length,
  ) as [number, number];
  const isClear = (first === 0) !== (last === 0);
  const example = isClear ? undefined : bare[orders.indexOf(undefined)];
  return { order: last > first ? "lastName" : "firstName", ...(example && { example }) };
}

/**
 * For a name that `splitName` leaves alone. Only a guess: the preview has to ask about it. If the user types one of the
 * names, the other is the rest.
 */
export function guessNames(
  text: string,
  typed: Partial<Pick<Names, "firstName" | "lastName">> = {},
  order: NameOrder = "firstName",
): Partial<Names> | undefined {
  const { name: written, title } = splitTitle(text.trim());
  const name = withoutRemarks(written);
  const words = name.split(/\s+/u);
  // The other name is missing, or stands in another column.
  if (words.length === 1) return { [order]: name, ...(title && { title }) };
  if (words.length < 3 || name.includes(",")) return undefined;
  const isFirst = order === "firstName";
  const { firstName: first = "", lastName: last = "" } = typed;
  const [before, after] = isFirst ? [first, last] : [last, first];
  const begins = words.findIndex((word, index) => index > 0 && SURNAME_BEGINS.test(word));
  const guessed = begins > 0 && begins < words.length - 1 ? begins : words.length - 1;
  const at =
    (after && name.endsWith(` ${after}`) && words.length - after.split(/\s+/u).length) ||
    (before && name.startsWith(`${before} `) && before.split(/\s+/u).length) ||
    (isFirst ? guessed : surnameLength(words));
  const names = namesAt(words, at, order);
  return names && { ...names, ...(title && { title }) };
}

type Row = Partial<Record<"firstName" | "lastName" | "title", CellValue>>;

/** Moves a title out of the names: HMRC would get the forename "John Mr". */
export function withTitleApart<Values extends Row>(row: Values): Values {
  const values = { ...row };
  for (const key of ["firstName", "lastName"] as const) {
    const { name, title } = splitTitle(String(row[key] ?? ""));
    if (name) values[key] = withoutRemarks(name) as Values[typeof key];
    if (title) values.title ??= title as Values["title"];
  }
  return values;
}
