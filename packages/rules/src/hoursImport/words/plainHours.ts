/**
 * Headings of hours that everybody pays at the usual rate. Whatever else a heading says, such as "Nights", "T½" or "Maternity",
 * may mean other pay, and a list of all that can stand there would never be complete.
 */
import { monthNamed, weekdayNamed } from "../../calendar/dayWords.ts";
import { foldText } from "../../text/search.ts";
import { saysHours, withoutLetter } from "../cells/headers.ts";
import {
  BANK_HOLIDAY,
  isKindUnclear,
  namedKind,
  namedMultiplier,
  namedRate,
  namesMoney,
  NOT_NOW,
  OTHER_TIMES,
  withoutKind,
} from "./namedKind.ts";

const PLAIN = new Set(
  "actual, admin, all, and, approved, agreed, am, at, authorised, basic, be, beginning, c, calisilan, calisma, chargeable, claimed, clocked, commencing, contract, contracted, core, day, days, decimal, duration, e, employee, ending, excl, excluding, flat, for, full, gross, h, hour, hourly, hours, hr, hrs, hh, hhmm, in, incl, including, induction, logged, mins, minutes, mm, month, monthly, nd, net, no, normal, number, of, ordinary, overall, paid, pay, payable, period, plain, pm, prep, rd, reg, regular, rounded, saat, saati, saatler, saatleri, shift, single, st, staff, standard, std, sum, taught, teaching, th, the, this, time, timesheet, to, toplam, tot, total, totals, training, w, wb, wc, we, week, weekday, weekdays, weekly, weeks, which, wk, wkd, wkly, work, worked, working, x".split(
    ", ",
  ),
);
/** "1.5" and "2" are multipliers, and "30/10" is a day. */
const MULTIPLIER = /^\W*\d(?:[.,]\d+)?\W*$/u;
export const BREAKS =
  /\b(?:after|excl?\w*\.?|incl?\w*\.?|less|minus|net of|with|without) (?:paid |unpaid )?(?:breaks?|lunch\w*|meals?)\b/gu;
/** "Rate 2" isn't the usual one. */
const USUAL_RATE = /\b(?:basic|flat|normal|ordinary|plain|standard|std) rate\b/gu;
const FRACTION = /[½¼⅓]|\b1\/[234]\b/u;
const SATURDAY = 6;

/** `isRota` is true if the file has a column for each day: only then are Saturdays like other days. */
export function isPlainHours(heading: string, isRota = false): boolean {
  if (MULTIPLIER.test(heading) || FRACTION.test(heading)) return false;
  // A second column "Hours" may have other ones, but a second "Mon" is the next week's.
  const own = withoutLetter(heading);
  if (own !== heading) return isRota && weekdayNamed(own) >= 0;
  const words =
    foldText(heading)
      .replaceAll(BREAKS, "hours")
      .replaceAll(USUAL_RATE, "hours")
      .replace(BANK_HOLIDAY, "")
      .match(/\p{L}+/gu) ?? [];
  // "H" may be a holiday.
  if (words.length === 1 && words[0]?.length === 1) return false;
  return words.every((word) => {
    const weekday = weekdayNamed(word);
    const isWeekend = weekday === 0 || weekday === SATURDAY;
    return PLAIN.has(word) || monthNamed(word) > 0 || (weekday >= 0 && (isRota || !isWeekend));
  });
}

/** True for "Basic", which can also be a salary: its numbers tell. */
export function mayBeHours(heading: string): boolean {
  return isPlainHours(heading) && !namesMoney(heading);
}

/** "OT 2" is double time, or the second column of overtime, and both are hours. */
const hasNumber = (heading: string) =>
  /\d/u.test(heading) || namedMultiplier(heading) !== undefined;

/** True for "Night hrs @ 14.10": the price says how they are paid. */
export function isPricedHours(heading: string): boolean {
  return saysHours(heading) && namedRate(heading) !== null;
}

/**
 * True for "Overtime hours", "Holiday hrs taken" and "O/T 1.5", but not for "Holiday hours left", nor for "Holiday", which may be
 * days. "Early starts (hrs at time and a half)" says how they are paid, whatever they are.
 */
export function isNamedHours(heading: string): boolean {
  const kind = namedKind(heading);
  const isMultiplied = saysHours(heading) && namedMultiplier(heading) !== undefined;
  if (isMultiplied && kind === "overtime" && !NOT_NOW.test(heading)) return true;
  if (kind === undefined && isPricedHours(heading)) return true;
  if (kind === undefined || kind === "commission" || isKindUnclear(heading)) return false;
  const isCounted = saysHours(heading) || (kind === "overtime" && hasNumber(heading));
  // "Sunday x2" says how Sundays are paid.
  const hasMultiplier = namedMultiplier(heading) !== undefined;
  const rest = `${withoutKind(heading.replace(BANK_HOLIDAY, "")).replace(/\btaken\b/iu, "")} hours`;
  return isCounted && !namesMoney(heading) && isPlainHours(rest, hasMultiplier);
}

const OTHER_HOURS = new RegExp(`\\b(?:additional|extra|${OTHER_TIMES})\\b`, "iu");

/** True for "Sat hrs" and "Extra hours": only the clerk knows whether these are paid at the usual rate. */
export function mayBePaidMore(heading: string): boolean {
  const rest = heading.replace(BANK_HOLIDAY, "").replace(OTHER_HOURS, "");
  const isOther = rest !== heading && saysHours(heading);
  return isOther && !namesMoney(heading) && namedKind(rest) === undefined && isPlainHours(rest);
}
