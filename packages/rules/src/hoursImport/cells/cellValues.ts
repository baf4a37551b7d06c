/**
 * Parsers for one cell of an hours file. They return null for a blank cell and `UNREADABLE` for an invalid
 * one. They never guess, because a wrong guess would be paid.
 */
import type {
  ImportCell,
  ImportDateFormat,
  ImportDecimal,
  ImportHoursFormat,
} from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "../../calendar/days.ts";
import { monthNamed, weekdayNamed } from "../../calendar/dayWords.ts";
import { weekdayOf } from "../../calendar/weeks.ts";
import { hundredths } from "../../hours/hourLinesPence.ts";
import { withoutTextMark } from "../../text/textMark.ts";

export const UNREADABLE = Symbol("unreadable");
export type Unreadable = typeof UNREADABLE;

/** The placeholder for a formula cell that has no calculated value. */
export const UNSOLVED = "#UNSOLVED";

const PLAIN_NUMBER = /^-?\d+(?:\.\d+)?$/u;
/** A number with thousands separators can't start with 0: "0,500" is 0.5 with a decimal comma. */
const DOTS_IN_THOUSANDS = /^-?[1-9]\d{0,2}(?:\.\d{3})+(?:,\d+)?$/u;
const COMMAS_IN_THOUSANDS = /^-?[1-9]\d{0,2}(?:,\d{3})+(?:\.\d+)?$/u;
/**
 * A space used as a thousands separator. Any other space separates two numbers, such as two shifts in a cell.
 */
const BLANK_IN_THOUSANDS = /(?<=\d)[^\S\r\n](?=\d{3}(?!\d))/gu;

export function isBlank(cell: ImportCell | undefined): cell is null | undefined {
  return cell === null || cell === undefined || (typeof cell === "string" && cell.trim() === "");
}

export function parseNumber(
  cell: ImportCell | undefined,
  decimal: ImportDecimal = "dot",
): number | null | Unreadable {
  if (isBlank(cell)) return null;
  if (typeof cell === "number") return Number.isFinite(cell) ? cell : UNREADABLE;
  if (typeof cell === "boolean") return UNREADABLE;
  let text = cell
    .trim()
    .replace(/^(-?)\s*£\s*/u, "$1")
    .replace(BLANK_IN_THOUSANDS, "");
  if (decimal === "comma") {
    if (DOTS_IN_THOUSANDS.test(text)) text = text.replaceAll(".", "");
    text = text.replace(",", ".");
  } else if (COMMAS_IN_THOUSANDS.test(text)) {
    text = text.replaceAll(",", "");
  }
  return PLAIN_NUMBER.test(text) ? Number(text) : UNREADABLE;
}

/** 0 for a cell without a number. */
export function numberOr0(cell: ImportCell | undefined, decimal?: ImportDecimal): number {
  const number = parseNumber(cell, decimal);
  return typeof number === "number" ? number : 0;
}

export function isNumber(cell: ImportCell | undefined): boolean {
  return typeof parseNumber(cell) === "number";
}

const FRACTIONS = [
  [/^½/gu, "0.5"],
  [/^¼/gu, "0.25"],
  [/^¾/gu, "0.75"],
  [/(\d)\s?(?:½|\s1\/2)/gu, "$1.5"],
  [/(\d)\s?(?:¼|\s1\/4)/gu, "$1.25"],
  [/(\d)\s?(?:¾|\s3\/4)/gu, "$1.75"],
] as const;

/** "1½" and "1 1/2" as 1.5. */
export function withDecimals(text: string): string {
  return FRACTIONS.reduce((found, [written, decimal]) => found.replaceAll(written, decimal), text);
}

/** Either hundredths of an hour or minutes, as the cell gave them: they are added up before they are converted. */
export type CellHours = { centi: number } | { minutes: number };

/** In hours. An entry has either part. */
export function hoursOf({ centi = 0, minutes = 0 }: { centi?: number; minutes?: number }): number {
  return centi / 100 + minutes / 60;
}

/** In hours. Hundredths are added up first, because fractions of hours don't add up exactly. */
export function summedHours(entries: readonly { centi?: number | null }[]): number {
  return sumOf(entries, ({ centi }) => centi ?? 0) / 100;
}

/** To a hundredth, as people read them. */
export function roundedHours(hours: number): number {
  return Math.round(hours * 100) / 100;
}

export function sumOf<Item>(
  items: readonly Item[],
  numberOf: (item: Item) => number = Number,
): number {
  return items.reduce((sum, item) => sum + numberOf(item), 0);
}

/** True if two sums are the same, though the file has rounded each of their parts. */
export function isNear(a: number, b: number): boolean {
  return Math.abs(a - b) <= 0.05;
}

const HOURS_AND_MINUTES = /^(\d{1,3}):([0-5]\d)(?::([0-5]\d))?$/u;

