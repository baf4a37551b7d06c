/** One row of an hours file, read through its mapping. What can't be read becomes an issue of the row. */
import { DAY_OFF } from "../words/dayHeadings.ts";
import type {
  ColumnMapping,
  FileCells,
  ImportCell,
  ImportIssue,
  ImportMultiplier,
  ImportTarget,
  MappedColumn,
} from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { clockChangeIn, MINUTES_IN_DAY } from "../../calendar/clockChange.ts";
import { daysBetween } from "../../calendar/days.ts";
import { isAllowedMultiplier } from "../../hours/hourLinesCheck.ts";
import { multiplierFraction } from "../../hours/hourLinesPence.ts";
import { isValidNino, normaliseNino } from "../../rti/nino.ts";
import {
  type CellHours,
  clockText,
  isBlank,
  parseDate,
  parseHours,
  parseId,
  parseNumber,
  parseShiftTime,
  parseTime,
  type Unreadable,
  UNREADABLE,
} from "../cells/cellValues.ts";
import { saysHours } from "../cells/headers.ts";
import { isMerged, plainCell } from "../cells/mergedCells.ts";
import { isClockTime, pauseBetween } from "../beside/shiftColumns.ts";
import { notImported, shortText, timesNotImported } from "../beside/unreadColumns.ts";
import { SHIFT_TARGETS } from "../cells/vocabulary.ts";

/** A mapped column with its place in the rows. */
export interface PlacedColumn extends MappedColumn {
  index: number;
  /** "Lunch start" beside "Lunch finish": 10:00 isn't ten hours there. */
  isClock?: boolean;
}

/** Two columns may have the same header: the second that is mapped is then the second in the file. */
export function placeColumns(
  columns: readonly MappedColumn[],
  headers: readonly string[],
): PlacedColumn[] {
  const taken = new Set<number>();
  return columns.map((column) => {
    const free = headers.findIndex((header, at) => header === column.source && !taken.has(at));
    const index = free === -1 ? headers.indexOf(column.source) : free;
    taken.add(index);
    return { ...column, index };
  });
}

/**
 * "In, Out, In, Out" are two shifts, and a mapping names each heading once: it means the same wherever it stands. Without a
 * second whole shift, the other columns aren't read.
 */
export function withEachShift(
  columns: readonly MappedColumn[],
  headers: readonly string[],
): readonly MappedColumn[] {
  const copiesOf = ({ source }: MappedColumn) =>
    columns.filter((column) => column.source === source).length > 1
      ? 1
      : headers.filter((header) => header === source).length;
  const countOf = (target: ImportTarget) =>
    columns.reduce((sum, column) => sum + (column.target === target ? copiesOf(column) : 0), 0);
  const shifts = countOf("start");
  if (shifts < 2 || shifts !== countOf("end")) return columns;
  return columns.flatMap((column) => {
    const isRepeated = SHIFT_TARGETS.includes(column.target);
    return isRepeated ? Array.from({ length: copiesOf(column) }, () => column) : column;
  });
}

/** A break has a column with its length, or two with its start and its end. */
export interface BreakColumns {
  column: PlacedColumn;
  end?: PlacedColumn;
}

/** The clock times of a shift in minutes after midnight, and the midnights between them where the cells have days. */
export interface ShiftClock {
  start: number | null;
  end: number | null;
  nights: number;
  /** The day of the start, where the cell has it. */
  day: Day | null;
  /** "9:00" to "5:00", without anything that says which half of the day the end is in. */
  isHalfUnclear: boolean;
}

/**
 * How many minutes a shift lasts, and how many of them come from a change of the clocks. One that ends before it starts ends on
 * the next day.
 */
export function shiftLength(
  start: number,
  end: number,
  { nights, day }: Pick<ShiftClock, "nights" | "day">,
): { minutes: number; change: number } {
  const lastNight = end + Math.max(nights, end < start ? 1 : 0) * MINUTES_IN_DAY;
  const change = day === null ? 0 : clockChangeIn(day, start, lastNight);
  return { minutes: lastNight - start + change, change };
}

