/** Columns whose headings leave no doubt, beside those that the server suggests: it knows only whole names. */
import type {
  ColumnMapping,
  ImportCell,
  ImportCells,
  ImportTarget,
} from "@quorvex/contracts/hoursImport";
import {
  hoursOf,
  parseHours,
  parseNumber,
  UNREADABLE,
} from "@quorvex/rules/hoursImport/cellValues";
import { guessedTarget } from "@quorvex/rules/hoursImport/guessMapping";
import { saysSales } from "@quorvex/rules/hoursImport/harmlessColumns";
import { normHeader } from "@quorvex/rules/hoursImport/headers";
import {
  isDutyPay,
  isExtraPay,
  isSurelyExtraPay,
  isTotalPay,
  LOWEST_RATE,
  mayBeExtraPay,
  namedKind,
  namesMoney,
  withoutKind,
} from "@quorvex/rules/hoursImport/namedKind";
import { normalizeRows } from "@quorvex/rules/hoursImport/normalizeRows";
import { isNamedHours, isPlainHours } from "@quorvex/rules/hoursImport/plainHours";
import { isTimeHeading } from "@quorvex/rules/hoursImport/unreadColumns";
import { BASIC, TOTAL } from "@quorvex/rules/hoursImport/wholeHours";
import { hasCodes, withColumn } from "./mappingEdits.ts";

const ABBREVIATIONS: Readonly<Record<string, string>> = {
  emp: "employee",
  hrs: "hours",
  no: "number",
  num: "number",
};

/** Of "Staff no" and "Total hrs". What needs no abbreviation, such as the day on which a job began, the server has judged. */
function targetInFull(source: string): ImportTarget | undefined {
  const heading = normHeader(source);
  const words = heading.split(" ").map((word) => ABBREVIATIONS[word] ?? word);
  return words.join(" ") === heading ? undefined : guessedTarget(words.join(" "));
}

/** Most offices write the contract's hours for a week, also if they pay by the month. */
const AGREED = /^(?:contract|planned|rostered|scheduled)|\bper\b/u;

const RATE = /^(?:(?:hourly|pay) )*rate(?: (?:of pay|per hour))?$/u;

const UNITS = /^(?:qty|quantity|units)$/u;

/** True for "Overtime rate" and "Rate of pay", but not for "Commission rate". */
function isRate(source: string): boolean {
  const rest = normHeader(withoutKind(source)).replace(BASIC, "").trim();
  return RATE.test(rest) && namedKind(source) !== "commission";
}

/** True for "Holiday" and "O/T", but not for "Holiday £" nor "Sick days". */
function isKindAlone(source: string): boolean {
  const isAlone = namedKind(source) !== undefined && normHeader(withoutKind(source)) === "";
  return isAlone && !namesMoney(source);
}

/** "Actual hours", or "Basic hours" beside other ones. */
function normalHours(headers: readonly string[]): string | undefined {
  const worked = headers.filter((source) => {
    const heading = normHeader(source);
    const isOther = TOTAL.test(heading) || AGREED.test(heading);
    return /\bh(?:ou)?rs\b/u.test(heading) && !isOther && isPlainHours(source);
  });
  const [only, ...others] = worked;
  return others.length === 0 ? only : worked.find((source) => BASIC.test(normHeader(source)));
}

/** "O/T 2" alone may be the second column of overtime. Beside "O/T 1.5", it is double time. */
function withDoubleTime(mapping: ColumnMapping): ColumnMapping {
  const overtime = mapping.columns.filter(({ kind }) => kind === "overtime");
  const double = overtime.find(({ source, multiplier }) => !multiplier && source.endsWith(" 2"));
  const isBeside = overtime.some(({ multiplier }) => multiplier === 1.5);
  return double && isBeside ? withColumn(mapping, double.source, { multiplier: 2 }) : mapping;
}

/** True for a sheet with the pay for the hours, too. "Total" alone is that of the hours, unless they have a rate. */
function hasPayForHours(headers: readonly string[], hasRate: boolean): boolean {
  return headers.some((source) => {
    const heading = normHeader(source);
    const isTotal = isTotalPay(source) && (hasRate || heading !== "total");
    return heading === "basic" || isTotal || (namesMoney(source) && !isExtraPay(source));
  });
}

