/**
 * The pay period that a file names outside its rows: "Week ending 27/12/2026" above the headings, "w/c 7 Dec" in them, or a sheet
 * "December".
 */
import type { ImportCells, ImportFrequency } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "../../calendar/days.ts";
import { addYearsMonths } from "../../calendar/monthSteps.ts";
import { periodRange, WEEKS_IN_PERIOD } from "../../calendar/payPeriods.ts";
import { isDayHeading, isWeekHeading } from "../words/dayHeadings.ts";
import { checkPeriod, periodFrom } from "./importPeriod.ts";
import { COMMENCING, daysIn, monthIn } from "../words/olderDates.ts";
import { LONGEST_ARREARS_DAYS, WEEK_OF_DAY } from "./titleIssue.ts";

export interface FileTexts {
  /** The rows above the headings. */
  above: readonly ImportCells[];
  headers: readonly string[];
  /** The sheet's name, then the file's own. */
  names: readonly (string | null)[];
}

export interface PaidPeriod {
  payDate: Day;
  freq: ImportFrequency;
  /** 1 if the clerk has chosen the previous pay period. */
  arrears: 0 | 1;
}

/** Before the first or the last day of some weeks. */
const LASTING = new RegExp(
  String.raw`\b(?:(?<week>${WEEK_OF_DAY})|(?:(?<count>\d+) ?(?:weeks|wks)|fortnight|period) (?:ended|ending|to|until))\b`,
  "iu",
);
const MONTH_ENDING = /\b(?:month|period) (?:ended|ending|to|until)\b/iu;
/** "From 19/10 to 25/10", "W/C 19/10, W/E 25/10" and "19/10 - 25/10", but not the end of a week beside its payday. */
const FROM_TO =
  /\b(?:begin\w*|commenc\w*|from|start\w*|to|until|w[/-]?[cb])\b|(?:\s-\s|–\s?|\d\s)(?:(?:mon|tue|wed|thu|fri|sat|sun)[a-z]*\s)?\d/iu;

function weeksNamed(text: string, freq: ImportFrequency): number {
  const { week, count } = LASTING.exec(text)?.groups ?? {};
  if (week !== undefined) return 1;
  return Number(count ?? (LASTING.test(text) ? (WEEKS_IN_PERIOD[freq] ?? 0) : 0));
}

/** "19-25 Oct" and "19th to 25th October". */
const DAYS_OF_MONTH =
  /\b(\d{1,2})(?:st|nd|rd|th)?\s?(?:-|–|to)\s?(\d{1,2}(?:st|nd|rd|th)?(?: of)?\s(\p{L}{3,}))/iu;

/** The days of "Week ending 27/12/2026", "4 weeks to 27 December" and "From 21/12 to 27/12". Other days may be when it was printed. */
function daysNamed(text: string, { payDate, freq }: PaidPeriod): DayRange[] {
  const written = text.replace(DAYS_OF_MONTH, "$1 $3 to $2");
  // Otherwise `daysIn` gives the last day of a week that begins on a day.
  const days = daysIn(written.replace(COMMENCING, "ending"), "DD/MM/YYYY", payDate);
  const [first, last, ...others] = [...new Set(days)].toSorted();
  if (first === undefined || others.length > 0) return [];
  if (last !== undefined) return FROM_TO.test(written) ? [{ start: first, end: last }] : [];
  const more = 7 * weeksNamed(text, freq) - 1;
  if (more < 0) {
    const start = addYearsMonths(addDays(first, 1), 0, -1);
    return freq === "M1" && MONTH_ENDING.test(text) ? [{ start, end: first }] : [];
  }
  return COMMENCING.test(text)
    ? [{ start: first, end: addDays(first, more) }]
    : [{ start: addDays(first, -more), end: first }];
}

/** "August", but not in "Payroll 28 August": that may be the payday. */
const LAST_WORD = /(?<!\p{L}|\d(?:st|nd|rd|th)?(?: of)?[\s-]*)\p{L}+$/u;

/** The month of "Hours for August 2026" and "Payroll report August". */
function monthOf(text: string, { payDate }: PaidPeriod): DayRange[] {
  const lastWord = LAST_WORD.exec(text.trim())?.[0] ?? "";
  const month = monthIn(text, payDate) ?? monthIn(lastWord, payDate);
  const period = month === null ? null : periodFrom(`${month}-01`, "M1");
  return period ? [period] : [];
}

function headingDays(header: string, payment: PaidPeriod): DayRange[] {
  if (isWeekHeading(header)) return daysNamed(header, payment);
  const [day, ...others] = isDayHeading(header)
    ? daysIn(header, "DD/MM/YYYY", payment.payDate)
    : [];
  return day === undefined || others.length > 0 ? [] : [{ start: day, end: day }];
}

const lengthOf = ({ start, end }: DayRange) => daysBetween(start, end) + 1;

/** The one period that has these days. A rota can leave out the weekend, and the weeks of a month can begin before it. */
function periodWith(parts: readonly DayRange[], freq: ImportFrequency): DayRange | undefined {
  const start = parts.map((part) => part.start).toSorted()[0];
  const end = parts
    .map((part) => part.end)
    .toSorted()
    .at(-1);
  if (start === undefined || end === undefined) return undefined;
  const days = { start, end };
  if (checkPeriod({ ...days, freq }) === null) return days;
  const isMonth = freq === "M1";
  const middle = addDays(start, Math.floor(daysBetween(start, end) / 2));
  const period = periodFrom(isMonth ? `${middle.slice(0, 7)}-01` : start, freq);
  if (!period || lengthOf(days) * 2 <= lengthOf(period)) return undefined;
  const outside = isMonth ? 6 : 0;
  const isWithin = start >= addDays(period.start, -outside) && end <= addDays(period.end, outside);
  return isWithin ? period : undefined;
}

/** Not for a period that is still to come, nor for one so long ago that its hours have been paid. */
function isPaidOn(period: DayRange, { payDate, freq, arrears }: PaidPeriod): boolean {
  const current = periodRange(payDate, freq);
  const paid = arrears ? periodRange(addDays(current.start, -1), freq) : current;
  // On 4 January, "January" is the month of the payday, and not of the hours.
  const middle = addDays(paid.start, Math.floor(daysBetween(paid.start, paid.end) / 2));
  const longest = Math.min(LONGEST_ARREARS_DAYS, 2 * lengthOf(period));
  return (
    period.start <= payDate && period.start <= middle && daysBetween(period.end, payDate) <= longest
  );
}

/** Undefined if the file names none, or more than one. A month can be that of the payday, so `hasMonths` says if it counts. */
export function namedPeriod(
  { above, headers, names }: FileTexts,
  payment: PaidPeriod,
  hasMonths: boolean,
): DayRange | undefined {
  const lines = above.map((cells) => cells.filter((cell) => cell !== null).join(" "));
  // "From" and "To" can stand below each other.
  const pairs = lines.slice(1).map((line, index) => `${lines[index]} ${line}`);
  const daysOf = (texts: readonly string[]) => texts.flatMap((text) => daysNamed(text, payment));
  const monthsOf = (texts: readonly string[]) =>
    hasMonths && payment.freq === "M1" ? texts.flatMap((text) => monthOf(text, payment)) : [];
  const sources = [
    daysOf(lines),
    daysOf(pairs),
    monthsOf(lines),
    headers.flatMap((header) => headingDays(header, payment)),
    ...names.flatMap((name) => [daysOf([name ?? ""]), monthsOf([name ?? ""])]),
  ];
  return sources
    .map((parts) => periodWith(parts, payment.freq))
    .find((period) => period && isPaidOn(period, payment));
}
