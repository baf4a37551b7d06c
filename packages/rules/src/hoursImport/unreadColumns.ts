/**
 * Columns of numbers that nobody has decided about, such as Overtime beside Hours in a file that no template knows. They
 * may pay something, so they are named until somebody maps them or chooses not to import them.
 */
import type {
  ColumnMapping,
  ImportCell,
  ImportCells,
  ImportIssue,
  ImportTarget,
  RowEntry,
} from "@quorvex/contracts/hoursImport";
import { isHoursKind } from "../hours/hourLines.ts";
import { isBlank, parseHours, parseNumber } from "./cellValues.ts";
import { guessedTarget } from "./guessMapping.ts";
import { normHeader } from "./headers.ts";

function namesIn(list: string): ReadonlySet<string> {
  return new Set(list.split(", "));
}

/**
 * Whole headers of numbers that pay nothing by themselves. A word alone says too little: "Boxing Day", "Total overtime" and
 * "Phone allowance" are paid.
 */
const PAYS_NOTHING = namesIn(
  "age, balance, cost, cost center, cost centre, day, grand total, gross, gross hours, gross pay, gross wages, holiday balance, hours total, labour cost, leave balance, month, net, net hours, net pay, net wages, no, number, pay total, period, salary, annual salary, basic salary, salary annual, staff cost, tax month, tax week, tax year, toil balance, total, total cost, total gross, total hours worked, total hrs, total net, total pay, total time, total wages, wage cost, week, week total, weekly total, year, year of birth",
);
/** "Badge no" is nobody's pay, but "Sleep-ins (no.)" may be. */
const HAVE_NUMBERS = namesIn(
  "account, badge, branch, card, clock, contact, contract, department, driver, invoice, job, line, member, mobile, order, period, phone, room, row, shift, site, store, tax, telephone, till, vehicle, week",
);
/** What a second column with the same heading would pay, too. */
const PAYING: ReadonlySet<ImportTarget | undefined> = new Set(["start", "end", "hours", "amount"]);
const IDENTIFIER = /(?:^| )(?:id|code|ref|reference|ytd)$/u;
/** "Mon", "Thursday", "Fri 30 10" and "2026 10 30", but not "Sunday premium". */
const DAY =
  /^(?:(?:mon(?:day)?|tue(?:s(?:day)?)?|wed(?:s|nesday)?|thu(?:rs?(?:day)?)?|fri(?:day)?|sat(?:urday)?|sun(?:day)?)(?: \d+)*|\d+(?: \d+)*)$/u;
const WEEK = /^(?:wk|week) \d+$/u;
const WORKING_DAYS = 5;
/** Above this, a number is a day of a spreadsheet, a yearly salary or a telephone number. */
const LARGEST = 20_000;
const WITH_UNIT = /^(\d+(?:\.\d+)?)\s*(?:h|hrs?|hours?|days?)$/iu;
const CLOCK_TIMES = /\d+(?:[:.]\d+)?\s*(?:am|pm|h|hrs?|hours?)?(?![a-z])/giu;
/** What a day of a rota says beside its hours, if the total has them or nobody worked. */
const USUAL_WORDS = namesIn(
  ", off, day off, rdo, rest, rest day, n a, x, to, early, late, long day, night, nights, day, d, e, n",
);
/** Each row's total was rounded by the file. */
const TOLERANCE = 0.05;

interface UnreadColumn {
  index: number;
  header: string;
  /** Only an earlier column with the same heading is read. */
  isRepeated: boolean;
  /** The same object for every row, because a file has up to 150,000. */
  issue: ImportIssue;
}

export interface UnreadColumns {
  others: UnreadColumn[];
  /** The days or weeks that a column of hours may be the total of. */
  times: UnreadColumn[];
  isRota: boolean;
}

function paysNothing(name: string): boolean {
  const numbered = / (?:no|number)$/u.test(name) && name.slice(0, name.lastIndexOf(" "));
  const isNumber = numbered !== false && HAVE_NUMBERS.has(numbered);
  return name === "" || PAYS_NOTHING.has(name) || isNumber || IDENTIFIER.test(name);
}

