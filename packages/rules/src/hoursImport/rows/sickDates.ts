/** The days on which somebody was ill, in columns such as "Sick from" and "Sick to", or in a note beside one sick day. */
import type { ColumnMapping, ImportCell, ImportCells } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "../../calendar/days.ts";
import { weekdayNamed } from "../../calendar/dayWords.ts";
import { workingDaysBetween } from "../../calendar/workingDays.ts";
import { kindOfAbsence, saysAbsence } from "./absenceColumn.ts";
import { isBlank, parseDate, parseNumber, UNREADABLE } from "../cells/cellValues.ts";
import type { EmployeeSums } from "../people/employeeSums.ts";
import { isDayHeading } from "../words/dayHeadings.ts";
import { normHeader } from "../cells/headers.ts";
import { namedKind, saysSickTime } from "../words/namedKind.ts";
import { dayWithoutYear } from "../words/olderDates.ts";
import { concernsPay } from "../beside/rowNotes.ts";
import { absenceIn } from "../beside/unreadCells.ts";

const SICKNESS = /\b(?:sick(?:ness)?|ssp)\b/u;
const ABSENCE = "(?:off )?(?:sick(?:ness)?|ssp|absen(?:ce|t))(?: (?:absence|leave))?";
const FIRST_DAY = new RegExp(
  `^(?:${ABSENCE} )?from$|^${ABSENCE} start(?:ed)?(?: date)?$|^first (?:day|date) (?:off|(?:of )?${ABSENCE})$`,
  "u",
);
const LAST_DAY = new RegExp(
  `^(?:${ABSENCE} )?(?:to|until)$|^${ABSENCE} end(?:ed)?(?: date)?$|^last (?:day|date) (?:off|(?:of )?${ABSENCE})$`,
  "u",
);
/** "Back at work" and "Return date": the sickness ended on the day before. */
const BACK = /^(?:back|date returned|return(?:ed)?)(?: (?:at|to))?(?: work)?(?: (?:date|on))?$/u;
const NOTED_DAY = /^(?:off )?(?:sick|ill) (?:on )?([a-z]+) (?:the )?(\d+)(?:st|nd|rd|th)?$/u;
const OF_ABSENCE =
  /^(?:and|cold|covid|flu|from|ill|illness|migraine|off|on|sick|sickness|to|until|with)$/u;
/** In days. More are a slip of the pen. */
const LONGEST = 366;

export interface SickColumns {
  first: number;
  last: number;
  /** `last` has the first day back at work. */
  isBack: boolean;
  /** "Absent from" can have a holiday, too. */
  isOfSickness: boolean;
  /** "Days sick". */
  counts: readonly number[];
  /** "Reason" and "Absence type". */
  reasons: readonly number[];
}

/** Undefined for a file without such columns, or with another use for them. */
export function sickColumns(
  headers: readonly string[],
  { columns }: Pick<ColumnMapping, "columns">,
): SickColumns | undefined {
  const placesOf = (holds: (heading: string) => boolean) =>
    headers.flatMap((header, index) => (holds(normHeader(header)) ? index : []));
  const ends = placesOf((one) => LAST_DAY.test(one));
  const dates = [
    ...placesOf((one) => FIRST_DAY.test(one)),
    ...(ends.length > 0 ? ends : placesOf((one) => BACK.test(one))),
  ];
  const [first, last, ...others] = dates;
  const isUsed = dates.some((at) => columns.some(({ source }) => source === headers[at]));
  if (first === undefined || last === undefined || others.length > 0 || isUsed) return undefined;
  return {
    first,
    last,
    isBack: BACK.test(normHeader(headers[last])),
    isOfSickness: SICKNESS.test(normHeader(headers[first])),
    counts: placesOf(saysSickTime),
    reasons: placesOf(saysAbsence),
  };
}

function isCounted(cell: ImportCell | undefined): boolean {
  const count = parseNumber(cell);
  return typeof count === "number" && count > 0;
}

/** True for "From" and "To" beside "Days sick", if only those who were ill have something there: no pay period, then. */
export function areSickDates(
  source: string,
  headers: readonly string[],
  rows: readonly ImportCells[],
): boolean {
  const { first, last, counts = [] } = sickColumns(headers, { columns: [] }) ?? {};
  const at = headers.indexOf(source);
  if (at !== first && at !== last) return false;
  const isIll = (cells: ImportCells) => counts.some((place) => isCounted(cells[place]));
  const filled = rows.filter((cells) => !isBlank(cells[at]));
  return filled.length > 0 && filled.length < rows.length && filled.every(isIll);
}

interface RowSickness {
  sickness?: DayRange;
  /** The cells without what says no more than the days. */
  others: ImportCells;
}

interface FileFacts {
  headers: readonly string[];
  period: DayRange | undefined;
  format: ColumnMapping["format"];
}

/** The day of "Off sick Tuesday 12th", if the 12th of the period is a Tuesday. */
function dayNoted(cell: ImportCell, { start, end }: DayRange): Day | undefined {
  const [, weekday = "", date] = NOTED_DAY.exec(normHeader(cell)) ?? [];
  if (date === undefined) return undefined;
  const days = workingDaysBetween(start, end, [weekdayNamed(weekday)]);
  const [day, ...others] = days.filter((one) => Number(one.slice(-2)) === Number(date));
  return others.length === 0 ? day : undefined;
}

