/** What a heading says of its hours, such as "O/T x1.5" or "Hols". */
import type { ImportKind, ImportMultiplier } from "@quorvex/contracts/hoursImport";
import { withDecimals } from "./cellValues.ts";

const KINDS: readonly (readonly [ImportKind, RegExp])[] = [
  ["overtime", /\bo[/. ]?t\d?\b|\bover-?\s?time\b|\bfazla mesai/iu],
  ["holiday", /\bhols?\b|\bholidays?\b|\bannual leave\b|\ba\/l\b|\bizin\b/iu],
  ["sick", /\bsick(?:ness)?\b|\bssp\b|\bhastal/iu],
  ["commission", /\bcomm(?:ission)?s?\b|\bkomisyon/iu],
];
const TIMES = /(?:\bx|[×*@])\s?(\d(?:\.\d+)?)(?![\d.])|\b(\d(?:\.\d+)?)\s?(?:x\b|×)/iu;
/** "O/T 1.5", but not "OT 2", which may be the second column of overtime. */
const OVERTIME_TIMES = /\b(?:o[/. ]?t|over-?\s?time)\s\(?([1-3]\.\d+)\)?$/iu;
const WORDS: readonly (readonly [RegExp, ImportMultiplier])[] = [
  [/\btime (?:and|&|\+) a? ?quarter\b/iu, 1.25],
  [/\btime (?:and|&|\+) a? ?third\b/iu, "4/3"],
  [/\btime\s?(?:and|&|\+)\s?a? ?half\b|\bt(?:ime)?\s?(?:and|&|\+)?\s?(?:½|1\/2)/iu, 1.5],
  [/\b(?:double|dbl|dt)\b/iu, 2],
  [/\b(?:triple|treble)\b/iu, 3],
];

/** "+25%", "33% extra" and "150%". Of "25%" alone nobody knows whether it is added. */
const PERCENT = /(\+|\bplus\b)?\s?\b(\d{1,3}(?:\.\d+)?)\s?%\s?(extra|more|on top)?/iu;

function timesInPercent(heading: string): number {
  const [, before, percent, after] = PERCENT.exec(heading) ?? [];
  const isAdded = before !== undefined || after !== undefined;
  return (Number(percent) + (isAdded ? 100 : 0)) / 100;
}

export function namedMultiplier(heading: string): ImportMultiplier | undefined {
  const written = withDecimals(heading.trim());
  const [, after, before] = TIMES.exec(written) ?? OVERTIME_TIMES.exec(written) ?? [];
  const times = Number(after ?? before ?? timesInPercent(heading));
  if (times >= 1 && times <= 5) return times;
  return WORDS.find(([words]) => words.test(heading))?.[1];
}

const RATE = /(?:[@£]|\bat )\s?£?\s?(\d{1,3}(?:\.\d{1,2})?)(?![\d.]|\s?[x×%])/iu;
/** In pounds. Anything less is a multiplier. */
const LOWEST_RATE = 5;

/** In pence: what "Nights @ 15.50" pays an hour. */
export function namedRate(heading: string): number | null {
  const rate = Number(RATE.exec(heading)?.[1]);
  return rate >= LOWEST_RATE ? Math.round(rate * 100) : null;
}

export const BANK_HOLIDAY = /\b(?:bank|public) hol(?:iday)?s?\b|\bb[/. ]?(?:h|hols?|holidays?)\b/iu;
const WORKED = /\bwork(?:ed|ing)?\b/iu;
const LEAVE = /\b(?:leave|not worked|off|taken)\b/iu;

/** True for "Bank holiday": only the user knows whether somebody has worked on it. */
export function isKindUnclear(heading: string): boolean {
  return BANK_HOLIDAY.test(heading) && !WORKED.test(heading) && !LEAVE.test(heading);
}

export function namedKind(heading: string): ImportKind | undefined {
  const [kind] = KINDS.find(([, words]) => words.test(heading)) ?? [];
  const isWorked = WORKED.test(heading) && !LEAVE.test(heading);
  if (kind !== undefined && !(kind === "holiday" && isWorked)) return kind;
  const times = namedMultiplier(heading);
  return times === undefined || times === 1 ? undefined : "overtime";
}

/** True if the text names the kind, perhaps among others. */
export function names(text: string, kind: ImportKind | undefined): boolean {
  return KINDS.some(([named, words]) => named === kind && words.test(text));
}

const MONEY =
  /\b(?:allowances?|amount|bonus(?:es)?|comm(?:ission)?s?|cost|expenses|fares|gbp|gratuit\w*|pay|tips|tronc|value|wages)\b/iu;

/** True for "Holiday pay" and "Overtime value": the numbers may be pounds. */
export function namesMoney(heading: string): boolean {
  return MONEY.test(heading) && !/\bh(?:ou)?rs?\b/iu.test(heading);
}
