/** What the first rows of a file say of a column whose heading leaves it open. */
import type {
  ColumnMapping,
  ImportCell,
  ImportCells,
  MappedColumn,
} from "@quorvex/contracts/hoursImport";
import { meaningOfBasic } from "../words/basicColumn.ts";
import {
  hoursIn,
  isBlank,
  isNear,
  numberOr0,
  parseHours,
  parseNumber,
  sumOf,
  UNREADABLE,
} from "../cells/cellValues.ts";
import { isTimeHeading } from "../words/dayHeadings.ts";
import { paysNothing, SAYS_WHAT_FOR, saysSalary, SOLD } from "../words/harmlessColumns.ts";
import { normHeader, saysHours } from "../cells/headers.ts";
import {
  extraPayIn,
  isGrossPay,
  isKindAlone,
  isPayOfOvertime,
  isSurelyExtraPay,
  isTotalPay,
  LESS,
  LOWEST_RATE,
  mayBeExtraPay,
  namedKind,
  namesMoney,
  payOfCount,
  withoutMonth,
} from "../words/namedKind.ts";
import { normalizeRows } from "../rows/normalizeRows.ts";
import { isNamedHours, mayBePaidMore } from "../words/plainHours.ts";
import { isRate } from "../rows/rateColumns.ts";
import { TOTAL, wholeOf } from "../rows/wholeHours.ts";

export interface FirstRows {
  headers: readonly string[];
  /** Those below the headings. */
  rows: readonly ImportCells[];
  /** The length of the work period. */
  days: number;
}

const asHours = (cell?: ImportCell) => parseHours(cell, "decimal");

/** True for 96 and 4, but not for 38 and 38.25: these are the same hours, clocked and rounded. Nor for those of a week and its month. */
export function areOtherHours(columns: readonly string[], { headers, rows }: FirstRows): boolean {
  const times = [/\bmonth(?:ly)?\b/iu, /\bweek(?:ly)?\b/iu];
  if (times.every((time) => columns.some((source) => time.test(source)))) return false;
  const places = columns.map((source) => headers.indexOf(source));
  return rows.every((cells) => {
    const [most = 0, next = 0] = places.map((at) => hoursIn(cells[at])).toSorted((a, b) => b - a);
    return next * 2 < most || most === 0;
  });
}

/** True if the columns at `parts` add up to the one at `total` in each row. */
function addUp(
  rows: readonly ImportCells[],
  parts: readonly number[],
  total: number,
  numberIn: (cells: ImportCells) => (at: number) => number = (cells) => (at) => hoursIn(cells[at]),
): boolean {
  const isSum = (cells: ImportCells) =>
    isNear(sumOf(parts, numberIn(cells)), numberIn(cells)(total));
  return rows.length > 0 && rows.every(isSum);
}

function cellsBelow(source: string, { headers, rows }: FirstRows): (ImportCell | undefined)[] {
  const index = headers.indexOf(source);
  return rows.map((cells) => cells[index]);
}

/** "Y" below "Overtime" only says that there was some, and "10%" below "Service charge" isn't a sum. */
export function hasOnlyWords(
  source: string,
  file: FirstRows,
  parse: (cell?: ImportCell) => unknown = asHours,
): boolean {
  const found = cellsBelow(source, file).flatMap((cell) => parse(cell) ?? []);
  return found.length > 0 && found.every((one) => one === UNREADABLE);
}

export function hasHoursBelow(source: string, file: FirstRows): boolean {
  return cellsBelow(source, file).some((cell) => hoursIn(cell) > 0);
}

/** In pounds. Hardly anybody has more an hour. */
const HIGHEST_RATE = 60;

/** "Hourly pay: 14.50" is the rate, but 510 is the pay of those who are paid by the hour. */
export function isHourlyPay(source: string, file: FirstRows): boolean {
  const numbers = cellsBelow(source, file).map((cell) => numberOr0(cell));
  return (
    /^hourly (?:pay|wages?)$/u.test(normHeader(source)) &&
    numbers.every((number) => number >= LOWEST_RATE && number <= HIGHEST_RATE)
  );
}

/** In pounds. An hour costs more. */
const LESS_THAN_AN_HOUR = 8;

/** True for "Holiday: 8" and "Holiday: 40" beside the gross pay: £8 would be less than an hour's pay. */
export function areTooFewPounds(source: string, file: FirstRows): boolean {
  const numbers = cellsBelow(source, file).map((cell) => numberOr0(cell));
  return (
    numbers.every((number) => Number.isInteger(number * 4)) &&
    numbers.some((number) => number > 0 && number <= LESS_THAN_AN_HOUR)
  );
}

/**
 * "On call £", "On call: £240", or 240 that the gross pay has beside another sum. "On call: 2" is a count, and "On call: 16" can
 * be hours.
 */