const IN_HOURS = /^(.*\d)\s*(?:h|hrs?|hours?|saat)$/iu;
/** "1h 30m" and "45 mins". */
const IN_WORDS =
  /^(?:(\d{1,3})\s*(?:h|hrs?|hours?|saat)[\s,]*(?:and |& )?)?(\d{1,3})\s*(?:m|mins?|minutes?|dk|dakika)$/iu;

export function parseHours(
  cell: ImportCell | undefined,
  format: ImportHoursFormat,
  decimal?: ImportDecimal,
): CellHours | null | Unreadable {
  if (isBlank(cell)) return null;
  const decimals = typeof cell === "string" ? withDecimals(cell) : cell;
  return decimals === cell ? readHours(cell, format, decimal) : readHours(decimals, "decimal");
}

/** 0 for a blank cell, and `NaN` for one with anything else. */
export function hoursIn(cell: ImportCell | undefined): number {
  const hours = parseHours(cell, "decimal");
  if (hours === null) return 0;
  return hours === UNREADABLE ? Number.NaN : hoursOf(hours);
}

function readHours(
  cell: NonNullable<ImportCell>,
  format: ImportHoursFormat,
  decimal?: ImportDecimal,
): CellHours | Unreadable {
  const [, inHours] = (typeof cell === "string" && IN_HOURS.exec(cell.trim())) || [];
  if (inHours !== undefined) return readHours(inHours, "decimal", decimal);
  const [, hoursSaid = 0, minutesSaid] =
    (typeof cell === "string" && IN_WORDS.exec(cell.trim())) || [];
  if (minutesSaid !== undefined) return { minutes: Number(hoursSaid) * 60 + Number(minutesSaid) };
  const clock = typeof cell === "string" ? HOURS_AND_MINUTES.exec(cell.trim()) : null;
  if (clock) {
    const [, hours, minutes, seconds = 0] = clock;
    return { minutes: Number(hours) * 60 + Number(minutes) + Number(seconds) / 60 };
  }
  const isMoney = typeof cell === "string" && cell.includes("£");
  const number = format === "hhmm" || isMoney ? UNREADABLE : parseNumber(cell, decimal);
  if (typeof number !== "number") return UNREADABLE;
  if (format === "minutes") return { minutes: number };
  const centi = hundredths(number);
  if (centi === null) return UNREADABLE;
  // A formula gives 7.3333 for 7:20. Rounded in each row, twenty shifts would lose four minutes.
  const thousandths = number * 1_000;
  const hasMoreDecimals = Math.abs(thousandths - Math.round(thousandths)) > 0.001;
  return hasMoreDecimals ? { minutes: number * 60 } : { centi };
}

/** Minutes after midnight, where the cell has a time of the clock beside its day. */
export interface CellDate {
  date: Day;
  time: number | null;
}

const ISO_DATE = /^(\d{4}-\d{2}-\d{2})(?:[ T](\d{1,2}):(\d{2})(?::\d{2}(?:\.\d+)?)?Z?)?$/u;
const LOCAL_DATE =
  /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4}|\d{2})(?:\s+(\d{1,2}):(\d{2})(?::\d{2})?)?$/u;
/** "Tue 06/10/26" and "Tuesday, 6 October 2026". */
const WEEKDAY_FIRST = /^(\p{L}+)\.?,?\s+(?=\d)/u;
/** "6 Oct 2026" and "06-Oct-26". */
const MONTH_BY_NAME = /^(\d{1,2})[\s-]+(\p{L}+)\.?,?[\s-]+(?=\d{4}|\d{2}(?!\d))/u;
/** Day 0 of spreadsheet serial dates. Serials outside the range below aren't plausible work dates. */
const SERIAL_DAY_0: Day = "1899-12-30";
const FIRST_SERIAL = 20_001;
const LAST_SERIAL = 79_999;

function dateAt(day: string, hours?: string, minutes?: string): CellDate | Unreadable {
  const date = toYmd(day);
  const year = Number(day.slice(0, 4));
  if (date === null || year < 1900 || year > 2100) return UNREADABLE;
  const isTime = Number(hours) < 24 && Number(minutes) < 60;
  return { date, time: isTime ? Number(hours) * 60 + Number(minutes) : null };
}

function twoDigits(text = ""): string {
  return text.padStart(2, "0");
}

/** Without words, in the order of `format`. */
function inNumbers(text: string, format: ImportDateFormat): string {
  return text.replace(MONTH_BY_NAME, (written, day: string, name: string) => {
    const month = monthNamed(name);
    if (month === 0) return written;
    return format === "MM/DD/YYYY" ? `${month}/${day}/` : `${day}/${month}/`;
  });
}

export function parseDate(
  cell: ImportCell | undefined,
  format: ImportDateFormat,
): CellDate | null | Unreadable {
  const [prefix, name = ""] = (typeof cell === "string" && WEEKDAY_FIRST.exec(cell.trim())) || [];
  const weekday = weekdayNamed(name);
  if (prefix === undefined || weekday < 0) return parseDay(cell, format);
  const read = parseDay(String(cell).trim().slice(prefix.length), format);
  // Another weekday means another day, or the month first.
  const isDay = read !== null && read !== UNREADABLE && weekdayOf(read.date) === weekday;
  return isDay ? read : UNREADABLE;
}

