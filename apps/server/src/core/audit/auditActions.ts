/** Maps audit actions to categories. */
import type { AuditCategory } from "@quorvex/contracts/auditLog";

export { ACTIONS } from "@quorvex/contracts/auditActions";

/** Keyed by the part of the action before its first dot. Unlisted actions are `Other`. */
export const ACTION_TO_CATEGORY: ReadonlyMap<string, AuditCategory> = new Map([
  ["auth", "Auth"],
  ["company", "Company"],
  ["employee", "Employee"],
  ["payroll", "Payroll"],
  ["fps", "FPS"],
  ["eps", "FPS"],
  ["final-submission", "FPS"],
  ["task", "Tasks"],
  ["event", "Calendar"],
  ["document", "Documents"],
  ["folder", "Documents"],
  ["email-template", "EmailTemplates"],
  ["email", "Emails"],
  ["file", "Files"],
  ["team", "Team"],
  ["benefit", "Benefits"],
  ["pension", "Pension"],
  ["note", "Notes"],
  ["module", "Modules"],
  ["settings", "Settings"],
  ["profile", "Settings"],
]);

export function inferCategory(action: unknown): AuditCategory {
  const [prefix = ""] = typeof action === "string" ? action.split(".", 1) : [];
  return ACTION_TO_CATEGORY.get(prefix) ?? "Other";
}
