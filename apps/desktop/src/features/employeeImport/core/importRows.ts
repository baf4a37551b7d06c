/** From a table and its column matches to what the server creates employees from. */
import type { NewEmployeeFields } from "@quorvex/contracts/employeeInput";
import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq, PERIODS_PER_YEAR } from "@quorvex/rules/calendar/payPeriods";
import { toPenny } from "@quorvex/rules/money/pounds";
import { parseDate } from "@quorvex/rules/rti/dateInput";
import { withoutTextMark } from "@quorvex/rules/text/textMark";
import { parseNumber } from "@quorvex/ui/parsing.ts";
import { fullName } from "../../../shared/formats/names.ts";
import { _coerce, type CellValue } from "./coerce.ts";
import {
  EMPLOYEE_IMPORT_FIELDS,
  type FieldKey,
  type ImportField,
  type Matches,
  NO_COLUMN,
} from "./fields.ts";
import { _norm, addressColumns } from "./headers.ts";
import { withAddressLines } from "./readAddress.ts";
import { dayPartOf, readDay } from "./readDay.ts";
import {
  amountsAYear,
  areHoursOfWeek,
  HIGHEST_RATE,
  MOST_WEEKLY_HOURS,
  withoutPayUnits,
  withPayOfItsType,
  withUsualHours,
} from "./readPay.ts";
import { withTaxBasis } from "./readTaxCode.ts";
import { areFullTimeSalaries, otherSalaryColumn, partYears, sharesOf } from "./salaryColumns.ts";
import { guessNames, splitName, withTitleApart } from "./splitName.ts";
import { type ImportTable, rowNumberOf } from "./table.ts";

export type Payload = NewEmployeeFields & { companyId?: string };

/** What the user typed in place of the file's cells, by row. */
export type Corrections = ReadonlyMap<number, Partial<Record<FieldKey, string>>>;

export interface MatchedTable extends ImportTable {
  matches: Matches;
  companyId?: string;
  corrections?: Corrections;
  /** How many amounts of the salary column make a year, if the user had to say it: "own" for each person's pay frequency. */
  salariesAYear?: number | "own";
  /** Whether the user said that the salary column has full-time salaries. */
  areFullTime?: boolean;
}

/** How many amounts of the salary column make a year. Undefined if neither its heading nor the user says it. */
export function salariesAYear(
  { matches, salariesAYear: told }: MatchedTable,
  header = matches.fixedSalary ?? "",
): number | "own" | undefined {
  return amountsAYear(header) ?? told;
}

export interface ImportRow {
  /** The position among the data rows, from 0. */
  index: number;
  /** The row as a spreadsheet shows it. */
  rowNumber: number;
  payload: Payload;
  /** The payroll ID as the file shows it. */
  fileId: string;
  /** The ID was stored as a number, so it may have lost leading zeros. */
  numericCell: boolean;
  name: string;
  nicNumber: string;
  /** Null for a leaving date that can't be read. */
  leavingDate?: Day | null;
  /** Dates that are read day first, in a file that seems to write the month first. */
  doubtfulDates?: readonly FieldKey[];
  /** The file has the names in one column, and the surname may begin at another word. */
  isNameGuessed?: boolean;
  /** An amount with a comma has moved the cells after it. */
  hasMovedCells?: boolean;
  /** The spreadsheet hides the row. */
  isHidden?: boolean;
  /** The row of the file that says that the people below it have left. */
  leaversHeading?: string;
  /** The user had to choose "In the pension" for a cell such as "5 + 3", so its rates aren't read. */
  hasUnreadRates?: boolean;
  /** For how many weeks a year the person works, if the salary may be that of a whole year. */
  weeksAYear?: number;
}

type Column = ImportField & {
  column: number;
  /** All the columns of an address. */
  parts: number[];
  /** Read where `column` is empty. */
  otherwise?: number;
};

const DAYS_FROM_1900_TO_1904 = 1462;
/** "28.500" for a salary means 28,500 to some, and 28.50 to others. */
const UNCLEAR_SALARY = /^£?\s*\d{1,3}(?:\.\d{3})+\s*£?$/u;
/** In a Turkish file "S" is "saatlik", hourly. In an English one it is a salary. */
const TURKISH_PAY_TYPE = /ucret|maas|odeme/u;
/** A spreadsheet that takes a telephone number for a number drops its first zero. */
const PHONE_WITHOUT_ZERO = /^[1-9]\d{9}$/u;
const SCIENTIFIC = /^\d+(?:\.\d+)?e[+-]?\d+$/iu;

