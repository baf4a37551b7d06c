/** The outcome of an import, on screen and in the result file. */
import type { Language } from "../../../shared/i18n/dictionary.ts";
import { pickLanguage } from "../../../shared/i18n/serverMessage.ts";
import { type T, texts } from "../texts.ts";
import { csvText, withoutFormula } from "./csvWriter.ts";
import type { FailedRow, ImportResult, NamedResult } from "./runBulkImport.ts";

export type ImportStatus = "success" | "partial" | "error";

export function importStatus({ total, success, unknown, failed }: ImportResult): ImportStatus {
  if (total > 0 && failed.length + unknown === 0) return "success";
  return success + unknown > 0 ? "partial" : "error";
}

export function importFailText({ error, code, field }: FailedRow, t: T): string {
  const message =
    pickLanguage(error, t.language) || code || t("employeeImport.resultFile.status.failed");
  if (!field) return message;
  return `${t.find(`employeeImport.fields.${field}`) ?? field} — ${message}`;
}

function messageOf({ message, field, changed, previewed = "", payrollId = "" }: NamedResult, t: T) {
  if (message) return field ? `${field}: ${message}` : message;
  return changed ? t("employeeImport.resultFile.changed", { previewed, payrollId }) : "";
}

export function resultsToCsv(results: readonly NamedResult[], language: Language = "tr"): string {
  const t = texts[language];
  const rows = results.map((row) => [
    String(row.key + 1),
    row.name,
    t(`employeeImport.resultFile.status.${row.status}`),
    row.payrollId ?? "",
    messageOf(row, t),
  ]);
  return csvText({ headers: [...t("employeeImport.resultFile.headers")], rows }, withoutFormula);
}
