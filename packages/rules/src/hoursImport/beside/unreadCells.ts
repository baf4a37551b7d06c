/**
 * What a row has beside the values that are imported. It may change the pay, so it is named until somebody maps its column or
 * chooses not to import it.
 */
import { DAY_OFF } from "../words/dayHeadings.ts";
import type {
  ColumnMapping,
  ImportCell,
  ImportCells,
  ImportedRow,
  ImportIssue,
  ImportKind,
  RowEntry,
} from "@quorvex/contracts/hoursImport";
import { poundsOf } from "../../money/pounds.ts";
import {
  hoursOf,
  isBlank,
  isNear,
  numberOr0,
  parseHours,
  parseNumber,
  parseTime,
  sumOf,
  UNREADABLE,
} from "../cells/cellValues.ts";
import {
  COVERS,
  EMPLOYER,
  hasRemarks,
  isAnswer,
  refuses,
  ROLE,
  NEW_PAY,
  SAYS_WHAT_FOR,
  SAYS_WHO_LEFT,
  saysMore,
  WHAT_WAS_DONE,
} from "../words/harmlessColumns.ts";
import { normHeader } from "../cells/headers.ts";
import {
  BANK_HOLIDAY,
  isGrossPay,
  isTotalPay,
  KIND_OF_PAY,
  namedKind,
  namesDuty,
  namesExtraPay,
  repaidIn,
  saysAway,
  TAKEN_OFF,
  takesOff,
  withoutExtraPay,
} from "../words/namedKind.ts";
import { dateIn, isOnlyDate } from "../words/olderDates.ts";
import { timesOf } from "../people/overtimeRates.ts";
import { isNamedHours, isPlainHours } from "../words/plainHours.ts";
import { concernsPay, isOfPay } from "./rowNotes.ts";
import { isClockTime } from "./shiftColumns.ts";
import {
  hoursOlder,
  MINUTES,
  notImported,
  shortText,
  type UnreadColumn,
  type UnreadColumns,
} from "./unreadColumns.ts";

/** Above this, a number is a day of a spreadsheet, a yearly salary or a telephone number. */
const LARGEST = 20_000;
const WITH_UNIT = /^(\d+(?:\.\d+)?)\s*(?:h|hrs?|hours?|days?)$/iu;
/** "09:00-17:00" and "9am to 5pm", without their spaces. */
const SHIFT_TIMES = /^\d{1,2}(?:[:.]\d{2})?(?:am|pm)?(?:[-–]|to)\d{1,2}(?:[:.]\d{2})?(?:am|pm)?$/iu;
const CLOCK_TIMES = /\d+(?:[:.]\d+)?\s*(?:am|pm|h|hrs?|hours?)?(?![a-z])/giu;
/** What a day of a rota says beside its hours, if the total has them. */
const USUAL_WORDS: ReadonlySet<string> = new Set(
  ", n a, x, to, early, late, long day, night, nights, day, d, e, n".split(", "),
);
const ABSENCES: readonly (readonly ["holiday" | "sick", RegExp])[] = [
  ["holiday", /^(?:h|hols?|holidays?|al|a l|annual leave|leave)$/u],
  ["sick", /^(?:s|covid|flu|ill|illness|migraine|sick|sickness|ssp)$/u],
];

/** Null for a cell without a number. "7:30" is one, too. */
function numberIn(
  cell: ImportCell | undefined,
  { decimal }: ColumnMapping["format"],
): number | null {
  const [, beforeUnit] = (typeof cell === "string" && WITH_UNIT.exec(cell.trim())) || [];
  const number = parseNumber(beforeUnit ?? cell, decimal);
  if (typeof number === "number") return Math.abs(number) < LARGEST ? number : 0;
  const hours = typeof cell === "string" ? parseHours(cell, "hhmm") : null;
  return hours !== null && hours !== UNREADABLE ? hoursOf(hours) : null;
}

