import { withoutTextMark } from "@quorvex/rules/text/textMark";
import { _coerce } from "../core/coerce.ts";
import type { FieldKey } from "../core/fields.ts";
import type { ImportRow } from "../core/importRows.ts";
import { type MatchedTable, salariesAYear } from "../core/matchedTable.ts";
import { withHeadingsSense } from "../core/oppositeHeadings.ts";
import { unitOfPay } from "../core/readPay.ts";

/** What a field shows of somebody: what the user typed, or else what the file says. */
export function shownText(
  table: MatchedTable,
  { index, payload, leavingText }: ImportRow,
  key: FieldKey,
): string {
  // An address may come from several columns. Its line breaks would vanish in the field.
  if (key === "fullAddress") return (payload.fullAddress ?? "").replaceAll(/[\s,]*\n\s*/gu, ", ");
  const isName = key === "firstName" || key === "lastName";
  const hasName = Boolean(payload.firstName ?? payload.lastName);
  if (isName && hasName) return payload[key] ?? "";
  const correction = table.corrections?.get(index)?.[key];
  if (correction !== undefined) return correction;
  if (key === "leavingDate" && leavingText) return leavingText;
  const header = table.matches[key] ?? "";
  const shown = (table.textRows ?? table.rows)[index]?.[table.headers.indexOf(header)];
  const { fixedSalary, hourlyPrice } = payload;
  // A rate may stand in the column of the salaries.
  if (key === "hourlyPrice" && !shown && hourlyPrice) return String(hourlyPrice);
  if (key === "fixedSalary" && fixedSalary === undefined && hourlyPrice) return "";
  // Those of a pay period may be calculated from those of a week.
  if (key === "hoursTotal" && payload.hoursTotal) return String(payload.hoursTotal);
  // The field shows the salary of a year also for a column "Monthly salary".
  const isConverted = Boolean(salariesAYear(table)) || table.areFullTime || !shown;
  const isSalary = key === "fixedSalary" && typeof fixedSalary === "number";
  if (isSalary && isConverted) return String(fixedSalary);
  const cell = withoutTextMark(shown ?? "");
  if (key === "payrollType" && unitOfPay(cell)) return "";
  // 0 hours say nothing.
  if (key === "hoursBand" && _coerce(key, cell) === "") return "";
  return withHeadingsSense(key, header, cell);
}
