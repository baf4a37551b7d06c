/** From a table and its column matches to what the server creates employees from. */
import type { NewEmployeeFields } from "@quorvex/contracts/employeeInput";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toPenny } from "@quorvex/rules/money/pounds";
import { parseDate } from "@quorvex/rules/rti/dateInput";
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
  HIGHEST_RATE,
  withoutPayUnits,
  withPayOfItsType,
  withUsualHours,
} from "./readPay.ts";
import { withTaxBasis } from "./readTaxCode.ts";
import { guessNames, splitName, withTitleApart } from "./splitName.ts";
import { type ImportTable, rowNumberOf } from "./table.ts";

export type Payload = NewEmployeeFields & { companyId?: string };

/** What the user typed in place of the file's cells, by row. */
export type Corrections = ReadonlyMap<number, Partial<Record<FieldKey, string>>>;

export interface MatchedTable extends ImportTable {
  matches: Matches;
  companyId?: string;
  corrections?: Corrections;
  /** How many amounts of the salary column make a year, if the user had to say it. */
  salariesAYear?: number;
}

/** How many amounts of the salary column make a year. Undefined if neither its heading nor the user says it. */
export function salariesAYear({ matches, salariesAYear: told }: MatchedTable): number | undefined {
  return amountsAYear(matches.fixedSalary ?? "") ?? told;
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
}

type Column = ImportField & {
  column: number;
  /** All the columns of an address. */
  parts: number[];
};

const DAYS_FROM_1900_TO_1904 = 1462;
/** "28.500" for a salary means 28,500 to some, and 28.50 to others. */
const UNCLEAR_SALARY = /^£?\s*\d{1,3}(?:\.\d{3})+\s*£?$/u;
/** In a Turkish file "S" is "saatlik", hourly. In an English one it is a salary. */
const TURKISH_PAY_TYPE = /ucret|maas|odeme/u;
const SCIENTIFIC = /^\d+(?:\.\d+)?e[+-]?\d+$/iu;

function columnOf(headers: readonly string[], header: string | undefined): number {
  return header === undefined || header === NO_COLUMN ? -1 : headers.indexOf(header);
}

function columnsOf(headers: readonly string[], matches: Matches): Column[] {
  const chosen = new Set(Object.values(matches));
  return EMPLOYEE_IMPORT_FIELDS.map((field) => {
    const header = matches[field.key];
    const lines = field.key === "fullAddress" ? addressColumns(header, headers) : [];
    const own = lines.filter((line) => line === header || !chosen.has(line));
    const parts = own.map((line) => headers.indexOf(line));
    return { ...field, column: columnOf(headers, header), parts };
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
  const raw =
    parts.length > 1 ? joinedAddress(parts.map((part) => cells[part] ?? "")) : cells[column];
  const isNumber = table.cellTypes?.[row]?.[column] === "n" && Boolean(raw);
  if (isNumber && type === "date") {
    const day = parseDate(Number(raw) + (table.is1904 ? DAYS_FROM_1900_TO_1904 : 0));
    return day ?? _coerce(type, raw);
  }
  // Not the displayed text, which is rounded: 4.5% shows as "5%" in the format 0%.
  if (isNumber && type === "percent" && table.percentCells?.[row]?.[column]) {
    return Number((Number(raw) * 100).toPrecision(12));
  }
  // In quotes, as the server would take it for 28.50.
  const isUnclear = key === "fixedSalary" && !isNumber && UNCLEAR_SALARY.test(raw ?? "");
  if (isUnclear) return JSON.stringify(raw);
  const isTurkish = key === "salaryType" && TURKISH_PAY_TYPE.test(_norm(table.headers[column]));
  return isTurkish && /^\s*s\s*$/iu.test(raw ?? "") ? "hourly" : _coerce(type, raw);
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

/** The rates of people who are paid by the hour may stand in the same column. */
function salaryOfAYear(
  { fixedSalary, salaryType }: Values,
  amounts: number,
): Values["fixedSalary"] {
  const isSalary = typeof fixedSalary === "number" && amounts > 1;
  const isRate = salaryType === "hourly" && Number(fixedSalary) <= HIGHEST_RATE;
  return isSalary && !isRate ? toPenny(fixedSalary * amounts) : fixedSalary;
}

/** Undefined for a row without any value. */
function valuesOf(table: MatchedTable, row: number, columns: Column[]): Values | undefined {
  let values: Values | undefined;
  for (const column of columns) {
    const value = valueAt(table, row, column);
    if (value === undefined) continue;
    values ??= {};
    values[column.key] = value;
  }
  if (values?.fixedSalary) {
    const amounts = salariesAYear(table) ?? 1;
    // No year's salary is so low: somebody's hourly rate stands among the salaries.
    const isRate = amounts === 1 && Number(values.fixedSalary) <= HIGHEST_RATE;
    if (isRate && !values.hourlyPrice) values.salaryType ??= "hourly";
    values.fixedSalary = salaryOfAYear(values, amounts);
  }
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
  const weeklyHours =
    corrections?.get(row)?.hoursBand ?? rows[row]?.[columnOf(headers, matches.hoursBand)];
  const pay = withUsualHours(withPayOfItsType(withoutPayUnits(read)), weeklyHours);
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

/** The columns of dates, if some dates of the file can only be month first, and none only day first. */
function monthFirstColumns({ rows }: ImportTable, columns: Column[]): Column[] {
  const dates = columns.filter(({ type }) => type === "date");
  const parts = new Set(
    dates.flatMap(({ column }) => rows.map((row) => dayPartOf(row[column] ?? ""))),
  );
  return parts.has("second") && !parts.has("first") ? dates : [];
}

/** The payroll ID and the leaving date stay out of the payload: the payroll-ID step reads them. */
export function buildImportRows(table: MatchedTable & { idColumn?: string }): ImportRow[] {
  const { headers, rows, textRows = rows, companyId, corrections } = table;
  const columns = columnsOf(headers, { ...table.matches, payrollId: undefined });
  const idColumn = columnOf(headers, table.idColumn);
  const monthFirst = monthFirstColumns(table, columns);

  return rows.flatMap((_, index) => {
    const values = valuesOf(table, index, columns);
    const typedId = corrections?.get(index)?.payrollId;
    const fileId = (typedId ?? textRows[index]?.[idColumn])?.trim() ?? "";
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
    };
  });
}