/** What the hours of a row may be the total of: the normal ones, alone or with others. */
function hoursRead(entries: readonly RowEntry[]): number[] {
  const sums = { normal: 0, overtime: 0, holiday: 0, sick: 0 };
  for (const entry of entries)
    if (entry.kind in sums) sums[entry.kind as keyof typeof sums] += hoursOf(entry);
  const { normal, overtime, holiday, sick } = sums;
  const worked = normal + overtime;
  const totals = [normal, worked, normal + holiday, worked + holiday, worked + holiday + sick];
  return totals.filter((hours) => hours > 0);
}

function hoursDiffer(hours: number, other: number, header?: string): ImportIssue {
  const params = { hours, other, ...(header !== undefined && { header }) };
  return { code: "HOURS_DIFFER", level: "warning", params };
}

interface Row {
  cells: ImportCells;
  /** Null for a cell without a number. */
  numbers: readonly (number | null)[];
  entries: readonly RowEntry[];
  hours: readonly number[];
  columns: UnreadColumns;
  /** Columns such as "Description" that only say what the row's amount is for. */
  ofAmounts: ReadonlySet<UnreadColumn>;
  isRepaid: boolean;
  /** Its amounts, and the shares that are written as "3%". */
  pounds: readonly number[];
  shares: readonly number[];
}

/** Days and weeks are harmless if the row's hours are their total. A rota's total may leave out an unpaid break a day. */
function timeIssues({ cells, entries, hours, columns, numbers }: Row): ImportIssue[] {
  const { times, areMore, isRota } = columns;
  const filled = times.filter(({ index }) => numbers[index]);
  if (areMore) return filled.map(({ issue }) => issue);
  if (filled.length === 0) return [];
  const sum = sumOf(filled, ({ index }) => numbers[index] ?? 0);
  const breaks = isRota ? filled.length : 0;
  const isTotal = (one: number) => isNear(one, sum) || (sum > one && sum - one <= breaks);
  // "Sat" and "Sun" can be the overtime, or what the total has beside "Weekday hours".
  const isEntry = entries.some((entry) => isNear(hoursOf(entry), sum));
  if (isEntry || hours.some(isTotal)) return [];
  const least = Math.min(...hours);
  const isWhole = isRota || times.length > 1;
  if (hours.length === 0 || !isWhole || least < sum) return filled.map(({ issue }) => issue);
  const hasClockTimes = times.some(({ index }) => {
    return numbers[index] === null && /\d/u.test(String(cells[index] ?? ""));
  });
  return hasClockTimes ? [] : [hoursDiffer(least, sum)];
}

function absenceNamed(words: string): "holiday" | "sick" | undefined {
  return ABSENCES.find(([, named]) => named.test(words))?.[0];
}

/** True for an absence whose hours are imported from another column. */
function isImported(words: string, entries: readonly RowEntry[]): boolean {
  const absence = absenceNamed(words);
  return entries.some(({ kind }) => kind === absence);
}

/** "sick" of "Sick 9am-5pm". */
export function withoutTimes(cell: ImportCell | undefined): string {
  return normHeader(
    String(cell ?? "")
      .replaceAll(CLOCK_TIMES, " ")
      .toLowerCase(),
  );
}

/** Dates, employers and roles are usually harmless: only the whole file shows it. */
export function textNotImported(
  header: string,
  cell: ImportCell | undefined,
  usual?: "date" | "employer" | "role",
): ImportIssue {
  const text = shortText(String(cell));
  return notImported({ header, text, ...(usual && { usual }) });
}

/** True for "BH", but not for "BH 8", which may have been worked. */
function isBankHoliday(cell: ImportCell | undefined): boolean {
  const text = String(cell ?? "");
  return BANK_HOLIDAY.test(text) && normHeader(text.replace(BANK_HOLIDAY, "")) === "";
}

function wordsOf(cell: ImportCell | undefined): string {
  return isBankHoliday(cell) ? "holiday" : withoutTimes(cell);
}

/** What "HOL 4" and "sick" say. */
export function absenceIn(text: string): "holiday" | "sick" | undefined {
  return absenceNamed(wordsOf(text));
}

