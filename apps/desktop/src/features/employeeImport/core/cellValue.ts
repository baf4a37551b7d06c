/** What one cell of a matched column gives its field. */
import { parseDate } from "@quorvex/rules/rti/dateInput";
import { withoutTextMark } from "@quorvex/rules/text/textMark";
import { parseNumber } from "@quorvex/ui/parsing.ts";
import { bareName } from "./absences.ts";
import { _coerce, type CellValue } from "./coerce.ts";
import { EMPLOYEE_IMPORT_FIELDS, type ImportField, type Matches } from "./fields.ts";
import { _norm, addressColumns } from "./headers.ts";
import { columnOf, type MatchedTable } from "./matchedTable.ts";
import { withHeadingsSense } from "./oppositeHeadings.ts";
import { isPayUnit, isUnitHeading, payCellAt, unitOfPay } from "./readPay.ts";
import { otherSalaryColumn } from "./salaryColumns.ts";

export type Column = ImportField & {
  column: number;
  /** All the columns of an address. */
  parts: number[];
  /** Read where `column` is empty. */
  otherwise?: number;
};

const DAYS_FROM_1900_TO_1904 = 1462;
/** "28.500" for a salary means 28,500 to some, and 28.50 to others. */
const UNCLEAR_SALARY = /^£?\s*\d{1,3}(?:\.\d{3})+\s*£?$/u;
/** A spreadsheet that takes a telephone number for a number drops its first zero. */
const PHONE_WITHOUT_ZERO = /^[1-9]\d{9}$/u;

export function columnsOf(headers: readonly string[], matches: Matches): Column[] {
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

export function valueAt(
  table: MatchedTable & { inPounds: ReadonlySet<number> },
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
        : // The letter may only be printed by the cell's format.
          ((key === "taxCode" ? table.textRows?.[row]?.[column] : undefined) ??
          cells[column] ??
          ""),
  );
  if (key === "payrollType" && unitOfPay(raw)) return undefined;
  // "Monthly" says what the amount beside it is for. Whether that is a rate or a salary shows by itself.
  if (key === "salaryType" && isPayUnit(raw) && isUnitHeading(table.headers[column]))
    return undefined;
  if (key === "firstName" || key === "lastName") return _coerce(type, bareName(raw));
  const isPhone = key === "phone" || key === "mobilePhone";
  if (isPhone && PHONE_WITHOUT_ZERO.test(raw)) return `0${raw}`;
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
  return _coerce(type, withHeadingsSense(key, table.headers[column] ?? "", raw));
}

/** An amount is read as in a form. Without the quotes, the server would take an unclear "15.000" for 15. */
export function typedValue(
  type: ImportField["type"],
  text: string | undefined,
): CellValue | undefined {
  if (type !== "number" || !text) return _coerce(type, text);
  const read = parseNumber(text, 4);
  if (read.ok) return read.value ?? undefined;
  // `withoutPayUnits` reads "2,000 pm".
  return /\p{L}\.?$/u.test(text) ? text : JSON.stringify(text);
}