function parseDay(
  cell: ImportCell | undefined,
  format: ImportDateFormat,
): CellDate | null | Unreadable {
  if (isBlank(cell)) return null;
  if (typeof cell === "number") {
    const isSerial = Number.isInteger(cell) && cell >= FIRST_SERIAL && cell <= LAST_SERIAL;
    return isSerial ? { date: addDays(SERIAL_DAY_0, cell), time: null } : UNREADABLE;
  }
  if (typeof cell === "boolean") return UNREADABLE;
  const text = inNumbers(cell.trim(), format);
  const [, iso, isoHours, isoMinutes] = ISO_DATE.exec(text) ?? [];
  if (iso !== undefined) return dateAt(iso, isoHours, isoMinutes);
  const local = format === "YYYY-MM-DD" ? null : LOCAL_DATE.exec(text);
  if (!local) return UNREADABLE;
  const [, first, second, year = "", hours, minutes] = local;
  const [month, day] = format === "MM/DD/YYYY" ? [first, second] : [second, first];
  const fullYear = year.length === 2 ? `20${year}` : year;
  return dateAt(`${fullYear}-${twoDigits(month)}-${twoDigits(day)}`, hours, minutes);
}

/** False for 1 January 2000 and earlier days, which some clocks write in front of a time alone. */
export function isWorkday(day: Day): boolean {
  return day > "2000-01-01";
}

/** "17:30", "5:30 pm" and "5pm". */
const CLOCK = /^(\d{1,2})(?::([0-5]\d)(?::[0-5]\d)?\s*(am|pm)?|\s*(am|pm))$/iu;
const TIME_OF_ISO_DATE = /^\d{4}-\d{2}-\d{2}[ T](\d{1,2}):([0-5]\d)/u;

/** Minutes after midnight, of a time alone or beside its day. */
export function parseTime(cell: ImportCell | undefined): number | null | Unreadable {
  if (isBlank(cell)) return null;
  if (typeof cell !== "string") return UNREADABLE;
  const found = CLOCK.exec(cell.trim()) ?? TIME_OF_ISO_DATE.exec(cell.trim());
  if (!found) return UNREADABLE;
  const half = (found[3] ?? found[4])?.toLowerCase();
  const written = Number(found[1]);
  if (half !== undefined && (written < 1 || written > 12)) return UNREADABLE;
  const hours = half === undefined ? written : (written % 12) + (half === "pm" ? 12 : 0);
  return hours < 24 ? hours * 60 + Number(found[2] ?? 0) : UNREADABLE;
}

/** Clocks also write 0730. */
export function clockText(text: string): string {
  return text.trim().replace(/^(\d{2})([0-5]\d)$/u, "$1:$2");
}

const WITH_POINT = /^(\d{1,2})(?:\.(\d{1,2}))?\s*(am|pm)?$/iu;

/**
 * When a shift starts or ends: 17.30 is half past five, too, and 9 is nine o'clock. Numbers such as 17.5 and 17.25 may be
 * decimal hours, unless "pm" stands behind them.
 */
export function parseShiftTime(cell: ImportCell | undefined): number | null | Unreadable {
  const time = parseTime(cell);
  const isNumeric = typeof cell === "number";
  if (time !== UNREADABLE || (isNumeric && cell > 0 && cell < 1)) return time;
  const text = String(cell).trim();
  if (!isNumeric && clockText(text) !== text) return parseTime(clockText(text));
  const [, hours = "", minutes = "", half = ""] = WITH_POINT.exec(text) ?? [];
  // A spreadsheet stores 17.30 as 17.3.
  const whole = minutes.padEnd(2, "0");
  const mayBeDecimal = half === "" && (whole === "25" || whole === "50");
  return mayBeDecimal ? UNREADABLE : parseTime(`${hours}:${whole}${half}`);
}

/** Scientific notation, which spreadsheets use for long numbers. The last digits are lost. */
const EXPONENT = /^\d+(?:\.\d+)?e[+-]?\d+$/iu;
const LONGEST_PAYROLL_ID = 35;

export function parseId(cell: ImportCell | undefined): string | null | Unreadable {
  if (isBlank(cell)) return null;
  if (typeof cell === "number") {
    return Number.isSafeInteger(cell) && cell >= 0 ? String(cell) : UNREADABLE;
  }
  if (typeof cell === "boolean") return UNREADABLE;
  const text = withoutTextMark(cell).trim();
  return EXPONENT.test(text) || text.length > LONGEST_PAYROLL_ID ? UNREADABLE : text || null;
}

/** Null for a blank cell and for any other text. */
export function parseYesNo(cell: ImportCell | undefined): boolean | null {
  const text = String(cell ?? "")
    .trim()
    .toLowerCase();
  if (["y", "yes", "true", "1"].includes(text)) return true;
  return ["n", "no", "false", "0"].includes(text) ? false : null;
}