/** "HOL 4" and "sick", but not "9am-5pm" and "Day off". */
function absenceIssues({ cells, entries, columns, numbers }: Row): ImportIssue[] {
  const inPlaceOfHours = columns.paidTimes.filter(({ index }) => {
    const cell = cells[index];
    return typeof cell === "string" && absenceIn(cell) !== undefined;
  });
  // "Holiday (days): 1" has a remark of its own.
  const isCounted = (words: string) =>
    absenceNamed(words) === "holiday" &&
    columns.others.some(
      (one) =>
        numbers[one.index] && one.issue.params["unit"] && namedKind(one.header) === "holiday",
    );
  return [...columns.times, ...inPlaceOfHours].flatMap(({ index, header }) => {
    const cell = cells[index];
    const words = wordsOf(cell);
    const isNumber = typeof cell !== "string" || numbers[index] !== null;
    const isUsual = isNumber || USUAL_WORDS.has(words) || DAY_OFF.test(words);
    const isTold = isImported(words, entries) || isCounted(words);
    return isUsual || isTold ? [] : textNotImported(header, cell);
  });
}

function againIssue(
  { header, again, issue }: UnreadColumn,
  cell: ImportCell | undefined,
  { entries, hours, columns: { format }, pounds }: Row,
): ImportIssue | null {
  const read = parseHours(cell, format.hoursFormat, format.decimal);
  if (read === null || read === UNREADABLE) return null;
  const other = hoursOf(read);
  const [first] = hours;
  // Much fewer hours may be extra ones, and the agreed ones be due, too.
  if (again === "agreedHours") return hours.some((one) => one * 2 >= other) ? null : issue;
  if (again === "total") {
    // Pounds are many more, or the sum of the row's amounts. Overtime can count one and a half times.
    const multiplied = sumOf(entries, (entry) => hoursOf(entry) * timesOf(entry.multiplier));
    const isKnown = isNear(sumOf(pounds), other) || isNear(multiplied, other);
    if (first === undefined || isKnown || other > Math.max(...hours) * 2) return null;
  }
  if (first === undefined) return issue;
  return hours.some((one) => isNear(one, other)) ? null : hoursDiffer(first, other, header);
}

/** In pence: the only payment of a row, if its heading leaves open what it is for. Otherwise 0. */
function openAmount([only, ...others]: readonly RowEntry[], { purpose }: UnreadColumns): number {
  const isOpen = others.length === 0 && (only?.column ?? purpose) !== undefined;
  return isOpen && only?.code === null ? (only.amountPence ?? 0) : 0;
}

/** "Mileage" is paid back, and isn't pay. "Bonus already paid" says more than what the amount is for. */
function purposeIn(
  text: string,
  isOpen: boolean,
): { expenses: string | undefined; isAll: boolean } {
  const repaid = repaidIn(text);
  const expenses = isOpen ? repaid : undefined;
  const isMore = isOfPay(withoutExtraPay(text).replace(KIND_OF_PAY, ""));
  return { expenses, isAll: repaid === expenses && !isMore };
}

/** 0.03 for "3%". */
const shareIn = (cell: ImportCell) =>
  Number(/^(\d+(?:\.\d+)?)\s?%$/u.exec(String(cell).trim())?.[1]) / 100;

const PRICE = /\b(?:each|per|price|rate)\b/u;

/**
 * True for "Lets: 4" and "Commission per let: £50" beside "Commission: £200", for what 3% of it are, and for "Total commission"
 * beside its parts.
 */
function explainsPay(column: UnreadColumn, number: number | null, row: Row): boolean {
  const { issue, isShare, paidEach, parts } = column;
  const { columns, numbers, pounds, shares } = row;
  const count = number ?? 0;
  const sumAt = (places: readonly number[]) => sumOf(places, (at) => numbers[at] ?? 0);
  const isPaid = ({ again, index }: UnreadColumn) =>
    again === "total" && isNear(sumOf(pounds), sumAt([index]));
  const isCounted = paidEach !== null && (number === 1 || columns.others.some(isPaid));
  const isSum = parts.length > 0 && isNear(sumAt(parts), count);
  if (number !== null && (isCounted || isSum)) return true;
  if (issue.params["areExpenses"] || pounds.length === 0) return false;
  const prices = columns.others.filter(
    (other) => other !== column && PRICE.test(`${other.heading} ${column.heading}`),
  );
  const factors = [...shares, paidEach ?? 0, ...prices.map(({ index }) => sumAt([index]))];
  const products = factors.map((times) => count * times).filter((product) => product > 0);
  return isShare || products.some((product) => pounds.some((sum) => isNear(product, sum)));
}