export function arePounds(source: string, file: FirstRows): boolean {
  const { headers, rows } = file;
  if (namesMoney(source) || isInPay(source, file)) return true;
  const index = headers.indexOf(source);
  return rows.some((cells) => {
    if (String(cells[index] ?? "").includes("£")) return true;
    const sums = cells.map((cell) => numberOr0(cell));
    const own = sums[index] ?? 0;
    const isMoney = (header = "") => saysSalary(normHeader(header)) || namesMoney(header);
    // Behind pounds, "Total" is pay, too.
    const isPart = (gross: number, header = "") =>
      sums.some((sum, at) => {
        const isSum = sum > 0 && Math.abs(sum + own - gross) < 0.01;
        return isSum && (isGrossPay(header) || (isTotalPay(header) && isMoney(headers[at])));
      });
    return own > 0 && sums.some((sum, at) => isPart(sum, headers[at]));
  });
}

/** True for "Overtime" between "Basic pay" and "To pay", if these columns add up in each row: all of them are pounds. */
function isInPay(source: string, file: FirstRows): boolean {
  const { headers } = file;
  const at = headers.indexOf(source);
  const isPay = (header: string) =>
    saysSalary(normHeader(header)) ||
    (isTotalPay(header) && (namesMoney(header) || isBasicSalary(header, file)));
  const from = headers.findIndex(isPay);
  const to = headers.findIndex((header, index) => index > at && isTotalPay(header));
  const rateAt = headers.findIndex(isRate);
  const hoursAt = headers.findIndex((header, index) => index > from && saysHours(header));
  const poundsIn = (cells: ImportCells) => (index: number) => {
    const pounds = numberOr0(cells[index]);
    // The hours of whoever has no salary are paid at the rate beside them.
    if (index === rateAt && pounds > 0) return pounds * hoursIn(cells[hoursAt]);
    return LESS.test(headers[index] ?? "") ? -Math.abs(pounds) : pounds;
  };
  const parts = [...headers.keys()].slice(from, to);
  // "O/T hours" can stand between "Basic pay" and "O/T pay".
  const ofPay = parts.filter((part) => part === at || !saysHours(headers[part]));
  const isSum = [parts, ofPay].some((some) => addUp(peopleIn(file), some, to, poundsIn));
  return from >= 0 && from < at && to > at && isSum;
}

/** True for "Overtime pay" in a sheet of pay without hours that it could be the pay for. */
function isOvertimeAlone(source: string, file: FirstRows): boolean {
  const isOvertime = (heading: string) => namedKind(heading) === "overtime";
  if (file.headers.filter(isOvertime).length !== 1 || !isOvertime(source)) return false;
  if (isKindAlone(source) && isInPay(source, file)) return true;
  const isPay = isPayOfOvertime(source) || (isKindAlone(source) && arePounds(source, file));
  return isPay && !file.headers.some((other) => saysHours(other) || isTimeHeading(other));
}

/** What somebody is paid for. The employer's NI, a pension and materials can be in a total, too. */
const WORK_DONE =
  /\b(?:(?<!\b(?:holiday|mileage) )allowance|classes|exams?|extras?|lessons|money|^other pay$|price ?work|sessions|shifts)\b/iu;

/** In pounds. A higher salary is that of a year, and so are the allowances beside it. */
const HIGHEST_IN_MONTH = 10_000;

/** True for "Classes" and "Car allowance" beside a salary, if the total of the pay has them. */
function isOtherPay(source: string, file: FirstRows): boolean {
  const isOfYear = file.headers.some(
    (header, at) =>
      isTotalPay(header) && peopleIn(file).some((cells) => numberOr0(cells[at]) > HIGHEST_IN_MONTH),
  );
  // "Other pay" can be that of the holiday hours beside it, unless these have a rate of their own.
  const isOfHours =
    /^other pay$/iu.test(source) &&
    file.headers.some(
      (other, at) =>
        ["holiday", "overtime", "sick"].includes(namedKind(other) ?? "") &&
        hasHoursBelow(other, file) &&
        !namesMoney(other) &&
        !isRate(other) &&
        !isRate(file.headers[at + 1] ?? ""),
    );
  return WORK_DONE.test(source) && !isOfYear && !isOfHours && isInPay(source, file);
}

/** True for "£" or "Add to pay" beside "Bonus" in a list of changes. */
function isListed(source: string, headers: readonly string[]): boolean {
  return (
    /^£$|^add(?:itions)? to (?:the )?pay$/iu.test(source.trim()) &&
    headers.some((other) => SAYS_WHAT_FOR.test(normHeader(other))) &&
    !headers.some((other) => saysHours(other) || isTimeHeading(other) || isTotalPay(other))
  );
}

