/** The outcome of an import, on screen and in the result file. */
import type { Language } from "../../../shared/i18n/dictionary.ts";
import { type T, texts } from "../texts.ts";
import { csvText, withoutFormula } from "./csvWriter.ts";
import { fieldLabel, problemText } from "./problemText.ts";
import type { FailedRow, ImportResult, NamedResult } from "./runBulkImport.ts";

export type ImportStatus = "success" | "partial" | "nothing" | "error";

export function importStatus({ success, unknown, failed }: ImportResult): ImportStatus {
  if (failed.length + unknown === 0) return success > 0 ? "success" : "nothing";
  return success + unknown > 0 ? "partial" : "error";
}

export function importFailText({ error, code, field, text }: FailedRow, t: T): string {
  if (text) return text;
  const message = problemText({ code, field, message: error }, t);
  return field ? `${fieldLabel(field, t)} — ${message}` : message;
}

function messageOf(
  { text, message, field, changed, previewed = "", payrollId = "", toEnter = "" }: NamedResult,
  t: T,
) {
  if (text) return text;
  if (message) return field ? `${field}: ${message}` : message;
  const otherId = changed && t("employeeImport.resultFile.changed", { previewed, payrollId });
  return [otherId, toEnter].filter(Boolean).join("; ");
}

function statusText({ status, code }: NamedResult, t: T): string {
  const reason = status === "skipped" && t.find(`employeeImport.resultFile.skipped.${code}`);
  return reason || t(`employeeImport.resultFile.status.${status}`);
}

export function resultsToCsv(results: readonly NamedResult[], language: Language = "tr"): string {
  const t = texts[language];
  const rows = results.map((row) => [
    String(row.rowNumber),
    row.name,
    statusText(row, t),
    row.payrollId ?? "",
    messageOf(row, t),
  ]);
  return csvText({ headers: [...t("employeeImport.resultFile.headers")], rows }, withoutFormula);
}