/** "Miles" says what "Mileage @ 45p" is for. */
const DISTANCE = /\b(?:km|miles)\b/u;

/** True if other cells of the row say it, too: a sum of what is counted here, or the hours between two times. */
function isSaidBeside(column: UnreadColumn, number: number | null, row: Row): boolean {
  if (explainsPay(column, number, row)) return true;
  const isMoney = ({ heading }: UnreadColumn) =>
    heading.includes("mileage") && !DISTANCE.test(heading);
  // "Receipts: 3" and "Travel: £42.50" beside what is claimed. An advance may have to be taken off.
  const mayBePay =
    TAKEN_OFF.test(column.header) || namesExtraPay(column.header) || namesDuty(column.header);
  if (row.isRepaid && number !== null && !mayBePay) return true;
  // "Days holiday" beside the hours of these days.
  const mayBeDays = column.issue.params["unit"] && !column.isChosen;
  if (mayBeDays && row.entries.some(({ kind }) => kind === namedKind(column.header))) return true;
  if (DISTANCE.test(column.heading) && row.columns.others.some(isMoney)) return true;
  if (row.hours.length === 0) return false;
  // But 30 minutes beside 38 hours come on top of them.
  if (number !== null && MINUTES.test(column.heading))
    return row.hours.some((one) => isNear(one, number / 60));
  const cell = row.cells[column.index];
  if (column.isClock && typeof parseTime(cell) === "number") return true;
  // Below "Shift", but not below "Overtime" nor "Call-out".
  return SHIFT_TIMES.test(String(cell).replaceAll(/\s/gu, "")) && isPlainHours(column.heading);
}

/** What to say of "17:30" that isn't said beside it. Without hours there, somebody has forgotten to clock out. */
function clockIssue(
  { header, isClock, ofTimes, hasPay }: UnreadColumn,
  cell: ImportCell | undefined,
): ImportIssue | null {
  if (isClock) return typeof parseTime(cell) === "number" ? textNotImported(header, cell) : null;
  return hasPay && isClockTime(cell) ? ofTimes : null;
}

function numberIssue(column: UnreadColumn, row: Row): ImportIssue | null {
  const { index, header, heading, hasPay, again, issue } = column;
  // Rows are often numbered in front of the names.
  const isRowNumber = heading === "" && index === 0;
  const isOfHours = row.hours.length > 0 && WHAT_WAS_DONE.test(heading) && !header.includes("£");
  if (isRowNumber || isOfHours || !hasPay) return null;
  return again ? againIssue(column, row.cells[index], row) : issue;
}

function dateIssue(
  { header, heading }: UnreadColumn,
  cell: ImportCell | undefined,
  { columns: { period, format } }: Row,
): ImportIssue | null {
  const isDate = isOnlyDate(cell);
  if (isDate && SAYS_WHO_LEFT.test(heading)) return textNotImported(header, cell);
  // "SMP from 7 Sep" says more than when the work was done.
  const saysWhen = isDate || !hasRemarks(heading);
  if (saysWhen && period && dateIn(cell, period, format.dateFormat) === "before")
    return hoursOlder(String(cell).trim());
  return isDate ? textNotImported(header, cell, "date") : null;
}

