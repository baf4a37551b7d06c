/** The outcome of an import, on screen and in the result file. */
import type { HealthCode } from "@quorvex/rules/employment/healthIssues";
import { groupBy } from "../../../shared/formats/lists.ts";
import type { Language } from "../../../shared/i18n/dictionary.ts";
import { peopleText } from "../peopleText.ts";
import { type T, texts } from "../texts.ts";
import { csvText, withoutFormula } from "./csvWriter.ts";
import { fieldLabel, problemText } from "./problemText.ts";
import type { FailedRow, ImportResult, NamedResult } from "./runBulkImport.ts";

export type ImportStatus = "success" | "partial" | "nothing" | "error";

/**
 * Skipped rows don't count here: an import in which everybody was skipped gives "nothing". Rows
 * without an answer count on both sides, because those employees may exist. So one unknown row
 * alone gives "partial", and two failed rows without a success give "error".
 */
export function importStatus({ success, unknown, failed }: ImportResult): ImportStatus {
  if (failed.length + unknown === 0) return success > 0 ? "success" : "nothing";
  return success + unknown > 0 ? "partial" : "error";
}

/**
 * A text that is in the user's language already wins. Otherwise the message is built from the
 * code, with the field's label in front.
 */
export function importFailText({ error, code, field, text }: FailedRow, t: T): string {
  if (text) return text;
  const message = problemText({ code, field, message: error }, t);
  return field ? `${fieldLabel(field, t)} — ${message}` : message;
}

/** The company's own setting, and so the same for everybody. */
const OF_COMPANY: HealthCode = "pension-relief-missing";

/** What a new record needs before the first pay run. Whoever lacks the same fields gets the same words. */
function errorTexts({ errors = [] }: NamedResult, t: T): string[] {
  const fields: string[] = [];
  const others: string[] = [];
  for (const error of errors) {
    const { code, field } = error;
    // Dropped for each person, since errorLines shows it once for the whole company.
    if (code === OF_COMPANY) continue;
    if (field && code.endsWith("-missing")) fields.push(fieldLabel(field, t));
    else others.push(problemText(error, t));
  }
  if (fields.length === 0) return others;
  // The join supplies just the quotation marks between two labels, so the outer pair has to come
  // from the dictionary's text.
  return [t("employeeImport.result.notPayable", { fields: fields.join("”, “") }), ...others];
}

/** Each text once, with the people whom it is about. */
function linesOf(told: readonly { name: string; text: string }[], t: T): string[] {
  // People share a line only if their texts are identical, so those who lack different fields
  // stand on different lines.
  return groupBy(told, ({ text }) => text).map(
    ([text, people]) => `${peopleText(people, t)}: ${text}`,
  );
}

/** What stops or spoils the first pay run. */
export function errorLines(rows: readonly NamedResult[], t: T): string[] {
  const ofCompany = rows
    .flatMap(({ errors = [] }) => errors)
    .find(({ code }) => code === OF_COMPANY);
  // One row can give several texts, and then its name appears in several lines.
  const ofPeople = rows.flatMap((row) =>
    errorTexts(row, t).map((text) => ({ name: row.name, text })),
  );
  return [...(ofCompany ? [problemText(ofCompany, t)] : []), ...linesOf(ofPeople, t)];
}

/** What the file says and the import can't store. */
export function remarkLines(rows: readonly NamedResult[], t: T): string[] {
  return linesOf(
    rows.flatMap(({ name, toEnter: text }) => (text ? { name, text } : [])),
    t,
  );
}

/**
 * A ready text or the server's message stands alone. The other parts are joined with "; " when the
 * row has neither, and the empty ones among them fall out.
 */
function messageOf(row: NamedResult, t: T) {
  const { text, message, field, changed, previewed = "", payrollId = "", toEnter } = row;
  if (text) return text;
  if (message) return field ? `${field}: ${message}` : message;
  const otherId = changed && t("employeeImport.resultFile.changed", { previewed, payrollId });
  return [otherId, ...errorTexts(row, t), toEnter].filter(Boolean).join("; ");
}

function statusText({ status, code }: NamedResult, t: T): string {
  // A skipped row whose code has no text of its own falls back to the plain word for its status.
  const reason = status === "skipped" && t.find(`employeeImport.resultFile.skipped.${code}`);
  return reason || t(`employeeImport.resultFile.status.${status}`);
}

export function resultsToCsv(results: readonly NamedResult[], language: Language = "tr"): string {
  const t = texts[language];
  // The cells must keep the order of the headings in the dictionary, because nothing else ties
  // them together.
  const rows = results.map((row) => [
    String(row.rowNumber),
    row.name,
    statusText(row, t),
    row.payrollId ?? "",
    messageOf(row, t),
  ]);
  return csvText({ headers: [...t("employeeImport.resultFile.headers")], rows }, withoutFormula);
}