export interface FileSample {
  /** The first rows below the headings. */
  rows: readonly ImportCells[];
  /** The length of the work period. */
  days: number;
}

/** Hardly anybody works longer, or has so few pounds of basic pay. */
const MOST_IN_WEEK = 60;

const asHours = (cell?: ImportCell) => parseHours(cell, "decimal");

/** Whoever has more an hour is paid a salary. */
const HIGHEST_RATE = 30;

/**
 * "Basic" may be hours, a salary or an hourly rate. Beside overtime or holidays, its numbers tell: 37.5 can only be hours. 12.75
 * may be a rate, unless the total counts it among the hours.
 */
function areBasicHours(
  basic: string,
  headers: readonly string[],
  { rows, days }: FileSample,
): boolean {
  const areOfKind = (source: string) =>
    isNamedHours(source) || (isKindAlone(source) && namedKind(source) !== "commission");
  const others = headers.filter(areOfKind);
  const total = headers.find((source) => TOTAL.test(normHeader(source))) ?? "";
  const cellOf = (cells: ImportCells, source: string) => cells[headers.indexOf(source)];
  const filled = rows.filter((cells) => {
    const isTotal = cells.some((cell) => TOTAL.test(normHeader(cell)));
    return !isTotal && asHours(cellOf(cells, basic)) !== null;
  });
  const hoursIn = (cells: ImportCells, source: string) => {
    const hours = asHours(cellOf(cells, source));
    if (hours === null) return 0;
    return hours === UNREADABLE ? Number.NaN : hoursOf(hours);
  };
  const mayBeRate = (cells: ImportCells) => {
    const pounds = parseNumber(cellOf(cells, basic));
    return typeof pounds === "number" && pounds >= LOWEST_RATE && pounds <= HIGHEST_RATE;
  };
  const isInTotal = (cells: ImportCells) => {
    const sum = [basic, ...others].reduce((hours, source) => hours + hoursIn(cells, source), 0);
    return Math.abs(sum - hoursIn(cells, total)) < 0.05;
  };
  const most = (days * MOST_IN_WEEK) / 7;
  return (
    others.length > 0 &&
    filled.length > 0 &&
    filled.every((cells) => hoursIn(cells, basic) <= most) &&
    (!filled.every(mayBeRate) || filled.every(isInTotal))
  );
}

/** Of a shift from 8 to 18 with "Hours: 10" and "Overtime: 2", the hours have the overtime, too. */
function withOvertimeOfClock(
  mapping: ColumnMapping,
  headers: readonly string[],
  rows: FileSample["rows"],
): ColumnMapping {
  const columns = mapping.columns.map((column) =>
    column.kind === "overtime" ? { ...column, isIncluded: true } : column,
  );
  const tooLong = (read: ColumnMapping) =>
    normalizeRows({ headers, rows, firstRowNo: 1 }, read)
      .flatMap(({ issues }) => issues)
      .filter(({ code, params }) => code === "HOURS_DIFFER" && params["isClock"]).length;
  const included = { ...mapping, columns };
  return tooLong(included) < tooLong(mapping) ? included : mapping;
}

/** "On call: £240", or 240 that the gross pay has beside another sum. "On call: 2" is a count, and "On call: 16" can be hours. */
function arePounds(source: string, headers: readonly string[], rows: FileSample["rows"]): boolean {
  const index = headers.indexOf(source);
  const isGross = (header = "") => isTotalPay(header) && namesMoney(header);
  const numberOf = (cell?: ImportCell) => {
    const number = parseNumber(cell);
    return typeof number === "number" ? number : 0;
  };
  return rows.some((cells) => {
    if (String(cells[index] ?? "").includes("£")) return true;
    const sums = cells.map(numberOf);
    const own = sums[index] ?? 0;
    const isPart = (gross: number) =>
      sums.some((sum) => sum > 0 && Math.abs(sum + own - gross) < 0.01);
    return own > 0 && sums.some((sum, at) => isGross(headers[at]) && isPart(sum));
  });
}