/** True for "Bonus Sep" beside "Bonus Oct": one of them has been paid. */
function isOfMonths(source: string, headers: readonly string[]): boolean {
  const own = normHeader(source);
  const kind = withoutMonth(own);
  const isOfOther = (heading: string) =>
    heading !== own && heading !== kind && withoutMonth(heading) === kind;
  return kind !== own && headers.some((other) => isOfOther(normHeader(other)));
}

/** True for "On call" and "Extra pay" in pounds, unless they say what something beside them comes to. */
function isOtherExtraPay(source: string, file: FirstRows): boolean {
  const { headers } = file;
  // "Call-outs: £30" beside "Call-out pay: £90" is the price of each.
  const isPrice = payOfCount(source, headers) !== undefined;
  const isOfOvertime =
    /\bpay\b/iu.test(source) &&
    headers.some((other) => namedKind(other) === "overtime" || mayBePaidMore(other));
  return mayBeExtraPay(source) && !isPrice && !isOfOvertime && arePounds(source, file);
}

/** True for a column of sums that come on top of the pay for the hours. */
export function isPaidOnTop(source: string, file: FirstRows): boolean {
  const { headers } = file;
  // In the report of a till, the guests have paid the service charge.
  const isOfGuests =
    /service charge/iu.test(source) && headers.some((other) => SOLD.test(normHeader(other)));
  // "Tips share: 0.6" is a part of the tips.
  const isPart =
    /\bshare\b/iu.test(source) && cellsBelow(source, file).every((cell) => numberOr0(cell) <= 1);
  const isPaid =
    isListed(source, headers) ||
    (isSurelyExtraPay(source) && extraPayIn(source, headers).length === 0) ||
    isOvertimeAlone(source, file) ||
    isOtherPay(source, file) ||
    isOtherExtraPay(source, file);
  return (
    isPaid &&
    !isPart &&
    !isOfMonths(source, headers) &&
    !isOfGuests &&
    !hasOnlyWords(source, file, parseNumber)
  );
}

/** The rows without the totals below them. */
function peopleIn({ rows }: FirstRows): readonly ImportCells[] {
  return rows.filter((cells) => !cells.some((cell) => TOTAL.test(normHeader(cell))));
}

/** Undefined if nobody has anything there. */
function meaningBelow(
  basic: string,
  file: FirstRows,
): ReturnType<typeof meaningOfBasic> | undefined {
  const at = file.headers.indexOf(basic);
  const cells = peopleIn(file).flatMap((row) => (isBlank(row[at]) ? [] : (row[at] ?? [])));
  return cells.length > 0 ? meaningOfBasic(cells, file.days) : undefined;
}

/** True for "Basic" and "Basic pay" with a salary. */
export function isBasicSalary(basic: string, file: FirstRows): boolean {
  return meaningBelow(basic, file) === "salary";
}

/**
 * True for "Basic" with hours, beside others. Numbers that may be rates are hours if the total counts them, and beside "Total
 * hours" that don't, they may be the agreed ones.
 */
export function areBasicHours(basic: string, file: FirstRows): boolean {
  const { headers } = file;
  const isPart = (source: string) =>
    isNamedHours(source) || (isKindAlone(source) && namedKind(source) !== "commission");
  const others = headers.filter((one) => isPart(one) && !TOTAL.test(normHeader(one)));
  const [own = -1, ...parts] = [basic, ...others].map((source) => headers.indexOf(source));
  const totals = headers.flatMap((source, at) => (TOTAL.test(normHeader(source)) ? at : []));
  const meaning = meaningBelow(basic, file);
  // In a month, "Worked: 20" can be days.
  const areDays = peopleIn(file).every((cells) => hoursIn(cells[own]) <= file.days);
  if (areDays && (parts.length === 0 || normHeader(basic) === "worked")) return false;
  const isWorked = (one: string) => one !== basic && /\b(?:actual|worked)\b/u.test(normHeader(one));
  if (parts.length === 0 && (namesMoney(basic) || headers.some(isWorked))) return false;
  const isSure = meaning === "hours" && !totals.some((total) => saysHours(headers[total]));
  const people = peopleIn(file).filter((cells) => !isBlank(cells[own]));
  const isInTotal = totals.some((total) => addUp(people, [own, ...parts], total));
  return isSure || (meaning !== "salary" && isInTotal);
}

/** True for "Total" beside "Shop hours" and "Kitchen hours", if it adds them up in each row. */
export function addsUpHours(total: string, { headers, rows }: FirstRows): boolean {
  const parts = headers.flatMap((one, at) => (saysHours(one) && one !== total ? at : []));
  return parts.length > 1 && addUp(rows, parts, headers.indexOf(total));
}