function dayIn(cell: ImportCell | undefined, { period, format }: FileFacts): Day | null {
  const read = parseDate(cell, format.dateFormat);
  const day = read === null || read === UNREADABLE ? null : read.date;
  return day ?? (period ? dayWithoutYear(cell, period, format.dateFormat) : null);
}

/** "Sick" below "Thu" and "Fri" of a week. With "4 sick", some hours may have been worked. */
function sicknessOnDays(cells: ImportCells, file: FileFacts): RowSickness {
  const { headers, period } = file;
  // The cells first: most are numbers, and a file has up to 150,000 rows.
  const places = cells.flatMap((cell, place) => {
    const isSick = typeof cell === "string" && !/\d/u.test(cell) && absenceIn(cell) === "sick";
    return isSick && isDayHeading(headers[place] ?? "") ? place : [];
  });
  if (places.length === 0) return { others: cells };
  const days = places.flatMap((place) => {
    const header = headers[place] ?? "";
    const week = workingDaysBetween(period?.start, period?.end, [weekdayNamed(header)]);
    return dayIn(header, file) ?? (week.length === 1 ? week : []);
  });
  const [start, end] = [days[0], days.at(-1)];
  const isOneAbsence = start && end && daysBetween(start, end) + 1 === places.length;
  if (!isOneAbsence) return { others: cells };
  const others = cells.map((cell, place) => (places.includes(place) ? null : cell));
  return { sickness: { start, end }, others };
}

/** The days of "Off sick Tuesday to Friday" beside "Sick days: 4", in the file of one week. */
function daysNoted(cell: string, { start, end }: DayRange, count: number): DayRange | undefined {
  const dayOf = (word = "") => {
    const weekday = weekdayNamed(word);
    const days = weekday < 0 ? [] : workingDaysBetween(start, end, [weekday]);
    return days.length === 1 ? days[0] : undefined;
  };
  const words = normHeader(cell.toLowerCase()).split(" ");
  // "Worked Mon and Tue" says the opposite, and "Sick Thu-Fri, £50 bonus" more.
  const saysMore = words.some((word) => weekdayNamed(word) < 0 && !OF_ABSENCE.test(word));
  if (saysMore || !words.some((word) => /^(?:ill|off|sick)$/u.test(word))) return undefined;
  const found = words.flatMap((word) => dayOf(word) ?? []);
  const [first, last, ...others] = found;
  const isRange = first && last && others.length === 0 && daysBetween(first, last) + 1 === count;
  return isRange ? { start: first, end: last } : undefined;
}

const NAMES_DAY = /\b(?:mon|tue|wed|thu|fri|sat|sun)/iu;

/** What a note says beside "Sick days: 1". */
function sicknessNoted(
  cells: ImportCells,
  { headers, period }: FileFacts,
): RowSickness | undefined {
  // The cells first: hardly any names a day.
  const place = cells.findIndex((cell) => typeof cell === "string" && NAMES_DAY.test(cell));
  const text = String(cells[place] ?? "");
  if (place < 0 || !period || (namedKind(text) ?? "sick") !== "sick") return undefined;
  const count = headers
    .map((header, at) => (saysSickTime(normHeader(header)) ? Number(cells[at]) : 0))
    .find((number) => number > 0);
  if (count === undefined) return undefined;
  const day = /\b(?:ill|sick)\b/iu.test(text) && count === 1 ? dayNoted(text, period) : undefined;
  const sickness = day ? { start: day, end: day } : daysNoted(text, period, count);
  if (sickness) return { sickness, others: cells.with(place, null) };
  return undefined;
}

export function sicknessIn(
  cells: ImportCells,
  columns: SickColumns | undefined,
  file: FileFacts,
): RowSickness {
  if (!columns || isBlank(cells[columns.first]))
    return sicknessNoted(cells, file) ?? sicknessOnDays(cells, file);
  const { first, last, isBack, isOfSickness, counts, reasons } = columns;
  const dayAt = (place: number) => dayIn(cells[place], file);
  const isSick =
    isOfSickness ||
    counts.some((place) => isCounted(cells[place])) ||
    reasons.some((place) => kindOfAbsence(String(cells[place] ?? "")) === "sick");
  const isOneDay = isBlank(cells[last]) && counts.some((place) => Number(cells[place]) === 1);
  const start = dayAt(first);
  const until = isOneDay ? start : dayAt(last);
  const end = until && isBack && !isOneDay ? addDays(until, -1) : until;
  const length = isSick && start && end ? daysBetween(start, end) + 1 : 0;
  if (!start || !end || length < 1 || length > LONGEST) return { others: cells };
  const others = cells.map((cell, place) => {
    const text = String(cell ?? "");
    const isReason =
      reasons.includes(place) && (kindOfAbsence(text) === "sick" || !concernsPay(text));
    return place === first || place === last || isReason ? null : cell;
  });
  return { sickness: { start, end }, others };
}

/** How many sick days a file has for somebody: with their dates, or as a number below "Sick days". */
export function sickDaysIn(sums: EmployeeSums): number {
  const columns = [...sums.unreadNumbers].filter(([header]) => saysSickTime(String(header)));
  const undated = sums.hasSicknessWithoutDate ? 1 : 0;
  return Math.max(sums.sickDays().length, undated, ...columns.map(([, days]) => days));
}