/** Below hours, "x" may mean that somebody was there. */
const NO_TIME = /^x$/iu;

/** "5pm" says which half of the day it is; "5:00" doesn't. */
const HALF_OF_DAY = /[ap]m$/iu;
const HOUR = 60;
const isOnDial = (time: number) => time >= HOUR && time < 13 * HOUR;

interface ClockCell {
  time: number | null | Unreadable;
  day: Day | null;
}

/** Exports also write a clock time behind its day. */
function clockOf(cell: ImportCell, dateFormat: ColumnMapping["format"]["dateFormat"]): ClockCell {
  const alone = parseShiftTime(cell);
  const [first = "", ...rest] = String(cell ?? "")
    .trim()
    .split(/[ T]/u);
  const dated = parseDate(first, dateFormat);
  if (dated === null || dated === UNREADABLE) return { time: alone, day: null };
  return { time: alone === UNREADABLE ? parseTime(rest.join(" ")) : alone, day: dated.date };
}

/**
 * Spreadsheets write midnight as a date without a time. If the other cell has no time either, it is
 * unreadable.
 */
function timeBeside({ time, day }: ClockCell, other: ClockCell): ClockCell["time"] {
  if (time !== null || day === null) return time;
  return other.day !== null && typeof other.time === "number" ? 0 : UNREADABLE;
}

/** Removes the "x" of "1.5x" and "x1.5". */
function withoutTimes(value: ImportCell): ImportCell {
  return typeof value === "string"
    ? value
        .trim()
        .replaceAll(/^[x×]|[x×]$/giu, "")
        .trim()
    : value;
}

