/** From a table and its column matches to what the server creates employees from. */
import type { NewEmployeeFields } from "@quorvex/contracts/employeeInput";
import { parseDate } from "@quorvex/rules/rti/dateInput";
import { fullName } from "../../../shared/formats/names.ts";
import { _coerce, type CellValue } from "./coerce.ts";
import {
  EMPLOYEE_IMPORT_FIELDS,
  type FieldKey,
  type ImportField,
  type Matches,
  NO_COLUMN,
} from "./fields.ts";
import type { ImportTable } from "./table.ts";

export type Payload = NewEmployeeFields & { companyId?: string };

export interface MatchedTable extends ImportTable {
  matches: Matches;
  companyId?: string;
}

export interface ImportRow {
  /** The position among the data rows, from 0. */
  index: number;
  payload: Payload;
  /** The payroll ID as the file shows it. */
  fileId: string;
  /** The ID was stored as a number, so it may have lost leading zeros. */
  numericCell: boolean;
  name: string;
  nicNumber: string;
}

type Column = ImportField & { column: number };

const DAYS_FROM_1900_TO_1904 = 1462;
const SCIENTIFIC = /^\d+(?:\.\d+)?e[+-]?\d+$/iu;

function columnOf(headers: readonly string[], header: string | undefined): number {
  return header === undefined || header === NO_COLUMN ? -1 : headers.indexOf(header);
}

function columnsOf(headers: readonly string[], matches: Matches): Column[] {
  return EMPLOYEE_IMPORT_FIELDS.map((field) => ({
    ...field,
    column: columnOf(headers, matches[field.key]),
  })).filter(({ column }) => column >= 0);
}

function valueAt(table: ImportTable, row: number, { type, column }: Column): CellValue | undefined {
  const raw = table.rows[row]?.[column];
  const isNumber = table.cellTypes?.[row]?.[column] === "n" && Boolean(raw);
  if (isNumber && type === "date") {
    return parseDate(Number(raw) + (table.is1904 ? DAYS_FROM_1900_TO_1904 : 0)) ?? raw;
  }
  // Not the displayed text, which is rounded: 4.5% shows as "5%" in the format 0%.
  if (isNumber && type === "percent" && table.percentCells?.[row]?.[column]) {
    return Number((Number(raw) * 100).toPrecision(12));
  }
  return _coerce(type, raw);
}

function payloadOf(table: MatchedTable, row: number, columns: Column[]): Payload | undefined {
  let values: Partial<Record<FieldKey | "companyId", CellValue>> | undefined;
  for (const column of columns) {
    const value = valueAt(table, row, column);
    if (value === undefined) continue;
    values ??= {};
    values[column.key] = value;
  }
  if (!values) return undefined;
  if (values.starterType?.toString().toUpperCase() === "OFFPAYROLL") {
    delete values.starterType;
    values.offPayrollWorker = true;
  }
  if (values.foreignCountry) values.addressAbroad ??= true;
  if (table.companyId) values.companyId = table.companyId;
  // Unchecked on purpose: the server checks each value, and refuses the row with the field's name.
  return values as Payload;
}

/** The payroll ID stays out of the payload: the payroll-ID step decides it. */
export function buildImportRows(table: MatchedTable & { idColumn?: string }): ImportRow[] {
  const { headers, rows, textRows = rows, companyId } = table;
  const columns = columnsOf(headers, { ...table.matches, payrollId: undefined });
  const idColumn = columnOf(headers, table.idColumn);

  return rows.flatMap((_, index) => {
    const built = payloadOf(table, index, columns);
    const fileId = textRows[index]?.[idColumn]?.trim() ?? "";
    if (!built && !fileId) return [];
    const payload = built ?? (companyId ? { companyId } : {});
    return {
      index,
      payload,
      fileId,
      numericCell: table.cellTypes?.[index]?.[idColumn] === "n" || SCIENTIFIC.test(fileId),
      name: fullName(payload) || `#${index + 2}`,
      nicNumber: payload.nicNumber ?? "",
    };
  });
}
