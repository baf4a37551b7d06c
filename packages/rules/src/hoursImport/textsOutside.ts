/**
 * What stands above and below the table, such as "Sunday is paid double" or the title "Overtime October". Most of it is the name
 * of the company and the month, so only words that can change the pay count, unless the headings have them, too.
 */
import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import { foldText } from "../text/search.ts";
import { refuses } from "./harmlessColumns.ts";
import { EXTRA_PAY, namedKind, namedMultiplier } from "./namedKind.ts";
import { BREAKS, isPlainHours } from "./plainHours.ts";
import { shortText } from "./unreadColumns.ts";

const CHANGES_PAY = new RegExp(
  `£\\s?\\d|\\d\\s?%|\\b(?:${EXTRA_PAY}|a\\/l|advance|annual leave|backdated|bank hol\\w*|deduct\\w*|double|except|excl\\w*|extra|hol(?:iday)?s?|inc(?:l\\w*)?|increase\\w*|leavers?|maternity|minus|rates?(?=.*\\d)|o\\/t|overtime|owed|plus|premium|rise|sick\\w*|ssp|time and (?:a )?(?:half|quarter|third)|treble|triple|unpaid|weekends?|fazla mesai|izin\\w*)\\b`,
  "gu",
);
/** "Total cost: £5,600" adds up the table. */
const TOTAL = /^(?:(?:grand )?totals?|average)\b[^£]*£[\d,. ]+/iu;
const UNPAID_BREAKS = /\bunpaid (?:breaks?|lunch\w*|meals?)/gu;
/** "Care Plus Ltd" and "Holiday Lodge" only have such a word in their names. */
const SENTENCE =
  /£\s?\d|\d\.\d\d|\d\s?(?:%|h(?:ou)?rs?\b)|\b(?:add|are|gets?|ha[sv]e?|includes?|is|off|pay|paid|was|were|will|worked)\b/u;
const LISTS =
  /\b(?:an?|at|claims?|each|forms?|list(?:esi)?|log|register|reports?|sheets?|summary|taken)\b/gu;
const COMPANY = / (?:limited|llp|ltd|plc)\.?$/u;
/** "H = holiday, S = sick" explains the cells. */
const LEGEND = /^\W*\p{L}{1,3}\s?=/u;
const MOST_TEXTS = 12;

interface Known {
  headers: readonly string[];
  companyName: string | undefined;
}

/** True for a text that can change the pay, unless a heading says as much. */
function changesPay(text: string, { headers, companyName = "" }: Known): boolean {
  const known = foldText(headers.join(" ")).replaceAll(BREAKS, "");
  const kinds = new Set(headers.map(namedKind));
  // "Double" says more than that there is overtime.
  const isKnown = (word: string) =>
    known.includes(word) ||
    (namedMultiplier(word) === undefined && kinds.has(namedKind(word) ?? "ignore"));
  const plain = foldText(text)
    .replace(foldText(companyName).replace(COMPANY, ""), "")
    .replace(TOTAL, "")
    .replaceAll(BREAKS, "")
    .replaceAll(UNPAID_BREAKS, "");
  if (LEGEND.test(plain)) return false;
  const isTitle = isPlainHours(plain.replaceAll(CHANGES_PAY, "").replaceAll(LISTS, ""), true);
  const said = plain.match(CHANGES_PAY) ?? [];
  return ((isTitle || SENTENCE.test(plain)) && !said.every(isKnown)) || refuses(plain, "");
}

/** True for "Overtime at time and a half": `remarksOutside` tells everybody, unless a heading says it. */
export function saysHowOften(text: string): boolean {
  const known = { headers: ["Overtime"], companyName: undefined };
  return namedMultiplier(text) !== undefined && changesPay(text, known);
}

export function remarksOutside(texts: readonly string[], known: Known): ImportIssue | undefined {
  const words = new Map(
    texts.filter((text) => changesPay(text, known)).map((text) => [text.toLowerCase(), text]),
  );
  const quoted = Array.from(words.values(), (text) => `“${shortText(text)}”`);
  const params = { words: quoted.slice(0, MOST_TEXTS), isOutside: true };
  return words.size > 0 ? { code: "REMARK", level: "warning", params } : undefined;
}