function columnOf(headers: readonly string[], header: string | undefined): number {
  return header === undefined || header === NO_COLUMN ? -1 : headers.indexOf(header);
}

function columnsOf(headers: readonly string[], matches: Matches): Column[] {
  const chosen = new Set(Object.values(matches));
  const otherSalary = columnOf(headers, otherSalaryColumn(matches, headers));
  return EMPLOYEE_IMPORT_FIELDS.map((field) => {
    const header = matches[field.key];
    const lines = field.key === "fullAddress" ? addressColumns(header, headers) : [];
    const own = lines.filter((line) => line === header || !chosen.has(line));
    const parts = own.map((line) => headers.indexOf(line));
    const otherwise =
      field.key === "fixedSalary" && otherSalary >= 0 ? { otherwise: otherSalary } : {};
    return { ...field, column: columnOf(headers, header), parts, ...otherwise };
  }).filter(({ column }) => column >= 0);
}

/** "12" and "Mill Lane" are one part of an address. */
function joinedAddress(parts: readonly string[]): string {
  return parts
    .filter(Boolean)
    .join(", ")
    .replaceAll(/(^|, )(\d+[a-z]?), (?=\p{L})/giu, "$1$2 ");
}

function valueAt(
  table: ImportTable,
  row: number,
  { key, type, column, parts }: Column,
): CellValue | undefined {
  const cells = table.rows[row] ?? [];
  const raw = withoutTextMark(
    parts.length > 1
      ? joinedAddress(parts.map((part) => cells[part] ?? ""))
      : (cells[column] ?? ""),
  );
  if (key === "phone" && PHONE_WITHOUT_ZERO.test(raw)) return `0${raw}`;
  const isNumber = table.cellTypes?.[row]?.[column] === "n" && Boolean(raw);
  if (isNumber && type === "date") {
    const day = parseDate(Number(raw) + (table.is1904 ? DAYS_FROM_1900_TO_1904 : 0));
    return day ?? _coerce(type, raw);
  }
  const isRate = type === "percent" || type === "pension";
  if (isNumber && isRate && table.percentCells?.[row]?.[column]) {
    // Not the displayed text, which is rounded: 4.5% shows as "5%" in the format 0%.
    const rate = Number((Number(raw) * 100).toPrecision(12));
    return type === "percent" ? rate : `${rate}%`;
  }
  // In quotes, as the server would take it for 28.50.
  const isUnclear = key === "fixedSalary" && !isNumber && UNCLEAR_SALARY.test(raw);
  if (isUnclear) return JSON.stringify(raw);
  const isTurkish = key === "salaryType" && TURKISH_PAY_TYPE.test(_norm(table.headers[column]));
  return isTurkish && /^\s*s\s*$/iu.test(raw) ? "hourly" : _coerce(type, raw);
}

/** An amount is read as in a form. Without the quotes, the server would take an unclear "15.000" for 15. */
function typedValue(type: ImportField["type"], text: string | undefined): CellValue | undefined {
  if (type !== "number" || !text) return _coerce(type, text);
  const read = parseNumber(text, 4);
  if (read.ok) return read.value ?? undefined;
  // `withoutPayUnits` reads "2,000 pm".
  return /\p{L}\.?$/u.test(text) ? text : JSON.stringify(text);
}

type Values = Partial<Record<FieldKey | "companyId", CellValue>>;

export function hasOneNameColumn({ matches }: Pick<MatchedTable, "matches">): boolean {
  return matches.firstName !== undefined && matches.firstName === matches.lastName;
}

/** True if `valuesOf` had to guess where the surname begins. */
function isNameGuessed(table: MatchedTable, row: number, { lastName }: Payload): boolean {
  if (!hasOneNameColumn(table) || !lastName) return false;
  const name = table.rows[row]?.[columnOf(table.headers, table.matches.lastName)] ?? "";
  return splitName(name) === undefined;
}

interface ReadTable extends MatchedTable {
  /** The part of a full-time job that each row's person works. */
  shares: readonly number[];
}

/** How many such amounts make a year. Undefined for somebody without a schedule: only the user knows their salary. */
function amountsOf(told: number | "own" | undefined, payrollType: CellValue | undefined) {
  if (told !== "own") return told ?? 1;
  const freq = normaliseFreq(payrollType);
  // The server asks for a missing pay frequency.
  return freq ? PERIODS_PER_YEAR[freq] : 1;
}

