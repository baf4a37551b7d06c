/** The outcome of an import, on screen and in the result file. */
import type { Language } from "../../../shared/i18n/dictionary.ts";
import { pickLanguage } from "../../../shared/i18n/serverMessage.ts";
import { type T, texts } from "../texts.ts";
import { csvText, withoutFormula } from "./csvWriter.ts";
import type { FailedRow, ImportResult, NamedResult, ResultRow } from "./runBulkImport.ts";

export type ImportStatus = "success" | "partial" | "error";

export function importStatus({ total, success, unknown, failed }: ImportResult): ImportStatus {
  if (total > 0 && failed.length + unknown === 0) return "success";
  return success + unknown > 0 ? "partial" : "error";
}

export function fieldLabel(field: string, t: T): string {
  return t.find(`employeeImport.fields.${field}`) ?? field;
}

/** These refusals only say that the value is wrong. */
const WITHOUT_REASON: ReadonlySet<string> = new Set(["EMPLOYEE_FIELD_INVALID", "INVALID_TAX_CODE"]);

export function problemText(
  { code, field, message }: Pick<ResultRow, "code" | "field" | "message">,
  t: T,
): string {
  if (!WITHOUT_REASON.has(code ?? "")) {
    return (
      pickLanguage(message, t.language) || code || t("employeeImport.resultFile.status.failed")
    );
  }
  const allowed = t.find(`employeeImport.help.${field}`) ?? "";
  return `${t("idStep.issues.notAllowed")} ${allowed}`.trim();
}

export function importFailText({ error, code, field, text }: FailedRow, t: T): string {
  if (text) return text;
  const message = problemText({ code, field, message: error }, t);
  return field ? `${fieldLabel(field, t)} — ${message}` : message;
}

function messageOf(
  { text, message, field, changed, previewed = "", payrollId = "" }: NamedResult,
  t: T,
) {
  if (text) return text;
  if (message) return field ? `${field}: ${message}` : message;
  return changed ? t("employeeImport.resultFile.changed", { previewed, payrollId }) : "";
}

function statusText({ status, code }: NamedResult, t: T): string {
  const reason = status === "skipped" && t.find(`employeeImport.resultFile.skipped.${code}`);
  return reason || t(`employeeImport.resultFile.status.${status}`);
}

export function resultsToCsv(results: readonly NamedResult[], language: Language = "tr"): string {
  const t = texts[language];
  const rows = results.map((row) => [
    String(row.key + 1),
    row.name,
    statusText(row, t),
    row.payrollId ?? "",
    messageOf(row, t),
  ]);
  return csvText({ headers: [...t("employeeImport.resultFile.headers")], rows }, withoutFormula);
}
