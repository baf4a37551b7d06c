/**
 * Converts text to the characters that RTI messages allow: Öztürk is reported as Ozturk, while the record
 * keeps the original. Names and lines are never truncated; validation reports those that are too long.
 */
import {
  CHARSET_G,
  CONTACT_SURNAME_SET,
  fitTo,
  HEADER_LINE_SET,
  HEADER_STRING_SET,
  NAME_SET,
} from "./characterSets.ts";
import { collapseSpaces, textOf } from "./fieldText.ts";

/**
 * Characters that Unicode normalisation doesn't reduce to a base letter. Includes the acute accent typed as
 * an apostrophe, which normalisation would turn into a space.
 */
const SPECIAL: Readonly<Record<string, string>> = {
  ß: "ss",
  ẞ: "SS",
  æ: "ae",
  Æ: "AE",
  œ: "oe",
  Œ: "OE",
  ø: "o",
  Ø: "O",
  ł: "l",
  Ł: "L",
  ı: "i",
  İ: "I",
  đ: "d",
  Đ: "D",
  þ: "th",
  Þ: "Th",
  ð: "d",
  Ð: "D",
  ħ: "h",
  Ħ: "H",
  "´": "'",
};
const SPECIAL_LETTERS = new RegExp(`[${Object.keys(SPECIAL).join("")}]`, "gu");
const MAX_INITIALS = 5;
const MAX_PHONE = 35;

/** Accents and typographic marks reduced to ASCII; other characters stay for the sets to filter. */
export function toAscii(text: unknown): string {
  return textOf(text)
    .replace(SPECIAL_LETTERS, (letter) => SPECIAL[letter] ?? letter)
    .normalize("NFKD")
    .replace(/[\u0300-\u036F]/gu, "")
    .replace(/[\u2018\u2019\u0060\u02BC]/gu, "'")
    .replace(/[\u2010-\u2014]/gu, "-");
}

/** An employee's forename or surname; empty when no letter is left. */
export function rtiName(text: unknown): string {
  return fitTo(NAME_SET, toAscii(text)).replace(/^[^A-Za-z]+/u, "");
}

export function rtiInitials(...names: unknown[]): string {
  return names
    .map((name) => rtiName(name).charAt(0))
    .join("")
    .slice(0, MAX_INITIALS);
}

/** An address line of the agent or the principal. */
export function rtiLine(text: unknown): string {
  return fitTo(HEADER_LINE_SET, toAscii(text));
}

function withoutLast(mark: string, text: string): string {
  const at = text.lastIndexOf(mark);
  return at === -1 ? text : text.slice(0, at) + text.slice(at + 1);
}

/**
 * An employee's address line. It must start with a letter or a digit, so a leading bracket or quote is
 * removed, together with its closing counterpart.
 */
export function rtiEmpLine(text: unknown): string {
  const line = fitTo(CHARSET_G, toAscii(text).replaceAll("#", "No "));
  const start = line.search(/[A-Za-z0-9]/u);
  if (start === -1) return "";
  const cut = line.slice(0, start);
  let rest = line.slice(start);
  if (cut.includes("(")) rest = rest.replace(")", "");
  for (const quote of ["'", '"']) {
    if (cut.includes(quote)) rest = withoutLast(quote, rest);
  }
  return collapseSpaces(rest);
}

/** A contact's forename must be a single word, so only the first is kept. */
export function rtiContactFore(text: unknown): string {
  return rtiName(text).split(" ")[0] ?? "";
}

export function rtiContactSur(text: unknown): string {
  return fitTo(CONTACT_SURNAME_SET, toAscii(text));
}

/** A telephone number in its national form, without an extension; empty when it holds no digit. */
export function rtiPhone(text: unknown): string {
  const number = collapseSpaces(textOf(text))
    .replace(/ ?(?:ext\.?|extension|x) ?\d+$/iu, "")
    .replace(/^(?:\+|00) ?44 ?(?:\(0\) ?)?/u, "0")
    .replace(/[^\d()\s-]/gu, "");
  return /\d/u.test(number) ? collapseSpaces(number).slice(0, MAX_PHONE).trim() : "";
}

/** The account holder or building society reference of an EPS, cut only when a length is given. */
export function rtiAccountText(text: unknown, max?: number): string {
  return fitTo(HEADER_STRING_SET, toAscii(text)).slice(0, max).trim();
}