/** Turns an amount of the salary column into the salary of a year. The rates of people paid by the hour may stand there too. */
function withYearlySalary(table: ReadTable, row: number, column: Column, values: Values): Values {
  const header = table.headers[column.column] ?? "";
  const payrollType = table.corrections?.get(row)?.payrollType ?? values.payrollType;
  const amounts = amountsOf(salariesAYear(table, header), payrollType);
  const { fixedSalary, hourlyPrice, salaryType } = values;
  const isLow = Number(fixedSalary) <= HIGHEST_RATE;
  // No year's salary is so low: somebody's hourly rate stands among the salaries.
  if (amounts === 1 && isLow && !hourlyPrice)
    return { ...values, salaryType: salaryType ?? "hourly" };
  if (salaryType === "hourly" && isLow) return values;

  const share = (areFullTimeSalaries(header) ?? table.areFullTime) ? (table.shares[row] ?? 1) : 1;
  const { fixedSalary: withUnit } = withoutPayUnits({ fixedSalary });
  const isSaid = typeof fixedSalary === "string" && typeof withUnit === "number";
  if (isSaid) return { ...values, fixedSalary: toPenny(withUnit * share) };
  if (typeof fixedSalary !== "number") return values;
  // In quotes, so that the server refuses it.
  if (amounts === undefined) return { ...values, fixedSalary: JSON.stringify(String(fixedSalary)) };
  return amounts * share === 1
    ? values
    : { ...values, fixedSalary: toPenny(fixedSalary * amounts * share) };
}

/** Undefined for a row without any value. */
function valuesOf(table: ReadTable, row: number, columns: Column[]): Values | undefined {
  let values: Values | undefined;
  let salary: Column | undefined;
  for (const column of columns) {
    const { key, otherwise } = column;
    const own = valueAt(table, row, column);
    const isOther = otherwise !== undefined && !own;
    const used = isOther ? { ...column, column: otherwise } : column;
    const value = isOther ? valueAt(table, row, used) : own;
    if (value === undefined) continue;
    values ??= {};
    values[key] = value;
    if (key === "fixedSalary") salary = used;
  }
  if (values?.fixedSalary && salary) values = withYearlySalary(table, row, salary, values);
  const corrected = table.corrections?.get(row);
  if (values?.firstName && hasOneNameColumn(table)) {
    const { firstName, lastName: _, ...others } = values;
    const name = String(firstName);
    // A remark below the people has neither.
    const isPerson = Boolean(values.dateOfBirth ?? values.nicNumber);
    values = {
      ...others,
      ...(splitName(name) ?? (isPerson ? guessNames(name, corrected) : undefined)),
    };
  }
  if (!corrected) return values;
  const read = EMPLOYEE_IMPORT_FIELDS.filter(
    ({ key }) => key !== "payrollId" && corrected[key] !== undefined,
  ).map(({ key, type }) => [key, typedValue(type, corrected[key])]);
  return { ...values, ...Object.fromEntries(read) } as Values;
}

function payloadOf(table: MatchedTable, row: number, read: Values): Payload {
  const { headers, matches, corrections, rows } = table;
  const { hoursBand, hoursTotal } = corrections?.get(row) ?? {};
  const cellOf = (header: string | undefined) => rows[row]?.[columnOf(headers, header)];
  const paid = withPayOfItsType(withoutPayUnits(read));
  // Chosen as the hours of a pay period, those of a week would pay one week of a month.
  const isWeek =
    hoursTotal === undefined &&
    Number(paid.hoursTotal) <= MOST_WEEKLY_HOURS &&
    areHoursOfWeek(matches.hoursTotal ?? "");
  const pay = isWeek
    ? withUsualHours({ ...paid, hoursTotal: undefined }, cellOf(matches.hoursTotal))
    : withUsualHours(paid, hoursBand ?? cellOf(matches.hoursBand));
  const { leavingDate: _, ...values } = withAddressLines(withTitleApart(withTaxBasis(pay)));
  if (values.starterType?.toString().toUpperCase() === "OFFPAYROLL") {
    delete values.starterType;
    values.offPayrollWorker = true;
  }
  if (values.foreignCountry) values.addressAbroad ??= true;
  if (table.companyId) values.companyId = table.companyId;
  // Unchecked on purpose: the server checks each value, and refuses the row with the field's name.
  return values as Payload;
}