export function unreadColumns(
  { columns }: ColumnMapping,
  headers: readonly string[],
): UnreadColumns {
  const unread = headers.flatMap((header, index) => {
    const name = normHeader(header);
    const mapped = columns.filter(({ source }) => source === header);
    const copies = headers.slice(0, index).filter((other) => other === header).length;
    const isRepeated = PAYING.has(mapped[0]?.target) && copies >= mapped.length;
    // The guess passes over a second total of the hours or the pay.
    const isTotal = guessedTarget(header) !== undefined;
    if (!isRepeated && (mapped.length > 0 || isTotal || paysNothing(name))) return [];
    const issue = { code: "COLUMN_NOT_IMPORTED", level: "warning", params: { header } } as const;
    return { index, header, isRepeated, issue };
  });
  const days = unread.filter(({ header }) => DAY.test(normHeader(header)));
  const weeks = unread.filter(({ header }) => WEEK.test(normHeader(header)));
  const times = [...days, ...weeks];
  const others = unread.filter((column) => !times.includes(column));
  return { others, times, isRota: days.length >= WORKING_DAYS };
}

/** 0 for a cell without a number. */
function numberIn(cell: ImportCell | undefined, format: ColumnMapping["format"]): number {
  const [, beforeUnit] = (typeof cell === "string" && WITH_UNIT.exec(cell.trim())) || [];
  const number = parseNumber(beforeUnit ?? cell, format.decimal);
  if (typeof number === "number") return Math.abs(number) < LARGEST ? number : 0;
  const hours = format.hoursFormat === "hhmm" ? parseHours(cell, "hhmm") : null;
  return typeof hours === "object" && hours !== null && "minutes" in hours ? hours.minutes / 60 : 0;
}

function hoursIn(entries: readonly RowEntry[]): number {
  return entries.reduce((sum, { centi = 0, minutes = 0 }) => sum + centi / 100 + minutes / 60, 0);
}

/** True if the hours of the row are the total of the numbers. A rota's total may leave out an unpaid break a day. */
function areCounted(
  numbers: readonly number[],
  entries: readonly RowEntry[],
  isRota: boolean,
): boolean {
  const sum = numbers.reduce((total, number) => total + number, 0);
  const worked = entries.filter(({ kind }) => isHoursKind(kind));
  return [worked.filter(({ kind }) => kind === "normal"), worked].some((counted) => {
    const more = sum - hoursIn(counted);
    if (counted.length === 0) return false;
    return isRota ? more <= numbers.length : Math.abs(more) <= TOLERANCE;
  });
}

/** "HOL 4" and "sick", but not "9am-5pm" and "Day off". */
function isAbsence(cell: ImportCell | undefined): cell is string {
  if (typeof cell !== "string" || isBlank(cell)) return false;
  return !USUAL_WORDS.has(normHeader(cell.replaceAll(CLOCK_TIMES, " ").toLowerCase()));
}

export function unreadIssues(
  cells: ImportCells,
  { others, times, isRota }: UnreadColumns,
  format: ColumnMapping["format"],
  entries: readonly RowEntry[],
): ImportIssue[] {
  const hasNumber = ({ index }: UnreadColumn) => numberIn(cells[index], format) !== 0;
  const isUnread = (column: UnreadColumn) =>
    column.isRepeated ? !isBlank(cells[column.index]) : hasNumber(column);
  const issues = others.filter(isUnread).map(({ issue }) => issue);
  if (times.length === 0) return issues;
  const filled = times.filter(hasNumber);
  const numbers = filled.map(({ index }) => numberIn(cells[index], format));
  if (!areCounted(numbers, entries, isRota)) {
    issues.push(...filled.map(({ issue }) => issue));
  }
  for (const { index, header, issue } of times) {
    const text = cells[index];
    if (isAbsence(text))
      issues.push({ ...issue, params: { header, text: text.trim().slice(0, 40) } });
  }
  return issues;
}