/** True if "Total" has the `hours` and all of these, such as "O/T" and "Holiday": then none of them are pounds. */
export function areInTotalHours(
  others: readonly string[],
  hours: readonly string[],
  file: FirstRows,
): boolean {
  const { headers } = file;
  const parts = [...new Set([...hours, ...others])].map((source) => headers.indexOf(source));
  const isTotal = (header: string, at: number) =>
    TOTAL.test(normHeader(header)) && !parts.includes(at);
  return (
    hours.length > 0 &&
    headers.some((header, at) => isTotal(header, at) && addUp(peopleIn(file), parts, at))
  );
}

/** "Sessions" beside "Rate" and "To pay", if each row multiplies them: the rate is for these. */
export function unitsOfRate(rate: string, { headers, rows }: FirstRows): string | undefined {
  const rateAt = headers.indexOf(rate);
  const paid = rows
    .map((cells) => cells.map((cell) => numberOr0(cell)))
    .filter((row) => (row[rateAt] ?? 0) >= LOWEST_RATE);
  // The total of a month's pay can have a salary, too.
  const salaryAt = headers.findIndex((header) => saysSalary(normHeader(header)));
  // "Sleep-in pay" is paid as it stands.
  const isPay = (at: number, payAt: number) =>
    new Set([at, payAt, rateAt]).size === 3 &&
    at !== salaryAt &&
    !isSurelyExtraPay(headers[payAt] ?? "") &&
    paid.every((row) => {
      const salary = row[salaryAt] ?? 0;
      const pay = (row[at] ?? 0) * (row[rateAt] ?? 0);
      return [pay, pay + salary].some((sum) => isNear(sum, row[payAt] ?? 0));
    });
  const units = headers.filter(
    (_, at) => paid.some((row) => row[at]) && headers.some((_one, payAt) => isPay(at, payAt)),
  );
  return paid.length > 1 && units.length === 1 ? units[0] : undefined;
}

/** Of a shift from 8 to 18 with "Hours: 10" and "Overtime: 2", the hours have the overtime, too. */
export function withOvertimeOfClock(
  mapping: ColumnMapping,
  { headers, rows }: FirstRows,
): ColumnMapping {
  const columns = mapping.columns.map((column) =>
    column.kind === "overtime" ? { ...column, isIncluded: true } : column,
  );
  const tooLong = (read: ColumnMapping) =>
    normalizeRows({ headers, rows, firstRowNo: 1 }, read)
      .flatMap(({ issues }) => issues)
      .filter(({ params }) => params["isClock"]).length;
  const included = { ...mapping, columns };
  return tooLong(included) < tooLong(mapping) ? included : mapping;
}

/** Overtime is among the total if that is the sum of all others, as 42 are 40 on the days, or in "Contracted", and 2. */
export function withInclusionsOfDays(mapping: ColumnMapping, file: FirstRows): ColumnMapping {
  const { headers } = file;
  const isUsual = (one: string) =>
    mapping.columns.every(({ source }) => source !== one) && !paysNothing(normHeader(one));
  const hoursAt = (cell?: ImportCell) => hoursIn(cell) || 0;
  const hoursOf = (cells: ImportCells) => (at: number) => hoursAt(cells[at]);
  const placesOf = (some: readonly string[]) => some.map((source) => headers.indexOf(source));
  const extra = mapping.columns.filter(
    ({ target, kind = "normal" }) => target === "hours" && kind !== "normal",
  );
  const parts = placesOf(extra.map(({ source }) => source));
  const isInTotal = (part: MappedColumn) => {
    const whole = wholeOf({ ...part, isIncluded: true }, mapping.columns);
    if (whole === undefined) return false;
    const [partAt = -1, total = -1] = placesOf([part.source, whole.source]);
    const normal = mapping.columns.filter(
      ({ source, target }) => target === "hours" && source !== whole.source,
    );
    const usual = placesOf([
      ...headers.slice(0, total).filter(isUsual),
      ...normal.filter((column) => !extra.includes(column)).map(({ source }) => source),
    ]);
    const filled = peopleIn(file).filter((cells) => hoursAt(cells[partAt]) > 0);
    return (
      addUp(filled, [...usual, ...parts], total, hoursOf) &&
      filled.some((cells) => usual.some((at) => hoursAt(cells[at]) > 0))
    );
  };
  const columns = mapping.columns.map((column) =>
    extra.includes(column) && isInTotal(column) ? { ...column, isIncluded: true } : column,
  );
  return { ...mapping, columns };
}

/** False for "Overtime pay: 19.80" beside 9.5 hours, which is their rate. */
export function isPayFor(hours: string, pay: string, { headers, rows }: FirstRows): boolean {
  const [hoursAt, payAt] = [headers.indexOf(hours), headers.indexOf(pay)];
  return rows.every((cells) => {
    const pounds = numberOr0(cells[payAt]);
    return pounds === 0 || !(hoursIn(cells[hoursAt]) * LOWEST_RATE > pounds);
  });
}
