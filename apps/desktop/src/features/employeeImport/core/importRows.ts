/** From a table and its column matches to what the server creates employees from. */
import type { NewEmployeeFields } from "@quorvex/contracts/employeeInput";
import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq, PERIODS_PER_YEAR } from "@quorvex/rules/calendar/payPeriods";
import { toPenny } from "@quorvex/rules/money/pounds";
import { parseDate } from "@quorvex/rules/rti/dateInput";
import { withoutTextMark } from "@quorvex/rules/text/textMark";
import { parseNumber } from "@quorvex/ui/parsing.ts";
import { fullName } from "../../../shared/formats/names.ts";
import { bareName, dayOfLeaving, saysLeft } from "./absences.ts";
import { _coerce, type CellValue, wordsAndDay } from "./coerce.ts";
import {
  EMPLOYEE_IMPORT_FIELDS,
  type FieldKey,
  type ImportField,
  type Matches,
  NO_COLUMN,
} from "./fields.ts";
import { _norm, addressColumns } from "./headers.ts";
import {
  areHeadings,
  columnsInPounds,
  frequencyInHeading,
  hasMovedCells,
  headingsAbove,
  monthFirstColumns,
  namesLeavers,
} from "./cellDoubts.ts";
import { withDecimalHours } from "./hoursWithMinutes.ts";
import { withHeadingsSense } from "./oppositeHeadings.ts";
import { type Pay, payOf } from "./payOf.ts";
import { withAddressLines } from "./readAddress.ts";
import { dayPartOf, readDay } from "./readDay.ts";
import {
  areLongHours,
  areShortHours,
  periodInCell,
  periodInHeading,
  periodOfHours,
  periodOfTotal,
  withUsualHours,
} from "./readHours.ts";
import {
  amountsAYear,
  HIGHEST_RATE,
  isPaidByHour,
  isPayUnit,
  isUnitHeading,
  payCellAt,
  saysPayPeriod,
  unitOfPay,
  withoutPayUnits,
  withPayOfItsType,
} from "./readPay.ts";
import { withTaxBasis } from "./readTaxCode.ts";
import {
  lackShares,
  salaryHeaders,
  otherSalaryColumn,
  paidShares,
  partYears,
} from "./salaryColumns.ts";
import {
  guessNames,
  type NameOrder,
  orderOf,
  orderOfNames,
  splitName,
  splitTitle,
  withTitleApart,
} from "./splitName.ts";
import { type ImportTable, rowNumberOf } from "./table.ts";
import { unreadCells } from "./unreadCells.ts";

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
  /** Whether the user said that 37.30 hours are 37 hours and 30 minutes. */
  areMinutes?: boolean;
  /** Which name comes first in the column of names, if the user said it. */
  nameOrder?: NameOrder;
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
  /** What says that the person has left, without a leaving date: "Still employed: N". */
  leavingText?: string;
  /** Dates that are read day first, in a file that seems to write the month first. */
  doubtfulDates?: readonly FieldKey[];
  /** The file has the names in one column, and the surname may begin at another word. */
  isNameGuessed?: boolean;
  /** An amount with a comma has moved the cells after it. */
  hasMovedCells?: boolean;
  /** The row has only one cell, which says something about the people below it: "Kitchen". */
  isHeading?: boolean;
  /** The spreadsheet hides the row. */
  isHidden?: boolean;
  /** The spreadsheet has crossed out at least one of its cells. */
  isCrossedOut?: boolean;
  /** The row of the file that says that the people below it have left. */
  leaversHeading?: string;
  /** The user had to choose "In the pension" for a cell such as "5 + 3", so its rates aren't read. */
  hasUnreadRates?: boolean;
  /** For how many weeks a year the person works, if the salary may be that of a whole year. */
  weeksAYear?: number;
  /** The hours of the pay period may be those of a day, a week or a year. */
  hasDoubtfulHours?: boolean;
  /** The salary is that of a full-time job, and the file doesn't say which part of it the person works. */
  lacksShare?: boolean;
  /** The file has no gender, and the title tells it. */
  hasGenderOfTitle?: boolean;
  /** The pay's own cell says how often it is paid: "£110 pw". */
  hasPayUnit?: boolean;
  /** What is paid in each pay period, if the row says it. */
  pay?: Pay;
  /** What the row says, and no field takes. */
  unread?: readonly string[];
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
const GENDER_OF_TITLE: Readonly<Record<string, "female" | "male">> = {
  Mr: "male",
  Mrs: "female",
  Miss: "female",
  Ms: "female",
};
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
  table: ReadTable,
  row: number,
  { key, type, column, parts }: Column,
): CellValue | undefined {
  const cells = table.rows[row] ?? [];
  const isPay = key === "fixedSalary" || key === "hourlyPrice";
  const raw = withoutTextMark(
    parts.length > 1
      ? joinedAddress(parts.map((part) => cells[part] ?? ""))
      : isPay
        ? payCellAt(table, row, column)
        : (cells[column] ?? ""),
  );
  if (key === "payrollType" && unitOfPay(raw)) return undefined;
  // "Monthly" says what the amount beside it is for. Whether that is a rate or a salary shows by itself.
  if (key === "salaryType" && isPayUnit(raw) && isUnitHeading(table.headers[column]))
    return undefined;
  if (key === "firstName" || key === "lastName") return _coerce(type, bareName(raw));
  if (key === "phone" && PHONE_WITHOUT_ZERO.test(raw)) return `0${raw}`;
  const isNumber = table.cellTypes?.[row]?.[column] === "n" && Boolean(raw);
  if (isNumber && type === "date") {
    const day = parseDate(Number(raw) + (table.is1904 ? DAYS_FROM_1900_TO_1904 : 0));
    return day ?? _coerce(type, raw);
  }
  const isRate = type === "percent" || type === "pension";
  // With the sign, the server refuses it as a rate.
  if (isRate && table.inPounds.has(column) && Number(raw) > 0) return `£${raw}`;
  if (isNumber && isRate && table.percentCells?.[row]?.[column]) {
    // Not the displayed text, which is rounded: 4.5% shows as "5%" in the format 0%.
    const rate = Number((Number(raw) * 100).toPrecision(12));
    return type === "percent" ? rate : `${rate}%`;
  }
  // In quotes, as the server would take it for 28.50.
  const isUnclear = key === "fixedSalary" && !isNumber && UNCLEAR_SALARY.test(raw);
  if (isUnclear) return JSON.stringify(raw);
  const isTurkish = key === "salaryType" && TURKISH_PAY_TYPE.test(_norm(table.headers[column]));
  if (isTurkish && /^\s*s\s*$/iu.test(raw)) return "hourly";
  return _coerce(type, withHeadingsSense(key, table.headers[column] ?? "", raw));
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

/** A title, a total or a remark has fewer cells. */
const FEWEST_CELLS_OF_PERSON = 3;

/** The people's cells in the column that has both names; none if there is no such column. */
export function fullNames({ headers, rows, matches }: MatchedTable): string[] {
  const column = hasOneNameColumn({ matches }) ? columnOf(headers, matches.lastName) : -1;
  if (column < 0) return [];
  const people = rows.filter((row) => row.filter(Boolean).length >= FEWEST_CELLS_OF_PERSON);
  return people.flatMap((row) => bareName(row[column] ?? "") || []);
}

/** True if `valuesOf` had to guess where the surname begins. */
function isNameGuessed(table: MatchedTable, row: number, { lastName }: Payload): boolean {
  if (!hasOneNameColumn(table) || !lastName) return false;
  const name = table.rows[row]?.[columnOf(table.headers, table.matches.lastName)] ?? "";
  return splitName(bareName(name)) === undefined;
}

interface ReadTable extends MatchedTable {
  headings: ReturnType<typeof headingsAbove>;
  inPounds: ReturnType<typeof columnsInPounds>;
  shareOf: ReturnType<typeof paidShares>;
  usualOrder: NameOrder;
  hoursFreqOf: ReturnType<typeof periodOfHours>;
}

/** How many such amounts make a year. Undefined for somebody without a schedule: only the user knows their salary. */
function amountsOf(told: number | "own" | undefined, payrollType: CellValue | undefined) {
  if (told !== "own") return told ?? 1;
  const freq = normaliseFreq(payrollType);
  // The server asks for a missing pay frequency.
  return freq ? PERIODS_PER_YEAR[freq] : 1;
}

/** Turns an amount of the salary column into the salary of a year. The rates of people paid by the hour may stand there too. */
function withYearlySalary(table: ReadTable, row: number, column: Column, read: Values): Values {
  const { headers, matches, rows, corrections } = table;
  if (corrections?.get(row)?.fixedSalary) return read;
  const header = headers[column.column] ?? "";
  const unit = unitOfPay(rows[row]?.[columnOf(headers, matches.payrollType)] ?? "");
  const values = unit === "hour" ? { salaryType: "hourly", ...read } : read;
  const payrollType = corrections?.get(row)?.payrollType ?? values.payrollType;
  const told = unit ? (amountsAYear(header) ?? 1) : salariesAYear(table, header);
  const amounts = amountsOf(told, payrollType);
  const { fixedSalary, hourlyPrice, salaryType } = values;
  const isLow = Number(fixedSalary) <= HIGHEST_RATE;
  // No year's salary is so low: somebody's hourly rate stands among the salaries.
  if (amounts === 1 && isLow && !hourlyPrice)
    return { ...values, salaryType: salaryType ?? "hourly" };
  if (salaryType === "hourly" && isLow) return values;

  const share = table.shareOf(header, row) ?? 1;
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

/** "BAXTER, D.R." in a column of surnames. */
function withoutInitials(values: Values): Values {
  const [, lastName, first] = /^([^,]+),\s*([^,]+)$/u.exec(String(values.lastName)) ?? [];
  if (!lastName || !first || splitTitle(String(values.lastName)).title) return values;
  return { ...values, lastName, firstName: values.firstName ?? first };
}

/** Undefined for a row without any value. */
function valuesOf(table: ReadTable, row: number, columns: Column[]): Values | undefined {
  let values: Values | undefined;
  let salary: Column | undefined;
  const howOften = frequencyInHeading(table.headings[row]);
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
  if (values && howOften) {
    values = { payrollType: _coerce("payFrequency", howOften), ...values };
  }
  if (values?.fixedSalary && salary) values = withYearlySalary(table, row, salary, values);
  const corrected = table.corrections?.get(row);
  if (values?.lastName && !hasOneNameColumn(table)) values = withoutInitials(values);
  if (values?.firstName && hasOneNameColumn(table)) {
    const { firstName, lastName: _, ...others } = values;
    const name = String(firstName);
    // A remark below the people has neither.
    const isPerson = Boolean(values.dateOfBirth ?? values.nicNumber);
    const order = table.nameOrder ?? orderOf(name) ?? table.usualOrder;
    values = {
      ...others,
      ...(splitName(name, order) ?? (isPerson ? guessNames(name, corrected, order) : undefined)),
    };
  }
  if (!corrected) return values;
  const read = EMPLOYEE_IMPORT_FIELDS.filter(
    ({ key }) => key !== "payrollId" && corrected[key] !== undefined,
  ).map(({ key, type }) => [key, typedValue(type, corrected[key])]);
  return { ...values, ...Object.fromEntries(read) } as Values;
}

function payloadOf(table: ReadTable, row: number, read: Values): Payload {
  const { headers, matches, corrections, rows, textRows = rows } = table;
  const { hoursBand, hoursTotal } = corrections?.get(row) ?? {};
  const cellOf = (header: string | undefined) => rows[row]?.[columnOf(headers, header)];
  const textOf = (header = "") => textRows[row]?.[columnOf(headers, header)] ?? "";
  const paid = withPayOfItsType(withoutPayUnits(read));
  // Chosen as the hours of a pay period, those of a week would pay one week of a month.
  const hours = hoursTotal === undefined ? Number(paid.hoursTotal ?? 0) : 0;
  const { hoursTotal: header = "" } = matches;
  const period = hours > 0 ? periodOfTotal(header, textOf(header), hours) : undefined;
  const pay = period
    ? withUsualHours({ ...paid, hoursTotal: undefined }, cellOf(header), period)
    : withUsualHours(
        paid,
        hoursBand ?? cellOf(matches.hoursBand),
        hoursBand === undefined
          ? (periodInCell(textOf(matches.hoursBand)) ?? table.hoursFreqOf(paid.payrollType))
          : "W1",
      );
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

function hasPayUnit(table: MatchedTable, row: number) {
  const { headers, matches, corrections } = table;
  return (["fixedSalary", "hourlyPrice"] as const).some((key) =>
    saysPayPeriod(
      corrections?.get(row)?.[key] ?? payCellAt(table, row, columnOf(headers, matches[key])),
    ),
  );
}

function hasDoubtfulHours(
  { headers, rows, matches, corrections }: MatchedTable,
  row: number,
  payload: Payload,
  most: number,
): boolean {
  const { hoursTotal: header = "" } = matches;
  const hours = Number(rows[row]?.[columnOf(headers, header)]);
  // Otherwise they were calculated from those of a week.
  const isTyped = corrections?.get(row)?.hoursTotal !== undefined;
  if (isTyped || !isPaidByHour(payload)) return false;
  if (areLongHours(payload.hoursTotal, payload.payrollType)) return true;
  return (
    hours > 0 &&
    payload.hoursTotal === hours &&
    periodInHeading(header) === undefined &&
    areShortHours(header, { hours, most }, payload.payrollType)
  );
}

function hasUnreadRates({ headers, rows, matches, corrections }: MatchedTable, row: number) {
  const cell = rows[row]?.[columnOf(headers, matches.workplacePension)] ?? "";
  const isRate = /\d/u.test(cell) && wordsAndDay(cell).day === null;
  return corrections?.get(row)?.workplacePension === "opt-in" && isRate;
}

/** Somebody may have left without a leaving date. What says so is then a question, and no remark. */
function leavingOf(
  { corrections }: MatchedTable,
  row: number,
  { leavingDate: said }: Values = {},
  texts: readonly string[] = [],
): Pick<ImportRow, "leavingDate" | "leavingText" | "unread"> {
  const left = said === undefined ? undefined : readDay(String(said));
  const isAnswered = Boolean(left) || corrections?.get(row)?.leavingDate !== undefined;
  const leavingText = isAnswered ? undefined : texts.find(saysLeft);
  const unread = texts.filter((text) => !saysLeft(text));
  return {
    ...(left !== undefined && { leavingDate: left }),
    ...(leavingText && { leavingText, leavingDate: dayOfLeaving(leavingText) }),
    ...(unread.length > 0 && { unread }),
  };
}

function shownPay(table: MatchedTable, row: number, payload: Payload, salaryHeader?: string) {
  const { headers, rows, textRows = rows, matches, corrections } = table;
  const typed = corrections?.get(row);
  const isTyped = typed?.fixedSalary !== undefined || typed?.hourlyPrice !== undefined;
  const column = columnOf(headers, salaryHeader ?? matches.hourlyPrice);
  return payOf(payload, isTyped ? undefined : textRows[row]?.[column]);
}

/** The payroll ID and the leaving date stay out of the payload: the payroll-ID step reads them. */
export function buildImportRows(file: MatchedTable & { idColumn?: string }): ImportRow[] {
  const table = withDecimalHours(file);
  const { headers, rows, textRows = rows, companyId, corrections } = table;
  const columns = columnsOf(headers, { ...table.matches, payrollId: undefined });
  const idColumn = columnOf(headers, table.idColumn);
  const monthFirst = monthFirstColumns(table, columns);
  const headings = headingsAbove(rows);
  const isHeading = areHeadings(rows);
  const usualOrder = orderOfNames(fullNames(table)).order;
  const cellsOf = (header: string | undefined) => {
    const column = columnOf(headers, header);
    return rows.map((row) => row[column] ?? "");
  };
  const { hoursBand = "", payrollType } = table.matches;
  const read = {
    ...table,
    headings,
    inPounds: columnsInPounds(table, columns),
    shareOf: paidShares(table),
    usualOrder,
    hoursFreqOf: periodOfHours(
      hoursBand,
      cellsOf(hoursBand),
      cellsOf(payrollType).map((cell) => _coerce("payFrequency", cell)),
    ),
  };
  const weeks = partYears(table);
  const withoutShare = lackShares(table);
  const unread = unreadCells(table);
  const payHeaders = salaryHeaders(table);
  const mostHours = cellsOf(table.matches.hoursTotal).reduce(
    (most, cell) => Math.max(most, Number(cell) || 0),
    0,
  );

  return rows.flatMap((_, index) => {
    const values = valuesOf(read, index, columns);
    const typedId = corrections?.get(index)?.payrollId;
    const fileId = (typedId ?? withoutTextMark(textRows[index]?.[idColumn] ?? "")).trim();
    if (!values && !fileId) return [];
    const own = values ? payloadOf(read, index, values) : { ...(companyId && { companyId }) };
    const gender = own.gender ? undefined : GENDER_OF_TITLE[own.title ?? ""];
    const payload = gender ? { ...own, gender } : own;
    const rowNumber = rowNumberOf(table, index);
    const heading = headings[index] ?? "";
    const leavers = saysLeft(heading) ? [heading] : [];
    const pay = shownPay(table, index, payload, payHeaders[index]);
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
      ...leavingOf(table, index, values, [...(unread[index] ?? []), ...leavers]),
      ...(doubtfulDates.length > 0 && { doubtfulDates }),
      ...(isNameGuessed(table, index, payload) && { isNameGuessed: true }),
      ...(hasMovedCells(table, index, columns) && { hasMovedCells: true }),
      ...(isHeading[index] && { isHeading: true }),
      ...(gender && { hasGenderOfTitle: true }),
      ...(table.hiddenRows?.[index] && { isHidden: true }),
      ...(table.crossedOutRows?.[index] && { isCrossedOut: true }),
      ...(namesLeavers(heading) && { leaversHeading: heading }),
      ...(hasDoubtfulHours(table, index, payload, mostHours) && { hasDoubtfulHours: true }),
      ...(hasUnreadRates(table, index) && { hasUnreadRates: true }),
      ...(weeks[index] && { weeksAYear: weeks[index] }),
      ...(withoutShare[index] && { lacksShare: true }),
      ...(hasPayUnit(table, index) && { hasPayUnit: true }),
      ...(pay && { pay }),
    };
  });
}
