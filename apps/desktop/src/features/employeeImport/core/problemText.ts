/** What is wrong with a value, in the user's language. */
import { pickLanguage } from "../../../shared/i18n/serverMessage.ts";
import type { T } from "../texts.ts";
import type { ResultRow } from "./runBulkImport.ts";

export function fieldLabel(field: string, t: T): string {
  return t.find(`employeeImport.fields.${field}`) ?? field;
}

/** These refusals only say that the value is wrong. */
const WITHOUT_REASON: ReadonlySet<string> = new Set([
  "EMPLOYEE_FIELD_INVALID",
  "INVALID_TAX_CODE",
  "PENSION_RELIEF_METHOD_INVALID",
]);

/** True for "£28 per class", which is neither a salary nor an hourly rate. */
export function isWrongPay({ code, field }: Pick<ResultRow, "code" | "field">): boolean {
  return code === "EMPLOYEE_FIELD_INVALID" && (field === "fixedSalary" || field === "hourlyPrice");
}

export function problemText(
  { code, field, message }: Pick<ResultRow, "code" | "field" | "message">,
  t: T,
): string {
  if (isWrongPay({ code, field })) return t("idStep.issues.pay");
  if (!WITHOUT_REASON.has(code ?? "")) {
    return (
      pickLanguage(message, t.language) || code || t("employeeImport.resultFile.status.failed")
    );
  }
  const allowed = t.find(`employeeImport.help.${field}`) ?? "";
  return `${t("idStep.issues.notAllowed")} ${allowed}`.trim();
}