/** If some dates of the file can only be month first: the columns of dates, except those that are plainly day first. */
function monthFirstColumns({ rows }: ImportTable, columns: Column[]): Column[] {
  const dates = columns
    .filter(({ type }) => type === "date")
    .map((column) => ({
      column,
      parts: new Set(rows.map((row) => dayPartOf(row[column.column] ?? ""))),
    }));
  if (!dates.some(({ parts }) => parts.has("second"))) return [];
  return dates
    .filter(({ parts }) => parts.has("second") || !parts.has("first"))
    .map(({ column }) => column);
}

function hasUnreadRates({ headers, rows, matches, corrections }: MatchedTable, row: number) {
  const cell = rows[row]?.[columnOf(headers, matches.workplacePension)] ?? "";
  return corrections?.get(row)?.workplacePension === "opt-in" && /\d/u.test(cell);
}

const THOUSANDS = /^£?\s*[1-9]\d{0,2}$/u;
const REST_OF_AMOUNT = /^\d{3}(?:\.\d+)?$/u;

const LEAVERS = /\bleavers?\b|\bleft\b|\bformer\b|\bayrıl/iu;

/** For each row, the heading above it that names leavers. Any other row with a single cell ends their list. */
function leaversHeadings(rows: readonly string[][]): (string | undefined)[] {
  let heading: string | undefined;
  return rows.map((cells) => {
    const [only = "", ...others] = cells.filter((cell) => cell.trim() !== "");
    if (others.length === 0) heading = LEAVERS.test(only) ? only.trim() : undefined;
    return heading;
  });
}

/** True if the row has a cell too many: 28,800.00 without quotes gives "28" and "800.00". */
function hasMovedCells({ headers, rows }: ImportTable, row: number, columns: Column[]): boolean {
  const cells = rows[row] ?? [];
  if (cells.length <= headers.length) return false;
  // Some programs end each row with a separator, so an empty cell too many says nothing by itself.
  const isSplit = columns.some(
    ({ key, column }) =>
      (key === "fixedSalary" || key === "hourlyPrice") &&
      THOUSANDS.test(cells[column] ?? "") &&
      REST_OF_AMOUNT.test(cells[column + 1] ?? ""),
  );
  return isSplit || cells.slice(headers.length).some(Boolean);
}

/** The payroll ID and the leaving date stay out of the payload: the payroll-ID step reads them. */
export function buildImportRows(table: MatchedTable & { idColumn?: string }): ImportRow[] {
  const { headers, rows, textRows = rows, companyId, corrections } = table;
  const columns = columnsOf(headers, { ...table.matches, payrollId: undefined });
  const idColumn = columnOf(headers, table.idColumn);
  const monthFirst = monthFirstColumns(table, columns);
  const headings = leaversHeadings(rows);
  const read = { ...table, shares: sharesOf(table) };
  const weeks = partYears(table);

  return rows.flatMap((_, index) => {
    const values = valuesOf(read, index, columns);
    const typedId = corrections?.get(index)?.payrollId;
    const fileId = (typedId ?? withoutTextMark(textRows[index]?.[idColumn] ?? "")).trim();
    if (!values && !fileId) return [];
    const payload = values ? payloadOf(table, index, values) : { ...(companyId && { companyId }) };
    const left = values?.leavingDate;
    const rowNumber = rowNumberOf(table, index);
    const doubtfulDates = monthFirst
      .filter(({ key, column }) => {
        const isTyped = corrections?.get(index)?.[key] !== undefined;
        return !isTyped && dayPartOf(rows[index]?.[column] ?? "") === "either";
      })
      .map(({ key }) => key);
    return {
      index,
      rowNumber,
      payload,
      fileId,
      numericCell:
        typedId === undefined &&
        (table.cellTypes?.[index]?.[idColumn] === "n" || SCIENTIFIC.test(fileId)),
      name: fullName(payload) || `#${rowNumber}`,
      nicNumber: payload.nicNumber ?? "",
      ...(left !== undefined && { leavingDate: readDay(String(left)) }),
      ...(doubtfulDates.length > 0 && { doubtfulDates }),
      ...(isNameGuessed(table, index, payload) && { isNameGuessed: true }),
      ...(hasMovedCells(table, index, columns) && { hasMovedCells: true }),
      ...(table.hiddenRows?.[index] && { isHidden: true }),
      ...(headings[index] && { leaversHeading: headings[index] }),
      ...(hasUnreadRates(table, index) && { hasUnreadRates: true }),
      ...(weeks[index] && { weeksAYear: weeks[index] }),
    };
  });
}
