/** Names and postcodes that tell an address in the UK, or in a Crown dependency, from one abroad. */
import { collapseSpaces, textOf, withoutSpaces } from "./fieldText.ts";
import { toAscii } from "./rtiText.ts";

/** Never a foreign country to HMRC; the Turkish names as `toAscii` leaves them. */
const UK_NAMES: ReadonlySet<string> = new Set([
  "uk",
  "u.k.",
  "gb",
  "g.b.",
  "united kingdom",
  "great britain",
  "britain",
  "england",
  "scotland",
  "wales",
  "northern ireland",
  "birlesik krallik",
  "ingiltere",
  "iskocya",
  "galler",
  "kuzey irlanda",
  "jersey",
  "guernsey",
  "alderney",
  "sark",
  "herm",
  "channel islands",
  "isle of man",
  "manx",
]);
const CROWN_DEPENDENCY =
  / (?:(?:je|gy|im)\d|(?:jersey|guernsey|alderney|sark|herm|isle of man|channel islands) )/u;

function plainText(text: unknown): string {
  return collapseSpaces(toAscii(text).toLowerCase());
}

export function isUkCountryName(text: unknown): boolean {
  const name = plainText(text);
  return UK_NAMES.has(name) || UK_NAMES.has(name.replace(/^the /u, ""));
}

export function isCrownDependencyPostcode(text: unknown): boolean {
  return /^(?:JE|GY|IM)\d/u.test(withoutSpaces(textOf(text)).toUpperCase());
}

/** Such an address has no UK postcode to send, so a missing one is no problem. */
export function isCrownDependencyAddress(fullAddress: unknown, city: unknown): boolean {
  const words = plainText(`${textOf(fullAddress)} ${textOf(city)}`).replace(/[^a-z0-9]+/gu, " ");
  return CROWN_DEPENDENCY.test(` ${words} `);
}
