/**
 * Days and months that an hours file names outside its columns of dates, such as "Week ending 27/09/2026" above the headings.
 * If they lie before the work period, the hours may have been paid already.
 */
import type { ImportCell, ImportDateFormat } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween, toYmd } from "../../calendar/days.ts";
import { monthNamed, weekdayNamed } from "../../calendar/dayWords.ts";
import { addYearsMonths } from "../../calendar/monthSteps.ts";
import { weekdayOf } from "../../calendar/weeks.ts";

const ISO = /\b(\d{4})-(\d{2})-(\d{2})\b/gu;
const NUMBERS = /(?<![\d/.-])(\d{1,2})([/.-])(\d{1,2})\2(\d{4}|\d{2})(?![\d/-])/gu;
/** "W/E 27/09", "we 27-09" and "Fri 30/10", but not "1/2 day" or "Mon 9-5". */
const WITHOUT_YEAR =
  /\b(?:(?:w[/-]?[ecb]|ending|commencing)[\s:.]+(?=\d+[/.-])|(?:beginning|starting|(?:mon|tue|wed|thu|fri|sat|sun)[a-z]*)[\s:.]+(?=\d+[/.]))(\d{1,2})[/.-](\d{1,2})(?![/.\d-])/giu;
/** "27th Sept", "27-Sep-26" and "27 September 2026", but not "Unit C2 December". */
const DAY_AND_MONTH =
  /(?<![\d\p{L}])(\d{1,2})(?:st|nd|rd|th)?(?: of)?[\s-]*(\p{L}{3,})(?:[\s,'’-]*(\d{4}|\d{2}(?![\d:])))?/giu;
const MONTH_AND_YEAR = /(\p{L}{3,})[\s,'’-]*(\d{4}|\d{2})(?!\d)/gu;
/** "April" may be a name, so only these words can stand beside a month without a year. */
const BESIDE_MONTH = new Set(
  "for hour hours hrs month of pay payroll rota sheet staff timesheet timesheets wages".split(" "),
);
export const COMMENCING = /\bw[/-]?[cb]\b|\b(?:commencing|beginning|starting)\b/iu;
const DATE_WORDS = new Set("c commencing e ending nd of rd st th to w wc we week".split(" "));
const WORDS = /\p{L}+/gu;
/** Most texts have no date, and a file can have many. */
const MAY_HAVE_DATE = /\d[-/.]\d|\d[\s-]*\p{L}{2}|\p{L}{3}[\s,'’-]*\d{4}/u;
const HAS_YEAR = /\d{4}|\d[-/.]\d+[-/.]\d|\p{L}[\s'’-]*\d{2}$/u;
/** Without a year, the nearest one is meant. */
const LATEST = 45;
/** Older days are somebody's birthday, or the first day of their employment. */
const OLDEST = 366;
const LONGEST_TEXT = 200;

function dayAt(year: string | number, month: number, date: string | number): Day | null {
  const full = String(year).length === 2 ? `20${year}` : String(year);
  return toYmd(`${full}-${String(month).padStart(2, "0")}-${String(date).padStart(2, "0")}`);
}

function lastOfMonth(year: string | number, month: number): Day | null {
  const first = dayAt(year, month, 1);
  return first && addDays(addYearsMonths(first, 0, 1), -1);
}

function nearest(end: Day, at: (year: number) => Day | null): Day | null {
  const thisYear = Number(end.slice(0, 4));
  const days = [thisYear + 1, thisYear, thisYear - 1].map(at);
  return days.find((day) => day !== null && daysBetween(end, day) <= LATEST) ?? null;
}

function datesIn(text: string, format: ImportDateFormat, end: Day): (Day | null)[] {
  const inOrder = (first = "", second = "") =>
    format === "MM/DD/YYYY"
      ? ([Number(first), second] as const)
      : ([Number(second), first] as const);
  return [
    ...Array.from(text.matchAll(ISO), ([, year = "", month, date = ""]) =>
      dayAt(year, Number(month), date),
    ),
    ...Array.from(text.matchAll(NUMBERS), ([, first, , second, year = ""]) =>
      dayAt(year, ...inOrder(first, second)),
    ),
    ...Array.from(text.matchAll(WITHOUT_YEAR), ([, first, second]) =>
      nearest(end, (year) => dayAt(year, ...inOrder(first, second))),
    ),
    ...Array.from(text.matchAll(DAY_AND_MONTH), ([, date = "", name = "", year]) => {
      const at = (one: number | string) => dayAt(one, monthNamed(name), date);
      return year === undefined ? nearest(end, at) : at(year);
    }),
  ];
}

/** Without a number beside them, "Sub" is an advance, and "Car" no Wednesday. Turkish has "Şub" and "Çar". */
const ENGLISH = /^(?:car|sub)$/iu;

function monthsIn(text: string, end: Day): (Day | null)[] {
  const dated = Array.from(text.matchAll(MONTH_AND_YEAR), ([, name = "", year = ""]) =>
    ENGLISH.test(name) ? null : lastOfMonth(year, monthNamed(name)),
  );
  const words = text.match(WORDS) ?? [];
  const [month = "", ...more] = words.filter((word) => !BESIDE_MONTH.has(word.toLowerCase()));
  const isAlone = more.length === 0 && !/\d/u.test(text) && !ENGLISH.test(month);
  return isAlone && monthNamed(month) > 0
    ? [nearest(end, (year) => lastOfMonth(year, monthNamed(month)))]
    : dated;
}

/** The days that a text names; of a month, and of a week that begins on a day, the last one. */
export function daysIn(text: string, format: ImportDateFormat, end: Day): Day[] {
  const dates = MAY_HAVE_DATE.test(text) ? datesIn(text, format, end) : [];
  const found = dates.filter((day) => day !== null);
  const days = found.length > 0 ? found : monthsIn(text, end).filter((day) => day !== null);
  return COMMENCING.test(text) ? days.map((day) => addDays(day, 6)) : days;
}

/** "2026-08" for "Hours for August" and "Aug 26". Null for a text that names days, or several months. */
export function monthIn(text: string, near: Day): string | null {
  const hasDays = MAY_HAVE_DATE.test(text) && datesIn(text, "DD/MM/YYYY", near).some(Boolean);
  const months = hasDays ? [] : monthsIn(text, near).flatMap((day) => day?.slice(0, 7) ?? []);
  const [month = null, ...others] = new Set(months);
  return others.length === 0 ? month : null;
}

/** False for "From 16 October" and "April 2027" in October's pay: a new salary isn't that of this whole month. */
export function isFromMonth(
  text: string,
  { start, end }: DayRange,
  format: ImportDateFormat,
): boolean {
  const when = text.split(/\bfrom\b/iu).at(-1) ?? "";
  const month = start.slice(0, 7);
  const days = daysIn(when, format, end);
  return monthIn(when, end) === month || days.every((day) => [start, `${month}-01`].includes(day));
}

const TIME_BEHIND = /(?<=\d)[\sT,]+\d{1,2}:\d{2}(?::\d{2})?(?:\s?[ap]m)?$/iu;

/** True for "12/10/2026 09:15", "Mon 12 Oct" and "October 2026", but not for "Sick 12/10/2026" or "17:30". */
export function isOnlyDate(cell: ImportCell | undefined): boolean {
  const text = typeof cell === "string" ? cell.trim().replace(TIME_BEHIND, "") : "";
  if (!/^[\p{L}\d\s/.,–-]{3,40}$/u.test(text) || ENGLISH.test(text)) return false;
  const words = text.match(WORDS) ?? [];
  const isNamed = (word: string) => monthNamed(word) > 0 || weekdayNamed(word) >= 0;
  if (!words.every((word) => DATE_WORDS.has(word.toLowerCase()) || isNamed(word))) return false;
  return words.some(isNamed) || /\d[/.-]\d+[/.-]\d/u.test(text);
}

/** The day of a cell such as "12 Oct", "Mon 12/10" or "12/10", in a column of dates. */
export function dayWithoutYear(
  cell: ImportCell | undefined,
  { end }: DayRange,
  format: ImportDateFormat,
): Day | null {
  if (typeof cell !== "string" || HAS_YEAR.test(cell)) return null;
  const text = /^\d{1,2}[/.]\d{1,2}$/u.test(cell) ? `ending ${cell}` : cell;
  const days = isOnlyDate(text) || text !== cell ? datesIn(text, format, end) : [];
  const [day = null] = days;
  const weekdays = (cell.match(WORDS) ?? []).map(weekdayNamed).filter((weekday) => weekday >= 0);
  const isRight = day !== null && weekdays.every((weekday) => weekday === weekdayOf(day));
  return days.length === 1 && isRight ? day : null;
}

/**
 * Whether a text names days or months, and if so, whether all of them are shortly before the period, or after it. These may
 * say when the file was printed.
 */
export function dateIn(
  cell: ImportCell | undefined,
  { start, end }: DayRange,
  format: ImportDateFormat = "DD/MM/YYYY",
): "before" | "after" | "other" | null {
  if (typeof cell !== "string" || cell.length > LONGEST_TEXT) return null;
  const days = daysIn(cell, format, end);
  if (days.length === 0) return null;
  const isBefore = days.every((day) => day < start && daysBetween(day, start) <= OLDEST);
  if (isBefore) return "before";
  return days.every((day) => day > end) ? "after" : "other";
}