/** "£400", "2 days" and "8-4", but not the mark of a formula without a result. */
const SAYS_OTHER = /^[^#]*(?:[£\p{L}]|\d\s*[-–]\s*\d)/u;

/** Below "Hours (hh.mm)", 7.3 is half past seven. */
const WITH_MINUTES = /\bhh?\.mm?\b/iu;

function withColon(cell: ImportCell): ImportCell {
  const number = cell === null || typeof cell === "boolean" ? Number.NaN : Number(cell);
  return Number.isNaN(number) ? cell : number.toFixed(2).replace(".", ":");
}

/** A break of 0.5 or 1 is in hours, and not half a minute or one. */
const SHORTEST_BREAK = 5;
const IN_MINUTES = /^(\d+)\s*m(?:ins?|inutes?)?$/iu;

/** "Unpaid leave: 1 day" in a list of changes. */
export const TIME_OFF = /^\s*\d+(?:\.\d+)?\s?(?:days?|h(?:ou)?rs?|weeks?)\s*$/iu;

/** People write one for nothing. */
const DASH = /^\s*[-–—]+\s*$/u;
/** Below hours and amounts, so are these. */
const NOTHING = /^\s*(?:£\s*)?(?:[-–—]+|n\/?a|nil|none)\s*$/iu;
const PER_HOUR = /\s*(?:\/|\bper |(?<=\d)\s*p\/?)\s*h(?:r|our)?$/iu;

export class RowCells {
  readonly issues: ImportIssue[] = [];
  /** The column that pays the row's days again. It has no other doubt: whoever enters its pay would pay them twice, too. */
  daySum: MappedColumn | undefined;
  /** Somebody was ill on that day. */
  isSick = false;
  /** See `ImportedRow`. */
  saysSick: ImportIssue | undefined;
  /** It says for whom somebody stood in, so an absence beside it is that person's. */
  isForOther = false;
  readonly #cells: FileCells;
  readonly #format: ColumnMapping["format"];

  constructor(cells: FileCells, format: ColumnMapping["format"]) {
    this.#cells = cells;
    this.#format = format;
  }

  cell(column: PlacedColumn | undefined): ImportCell {
    const cell = column ? plainCell(this.#cells[column.index]) : null;
    return isBlank(cell) || DASH.test(String(cell)) ? null : cell;
  }

  #figure(column: PlacedColumn | undefined): ImportCell {
    const cell = this.cell(column);
    return NOTHING.test(String(cell)) ? null : cell;
  }

  text(column: PlacedColumn | undefined): string | null {
    const cell = this.cell(column);
    return cell === null ? null : String(cell).trim();
  }

  name(columns: readonly PlacedColumn[]): string | null {
    return columns.flatMap((column) => this.text(column) ?? []).join(" ") || null;
  }

  report(code: string, params: ImportIssue["params"], level: ImportIssue["level"] = "error"): void {
    this.issues.push({ code, level, params });
  }

  /** Beside hours, the times are only compared with them: "manual" is a remark. */
  keepTimesAsRemarks(): void {
    const issues = this.issues.splice(0).flatMap((issue) => {
      const { column: header, text } = issue.params;
      if (issue.code !== "TIME_INVALID") return issue;
      return text === undefined ? [] : notImported({ header, text });
    });
    this.issues.push(...issues);
  }

  payrollId(column: PlacedColumn | undefined): string | null {
    return this.#orReport(parseId(this.cell(column)), "ID_INVALID", column);
  }

  /** An invalid NI number is only a warning, so the row can still be matched by payroll ID. */
  nino(column: PlacedColumn | undefined): string | null {
    const nino = normaliseNino(this.cell(column));
    if (nino === "") return null;
    if (isValidNino(nino)) return nino.trim();
    this.report("NINO_INVALID", { column: column?.source }, "warning");
    return null;
  }

  date(column: PlacedColumn | undefined): Day | null {
    const read = parseDate(this.cell(column), this.#format.dateFormat);
    return this.#orReport(read, "DATE_INVALID", column)?.date ?? null;
  }

  /** Rotas also write a word where a shift would start. */
  isDayOff(start: PlacedColumn | undefined, end: PlacedColumn | undefined): boolean {
    const texts = [this.text(start), this.text(end)].flatMap((text) => text ?? []);
    return texts.length > 0 && texts.every((text) => DAY_OFF.test(text) || NO_TIME.test(text));
  }

  /** "OFF" in place of hours. */
  hasNoHours(column: PlacedColumn): boolean {
    return DAY_OFF.test(this.text(column) ?? "");
  }

  shift(start: PlacedColumn | undefined, end: PlacedColumn | undefined): ShiftClock {
    if (this.isDayOff(start, end))
      return { start: null, end: null, nights: 0, day: null, isHalfUnclear: false };
    const from = clockOf(this.cell(start), this.#format.dateFormat);
    const to = clockOf(this.cell(end), this.#format.dateFormat);
    const first = this.#orReport(timeBeside(from, to), "TIME_INVALID", start, this.#wordIn(start));
    const last = this.#orReport(timeBeside(to, from), "TIME_INVALID", end, this.#wordIn(end));
    const nights = from.day !== null && to.day !== null ? daysBetween(from.day, to.day) : 0;
    const mayBeAfternoon =
      first !== null && last !== null && last < first && isOnDial(first) && isOnDial(last);
    return {
      start: first,
      end: last,
      nights,
      day: from.day,
      isHalfUnclear: mayBeAfternoon && nights === 0 && !HALF_OF_DAY.test(this.text(end) ?? ""),
    };
  }

  /** A number that several rows share may be their total, or the number of each: only the clerk knows. */
  #isShared(column: PlacedColumn | undefined): boolean {
    if (!column || !isMerged(this.#cells[column.index])) return false;
    this.report("MERGED_CELLS", { column: column.source });
    return true;
  }

  number(column: PlacedColumn | undefined, what: "amount" | "break" | "rate"): number | null {
    // A rate is never a total.
    if (what !== "rate" && this.#isShared(column)) return null;
    const cell = this.#figure(column);
    const isRateText = what === "rate" && typeof cell === "string";
    const written = isRateText ? cell.replace(PER_HOUR, "") : cell;
    const read = parseNumber(written, this.#format.decimal);
    if (what === "amount" && TIME_OFF.test(String(cell))) {
      this.issues.push(notImported({ header: column?.source, text: cell }));
      return null;
    }
    const word = what === "rate" ? { what, ...this.#wordIn(column) } : {};
    const number = this.#orReport(read, "VALUE_INVALID", column, word);
    if (number === null || number >= 0) return number;
    // The rest of the row is paid all the same.
    if (what === "amount") this.issues.push(notImported({ header: column?.source, number }));
    else this.report("NEGATIVE_HOURS", { column: column?.source, what });
    return null;
  }

  /** Of a start without its end, or an end without its start. */
  reportMissing(start: PlacedColumn, end: PlacedColumn): void {
    const blank = [start, end].filter((column) => this.cell(column) === null);
    if (blank.length === 1) this.report("TIME_MISSING", { column: blank[0]?.source });
  }

  #pause(from: PlacedColumn, to: PlacedColumn): number | null {
    const { start, end } = this.shift(from, to);
    if (start !== null && end !== null) return pauseBetween(start, end);
    this.reportMissing(from, to);
    return null;
  }

  /** In minutes. Spreadsheets and clocking machines also write "0:30". */
  break({ column, end }: BreakColumns): number | null {
    if (end) return this.#pause(column, end);
    const [, inMinutes] = IN_MINUTES.exec(this.text(column) ?? "") ?? [];
    const cell = this.cell(column);
    const clock = parseTime(typeof cell === "string" ? clockText(cell) : cell);
    const time = inMinutes === undefined ? clock : Number(inMinutes);
    if (typeof time === "number") return this.#isShared(column) ? null : time;
    const written = this.number(column, "break");
    const minutes = written && saysHours(column?.source) ? written * 60 : written;
    const areMinutes = minutes !== 1 && Number.isInteger(minutes);
    if (minutes === null || areMinutes || minutes >= SHORTEST_BREAK) return minutes;
    this.report("BREAK_IN_HOURS", { column: column?.source });
    return null;
  }

  hours(column: PlacedColumn): CellHours | null {
    if (this.#isShared(column)) return null;
    const { hoursFormat, decimal } = this.#format;
    const cell = this.#figure(column);
    if (column.isClock && isClockTime(cell)) {
      this.issues.push(timesNotImported(column.source));
      return null;
    }
    const written = WITH_MINUTES.test(column.source) ? withColon(cell) : cell;
    const hours = parseHours(written, hoursFormat, decimal);
    if (hours === UNREADABLE) {
      this.report("HOURS_INVALID", { column: column.source, ...this.#wordIn(column) });
      return null;
    }
    if (hours === null || ("centi" in hours ? hours.centi : hours.minutes) >= 0) return hours;
    this.report("NEGATIVE_HOURS", { column: column.source });
    return null;
  }

  /** The multiplier in the column's cell, or the `given` one from the mapping. */
  multiplier(
    column: PlacedColumn | undefined,
    given: ImportCell = this.cell(column),
  ): ImportMultiplier | null {
    if (isBlank(given)) return null;
    const value = withoutTimes(given);
    const times = multiplierFraction(value);
    if (times && times.n >= times.d && isAllowedMultiplier(value)) return value as ImportMultiplier;
    this.report("MULTIPLIER_INVALID", { column: column?.source ?? null });
    return null;
  }

  /** What stands in place of a number. */
  #wordIn(column: PlacedColumn | undefined): { text?: string } {
    const text = this.text(column) ?? "";
    return SAYS_OTHER.test(text) ? { text: shortText(text) } : {};
  }

  #orReport<T>(
    read: T | typeof UNREADABLE,
    code: string,
    column?: PlacedColumn,
    more: ImportIssue["params"] = {},
  ): T | null {
    if (read !== UNREADABLE) return read;
    this.report(code, { column: column?.source, ...more });
    return null;
  }
}