function textIssue(column: UnreadColumn, row: Row): ImportIssue | null {
  const { index, header, heading, hasTexts } = column;
  const cell = row.cells[index];
  const isAway = !COVERS.test(heading) && saysAway(String(cell));
  if (!hasTexts && !refuses(cell, heading) && !isAway)
    return EMPLOYER.test(heading) ? textNotImported(header, cell, "employer") : null;
  const dated = dateIssue(column, cell, row);
  // "Fri 18th" below "Holiday dates" says when the holiday was that the row has.
  const isOfEntry = row.entries.some(({ kind }) => kind === namedKind(header));
  if (dated && !(isOfEntry && dated.params["usual"] === "date")) return dated;
  // "Lane End kitchen" is where somebody worked.
  const isPlace = heading === "job" && !concernsPay(String(cell));
  const isHarmless =
    isPlace ||
    (column.isShare && row.pounds.length > 0) ||
    (isOfEntry && !hasRemarks(heading) && !concernsPay(String(cell))) ||
    row.ofAmounts.has(column) ||
    !saysMore(cell, heading) ||
    isImported(withoutTimes(cell), row.entries);
  return isHarmless ? null : textNotImported(header, cell, ROLE.test(heading) ? "role" : undefined);
}

function otherIssue(column: UnreadColumn, row: Row): ImportIssue | null {
  const { index, header, heading, isChosen, again, issue } = column;
  const cell = row.cells[index];
  if (isBlank(cell)) return null;
  if (isAnswer(cell, heading))
    return saysMore(String(cell), heading) ? textNotImported(header, cell) : null;
  // "60 hrs" is no number of a column of notes.
  const areNotes = hasRemarks(heading) || SAYS_WHAT_FOR.test(heading);
  const isNote = areNotes && /\p{L}/u.test(String(cell));
  const number = isNote ? null : (row.numbers[index] ?? null);
  // Most zeros say nothing, but "Payable hours: 0" does.
  const [first] = row.hours;
  if (number === 0) return again === "hours" && first ? hoursDiffer(first, 0, header) : null;
  if (isChosen) return issue;
  if (isSaidBeside(column, number, row)) return null;
  const ofTime = clockIssue(column, cell);
  if (ofTime) return ofTime;
  return number === null ? textIssue(column, row) : numberIssue(column, row);
}

/** The first column of total pay, or else a "Total" or "Total to pay" that is too much for hours. */
export function grossIn(
  cells: ImportCells,
  { others, format }: UnreadColumns,
  entries: readonly RowEntry[],
): ImportedRow["gross"] {
  const numberOf = ({ index }: UnreadColumn) => numberOr0(cells[index], format.decimal);
  const most = Math.max(0, ...hoursRead(entries)) * 2;
  const isTotal = ({ again, header }: UnreadColumn) =>
    again === "total" || (most > 0 && /\bto pay$/iu.test(header) && isTotalPay(header));
  const column =
    others.find(({ header }) => isGrossPay(header) && !/\bbasic\b/iu.test(header)) ??
    others.find((one) => isTotal(one) && numberOf(one) > most);
  const pounds = column ? numberOf(column) : 0;
  return column && pounds ? { header: column.header, pence: Math.round(pounds * 100) } : undefined;
}

interface FoundIssue {
  column: UnreadColumn;
  issue: ImportIssue | null;
}

/** Without "Library: 12" and "School: 8" beside 20 hours: these were worked there. */
function withoutPlaces(
  found: readonly FoundIssue[],
  { hours, columns, numbers }: Row,
): readonly FoundIssue[] {
  const places = found.filter(
    ({ column, issue }) => issue === column.issue && columns.places.has(column),
  );
  const sum = sumOf(places, ({ column }) => numbers[column.index] ?? 0);
  const areHours = hours.some((one) => isNear(one, sum));
  // Customers pay for some of the hours, and "Non-billable hours" are the others.
  const isPart = ({ column }: FoundIssue) =>
    hours.length > 0 && column.heading === "billable hours";
  return found.filter((one) => !(areHours && places.includes(one)) && !isPart(one));
}

/** "5 hours" and "Hours on Friday" say what pounds are for. */
const HOURS_ALONE = /^(?:(?:basic|normal|standard|total) )?(?:hours|hrs)(?: worked)?$/iu;
/** Below "Amount", "Hours: 71.5" and "Overtime hours: 4" aren't pounds. More are, even in a month. */
const MOST_HOURS = 250;
const MOST_OVERTIME = 40;

/** The row's amount is for expenses such as mileage or, as `reason` says, a new salary or a deduction. */
interface NotPaid {
  reason: string | undefined;
  pence: number;
}

