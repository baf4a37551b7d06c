/** The days on which somebody was ill, in a file that has them in columns of their own, such as "Sick from" and "Sick to". */
import type { ColumnMapping, ImportCell, ImportCells } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "../calendar/days.ts";
import { kindOfAbsence, saysAbsence } from "./absenceColumn.ts";
import { isBlank, parseDate, parseNumber, UNREADABLE } from "./cellValues.ts";
import { normHeader } from "./headers.ts";
import { saysSickTime } from "./namedKind.ts";
import { dayWithoutYear } from "./olderDates.ts";
import { concernsPay } from "./rowNotes.ts";

const SICKNESS = /\b(?:sick(?:ness)?|ssp)\b/u;
const ABSENCE = "(?:off )?(?:sick(?:ness)?|ssp|absen(?:ce|t))(?: (?:absence|leave))?";
const FIRST_DAY = new RegExp(
  `^(?:${ABSENCE} )?from$|^${ABSENCE} start(?:ed)?(?: date)?$|^first (?:day|date) (?:of )?${ABSENCE}$`,
  "u",
);
const LAST_DAY = new RegExp(
  `^(?:${ABSENCE} )?(?:to|until)$|^${ABSENCE} end(?:ed)?(?: date)?$|^last (?:day|date) (?:of )?${ABSENCE}$`,
  "u",
);
/** In days. More are a slip of the pen. */
const LONGEST = 366;

export interface SickColumns {
  first: number;
  last: number;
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
  const dates = [FIRST_DAY, LAST_DAY].flatMap((pattern) => placesOf((one) => pattern.test(one)));
  const [first, last, ...others] = dates;
  const isUsed = dates.some((at) => columns.some(({ source }) => source === headers[at]));
  if (first === undefined || last === undefined || others.length > 0 || isUsed) return undefined;
  return {
    first,
    last,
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

/** The sick days of a row, and its cells without what says no more than these. */
export function sicknessIn(
  cells: ImportCells,
  columns: SickColumns | undefined,
  { period, format }: { period: DayRange | undefined; format: ColumnMapping["format"] },
): { sickness?: DayRange; others: ImportCells } {
  if (!columns || isBlank(cells[columns.first])) return { others: cells };
  const { first, last, isOfSickness, counts, reasons } = columns;
  function dayAt(place: number): Day | null {
    const cell = cells[place];
    const read = parseDate(cell, format.dateFormat);
    const day = read === null || read === UNREADABLE ? null : read.date;
    return day ?? (period ? dayWithoutYear(cell, period, format.dateFormat) : null);
  }
  const isSick =
    isOfSickness ||
    counts.some((place) => isCounted(cells[place])) ||
    reasons.some((place) => kindOfAbsence(String(cells[place] ?? "")) === "sick");
  const isOneDay = isBlank(cells[last]) && counts.some((place) => Number(cells[place]) === 1);
  const [start, end] = [dayAt(first), dayAt(isOneDay ? first : last)];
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
