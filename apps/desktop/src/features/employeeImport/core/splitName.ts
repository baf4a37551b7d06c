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

type Row = Partial<Record<"firstName" | "lastName" | "title", CellValue>>;

/** Moves a title out of the names: HMRC would get the forename "John Mr". */
export function withTitleApart<Values extends Row>(row: Values): Values {
  const values = { ...row };
  for (const key of ["firstName", "lastName"] as const) {
    const { name, title } = splitTitle(String(row[key] ?? ""));
    if (!title) continue;
    values[key] = name as Values[typeof key];
    values.title ??= title as Values["title"];
  }
  return values;
}
