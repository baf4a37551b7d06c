import { textOf } from "@quorvex/rules/rti/fieldText";
import type { T } from "../texts.ts";
import { tableToCsv } from "./csvWriter.ts";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey } from "./fields.ts";
import { addressColumns } from "./headers.ts";
import type { ImportRow } from "./importRows.ts";
import { type Corrections, type MatchedTable, salariesAYear } from "./matchedTable.ts";
import { asBelowHeading } from "./oppositeHeadings.ts";
import { fieldLabel } from "./problemText.ts";
import { unitOfPay } from "./readPay.ts";
import { importFailText } from "./results.ts";
import type { FailedRow } from "./runBulkImport.ts";
import { isShareHeading } from "./partTime.ts";

export interface RefusedFile {
  table: MatchedTable;
  /** By their position in the file. */
  rows: ReadonlyMap<number, ImportRow>;
  corrections: Corrections;
  failed: readonly FailedRow[];
}

/**
 * The refused rows as a CSV file with the columns of the file that they came from, what the user has
 * corrected, and the reason at the end.
 */
export function refusedRowsToCsv({ table, rows, corrections, failed }: RefusedFile, t: T): string {
  const { headers, matches, textRows = table.rows } = table;
  const fields = EMPLOYEE_IMPORT_FIELDS.map(({ key, type }) => ({ key, type }));
  const fieldOf = (header: string) => fields.find(({ key }) => matches[key] === header);
  const addressLines = addressColumns(matches.fullAddress, headers);
  // Whoever imports this file is asked again whether its salaries are full-time ones, unless the heading says it.
  const arePaid = table.areFullTime === true && !headers.some(isShareHeading);
  const shownHeaders = headers.map((header) =>
    arePaid && header === matches.fixedSalary ? "Actual salary" : header,
  );
  const isCorrected = (key: FieldKey) =>
    failed.some(({ index }) => corrections.get(index)?.[key] !== undefined);
  const added = fields.filter(
    ({ key }) => isCorrected(key) && !headers.includes(matches[key] ?? ""),
  );

  function cellsOf({ index }: FailedRow): string[] {
    const corrected = corrections.get(index) ?? {};
    const { payload, leavingDate, lacksShare } = rows.get(index) ?? {};
    const paid = corrected.fixedSalary ?? (lacksShare ? "" : payload?.fixedSalary);
    const values = { ...payload, leavingDate };
    const unit = unitOfPay(textRows[index]?.[headers.indexOf(matches.payrollType ?? "")] ?? "");
    const own = headers.map((header, column) => {
      const shown = textRows[index]?.[column] ?? "";
      const isFullName = header === matches.firstName && header === matches.lastName;
      if (isFullName && payload?.firstName && payload.lastName) {
        return `${payload.lastName}, ${payload.firstName}`;
      }
      const field = fieldOf(header);
      const text = field && corrected[field.key];
      if (arePaid && header === matches.fixedSalary && paid !== undefined) {
        return paid === "" ? "" : `${paid} pa`;
      }
      // The salary that was typed is what the person is paid.
      if (corrected.fixedSalary !== undefined && isShareHeading(header)) return "";
      // Under "Monthly salary", what was typed as the salary of a year needs its unit.
      if (text && field.key === "fixedSalary" && salariesAYear(table) && !/\p{L}/u.test(text)) {
        return `${text} pa`;
      }
      if (text !== undefined) return field ? asBelowHeading(field.key, header, text) : text;
      // With the typed pay frequency, the amount loses the unit that stood beside it.
      const isPay = field?.key === "fixedSalary" && /\d$/u.test(shown);
      if (isPay && unit && corrected.payrollType !== undefined) return `${shown} per ${unit}`;
      // The corrected address holds all its lines.
      if (corrected.fullAddress !== undefined && addressLines.includes(header)) return "";
      // A workbook may show a day in the American order and a rate rounded.
      const isExact = field?.type === "date" || field?.type === "percent";
      const isNumber = table.cellTypes?.[index]?.[column] === "n";
      return isExact && isNumber && shown ? textOf(values[field.key]) || shown : shown;
    });
    return [...own, ...added.map(({ key }) => corrected[key] ?? "")];
  }
  return tableToCsv({
    headers: [
      ...shownHeaders,
      ...added.map(({ key }) => fieldLabel(key, t)),
      t("employeeImport.result.problem"),
    ],
    // A row with too many cells keeps them, or the next import would take it for a sound one.
    rows: failed.map((row) => [
      ...cellsOf(row),
      importFailText(row, t),
      ...(textRows[row.index]?.slice(headers.length) ?? []),
    ]),
  });
}