export function withNamedColumns(
  mapping: ColumnMapping,
  headers: readonly string[],
  sample: FileSample = { rows: [], days: 0 },
): ColumnMapping {
  let found = mapping;
  const has = (target: ImportTarget) => found.columns.some((column) => column.target === target);
  /** "Y" below "Overtime" only says that there was some, and "10%" below "Service charge" isn't a sum. */
  function areOnlyWords(source: string, parse: (cell?: ImportCell) => unknown = asHours): boolean {
    const index = headers.indexOf(source);
    const cells = sample.rows.flatMap((row) => parse(row[index]) ?? []);
    return cells.length > 0 && cells.every((one) => one === UNREADABLE);
  }
  const isFree = (source: string) => found.columns.every((column) => column.source !== source);
  function add(target: ImportTarget, isMeant: (source: string) => boolean): void {
    for (const source of headers)
      if (isFree(source) && isMeant(source)) found = withColumn(found, source, { target });
  }
  for (const source of headers) {
    const target = targetInFull(source);
    if (target && !has(target)) add(target, (other) => other === source);
  }
  // In the report of a till, the guests have paid the service charge.
  const isTill = headers.some((source) => saysSales(normHeader(source)));
  const isOfGuests = (source: string) => isTill && /service charge/iu.test(source);
  /** "Call-outs: £30" beside "Call-out pay: £90" is the price of each. */
  const hasOwnPay = (source: string) => {
    const duty = normHeader(source).replace(/s$/u, "");
    return headers.some((other) => isDutyPay(other) && normHeader(other).startsWith(duty));
  };
  const isPaid = (source: string) =>
    isSurelyExtraPay(source) ||
    (mayBeExtraPay(source) && !hasOwnPay(source) && arePounds(source, headers, sample.rows));
  add("amount", (source) => {
    return isPaid(source) && !isOfGuests(source) && !areOnlyWords(source, parseNumber);
  });
  add("rate", isRate);
  // Of "Basic pay, 40 units" and "Bonus, 1 unit", the pay codes say which ones are hours.
  if (hasCodes(found) && !has("hours")) add("hours", (source) => UNITS.test(normHeader(source)));
  // Pay codes say what the hours are, and between a start and an end, overtime may be among these.
  if (hasCodes(found) || (has("start") && !has("hours"))) return found;

  const areTotals = found.columns.every(
    ({ source, target }) => target !== "hours" || TOTAL.test(normHeader(source)),
  );
  const normal = areTotals ? normalHours(headers) : undefined;
  add("hours", (source) => source === normal);
  // With the overtime alone, nobody's usual hours would be paid.
  const basic = headers.filter((source) => {
    const heading = normHeader(source);
    return isFree(source) && BASIC.test(heading) && !AGREED.test(heading) && isPlainHours(source);
  });
  if (!has("hours") && basic.length > 0) {
    // "Basic pay" beside "Basic" is what these hours come to.
    const counted = basic.filter((source) => !namesMoney(source));
    const [only = "", ...others] = counted.length > 0 ? counted : basic;
    if (others.length > 0 || !areBasicHours(only, headers, sample)) return found;
    add("hours", (source) => source === only);
  }
  // Days can have times and remarks. Behind a rate, "Total" is the pay.
  const areDays = !has("hours") && headers.some(isTimeHeading);
  if (areDays && !has("rate")) add("hours", (source) => normHeader(source) === "total");
  if (!has("hours")) add("hours", isTimeHeading);
  add("hours", (source) => isNamedHours(source) && !areOnlyWords(source));
  found = withDoubleTime(found);
  // "Overtime" and "Holiday" may be pounds, too.
  const isRead = (source: string) =>
    found.columns.some((column) => column.source === source && column.target === "hours");
  const others = headers.filter((source) => !isRead(source));
  const isSaid = (source: string) => found.columns.some(({ kind }) => kind === namedKind(source));
  if (has("hours") && !hasPayForHours(others, has("rate")))
    add("hours", (source) => isKindAlone(source) && !isSaid(source) && !areOnlyWords(source));
  return has("start") ? withOvertimeOfClock(found, headers, sample.rows) : found;
}