/**
 * What to say of a row's other cells. `kind` is what a column such as "Description" says of an amount whose heading leaves it open.
 */
export function unreadIssues(
  cells: ImportCells,
  columns: UnreadColumns,
  entries: readonly RowEntry[],
): { issues: ImportIssue[]; notPaid?: NotPaid; kind: ImportKind | undefined } {
  const { others, older, format } = columns;
  const amounts = entries.filter(({ amountPence: pence }) => pence !== null);
  const amountPence = openAmount(amounts, columns);
  // "Type" can be that of the hours.
  const areAmounts = amounts.length > 0 && amounts.every(({ code }) => code === null);
  const described = areAmounts ? others.filter(({ heading }) => SAYS_WHAT_FOR.test(heading)) : [];
  const texts = described.map(({ index }) => String(cells[index] ?? ""));
  const said = texts.map((text) => purposeIn(text, amountPence > 0));
  const ofRow = said.find(({ expenses }) => expenses)?.expenses;
  const areHours = texts.some((text) => HOURS_ALONE.test(text.trim()));
  const mayBeHours = (most: number) =>
    amountPence <= most * 100 && !cells.some((cell) => String(cell).includes("£"));
  const kind =
    areHours && mayBeHours(MOST_HOURS)
      ? "normal"
      : texts.flatMap((text) => namedKind(text) ?? [])[0];
  const repaid = amountPence > 0 ? (columns.repaid ?? ofRow) : undefined;
  const ofAmount = { header: repaid, number: poundsOf(amountPence), areExpenses: true };
  // A bonus beside a new salary is due now, and so is what is owed since then.
  const isNewPay = !/\b(?:arrears|back ?(?:dated )?pay|bonus|commission)\b/iu.test(texts.join(" "));
  const reason = texts.find(
    (text) =>
      amountPence > 0 &&
      ((isNewPay && NEW_PAY.test(text)) ||
        takesOff(text) ||
        (mayBeHours(MOST_OVERTIME) && isNamedHours(text) && !/\d/u.test(text))),
  );
  const isTakenOff = reason !== undefined && takesOff(reason);
  const isRepaid = repaid !== undefined;
  const pounds = entries.flatMap(({ amountPence: pence }) => (pence ? pence / 100 : []));
  const shares = (pounds.length === 0 ? [] : cells).map(shareIn);
  const numbers = cells.map((cell) => numberIn(cell, format));
  const hours = hoursRead(entries);
  const ofAmounts = new Set(reason ? [] : described.filter((_, at) => said[at]?.isAll));
  const row = { cells, numbers, entries, hours, columns, ofAmounts, isRepaid, pounds, shares };
  const found = withoutPlaces(
    others.map((column) => ({ column, issue: otherIssue(column, row) })),
    row,
  );
  const lacking = found.filter(({ column, issue }) => issue === column.issue);
  // "Basic pay" may be all that somebody gets.
  const isWhole = ({ header }: UnreadColumn) =>
    isTotalPay(header) && !/\b(?:basic|salary)\b/iu.test(header);
  const isExplained = (column: UnreadColumn) =>
    column.again === "total"
      ? lacking.length > 0
      : isWhole(column) && lacking.some((other) => !isWhole(other.column));
  const issues = [
    ...(repaid ? [notImported(ofAmount)] : []),
    ...(isTakenOff ? [notImported({ header: "", number: -poundsOf(amountPence) })] : []),
    ...older.flatMap(({ index, issue }) => (numbers[index] ? issue : [])),
    ...found.flatMap(({ column, issue }) => {
      // The numbers that aren't imported explain why a total differs.
      if (isExplained(column)) return [];
      const number = numbers[column.index];
      if (issue !== column.issue || typeof number !== "number") return issue ?? [];
      return notImported({ ...issue.params, number, ...(column.saysPay && { saysPay: true }) });
    }),
    ...timeIssues(row),
    ...absenceIssues(row),
  ];
  const notPaid = isRepaid || reason !== undefined ? { reason, pence: amountPence } : undefined;
  return { issues, ...(notPaid && { notPaid }), kind };
}
