/** The names of one person, which some files keep in one column or with the title: "SMITH, John (Mr)". */
import type { CellValue } from "./coerce.ts";
import { meaningOf, wordsOf } from "./words.ts";

const TITLE_WORDS = wordsOf("title")
  .map(([word]) => word)
  .join("|");
const TITLE_FIRST = new RegExp(`^(${TITLE_WORDS})(?:\\.\\s*|\\s+)(.+)$`, "iu");
const TITLE_LAST = new RegExp(`^(.+?)[\\s,]+\\(?(${TITLE_WORDS})\\.?\\)?$`, "iu");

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

function splitBareName(text: string): Names | undefined {
  const [lastName, firstName, ...more] = text.split(",").map((part) => part.trim());
  if (lastName && firstName && more.length === 0) return { firstName, lastName };
  const [first, last, ...others] = text.trim().split(/\s+/u);
  const isSimple = first && last && others.length === 0 && !text.includes(",");
  return isSimple ? { firstName: first, lastName: last } : undefined;
}

/**
 * The names in one column: "SMITH, John" or "Mr John Smith". Undefined for longer ones, where only the user knows
 * which words are the surname.
 */
export function splitName(text: string): Names | undefined {
  const { name, title } = splitTitle(text.trim());
  const names = splitBareName(name);
  if (names) return { ...names, ...(title && { title }) };
  // "Kim Sir" is a whole name.
  return splitBareName(text);
}

/** The first word of "van der Berg" and "de Souza". */
const SURNAME_BEGINS =
  /^(?:al|ap|bin|da|de|del|della|den|der|di|dos|du|el|ibn|la|le|mac|st|ten|ter|van|von)\.?$/iu;

/**
 * For a name that `splitName` leaves alone. Only a guess: the preview has to ask about it. If the user types one of the
 * names, the other is the rest.
 */
export function guessNames(
  text: string,
  typed: Partial<Pick<Names, "firstName" | "lastName">> = {},
): Names | undefined {
  const { name, title } = splitTitle(text.trim());
  const words = name.split(/\s+/u);
  if (words.length < 3 || name.includes(",")) return undefined;
  const { firstName: first = "", lastName: last = "" } = typed;
  const begins = words.findIndex((word, index) => index > 0 && SURNAME_BEGINS.test(word));
  const at =
    (last && name.endsWith(` ${last}`) && words.length - last.split(/\s+/u).length) ||
    (first && name.startsWith(`${first} `) && first.split(/\s+/u).length) ||
    (begins > 0 && begins < words.length - 1 && begins) ||
    words.length - 1;
  const [firstName, lastName] = [words.slice(0, at), words.slice(at)].map((part) => part.join(" "));
  return firstName && lastName ? { firstName, lastName, ...(title && { title }) } : undefined;
}

type Row = Partial<Record<"firstName" | "lastName" | "title", CellValue>>;

/** "Robert (Bob)": HMRC knows him as Robert. */
const NICKNAME = /^(.*\p{L}.*?)\s*\([^()]+\)$/u;

/** Moves a title out of the names: HMRC would get the forename "John Mr". */
export function withTitleApart<Values extends Row>(row: Values): Values {
  const values = { ...row };
  for (const key of ["firstName", "lastName"] as const) {
    const { name, title } = splitTitle(String(row[key] ?? ""));
    if (!title) continue;
    values[key] = name as Values[typeof key];
    values.title ??= title as Values["title"];
  }
  const [, firstName] = NICKNAME.exec(String(values.firstName ?? "")) ?? [];
  return firstName ? { ...values, firstName } : values;
}
