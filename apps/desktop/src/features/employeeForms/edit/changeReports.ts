/** The toasts after a change that one of the edit wizard's dialogs has stored. */
import type { PayrollIdChanged } from "@quorvex/contracts/api/payrollIds";
import type { T } from "../texts.ts";

export interface Report {
  tone: "success" | "error" | "warning" | "info";
  text: string;
  durationMs?: number;
}

const LONG_MS = 9000;

export interface Respread {
  benefitsError?: unknown;
  benefits?: { skipped?: unknown; ended?: unknown; notPayrollable?: unknown; after?: unknown }[];
}

export function frequencyReports({ benefits = [], benefitsError }: Respread, t: T): Report[] {
  const reports: Report[] = [{ tone: "success", text: t("editEmployeeModal.payFrequencyChanged") }];
  if (benefitsError) {
    return [...reports, { tone: "error", text: t("editEmployeeModal.benefitsRespreadFailed") }];
  }
  const moved = benefits.filter(
    (one) => !one.skipped && !one.ended && !one.notPayrollable && typeof one.after === "number",
  ).length;
  const dropped = benefits.filter((one) => one.notPayrollable).length;
  if (moved > 0) {
    const text = t("editEmployeeModal.benefitsRespread", { count: moved });
    reports.push({ tone: "success", text });
  }
  if (dropped > 0) {
    const text = t("editEmployeeModal.benefitsNotPayrollable", { count: dropped });
    reports.push({ tone: "warning", text, durationMs: LONG_MS });
  }
  return reports;
}

function nextFpsText({ indicator, oldPayId }: PayrollIdChanged["nextFps"], t: T): string {
  if (!indicator) return t("payrollId.nextFpsPlain");
  return oldPayId ? t("payrollId.nextFpsOld", { oldPayId }) : t("payrollId.nextFpsUnknown");
}

export function payrollIdReports(changed: PayrollIdChanged, t: T): Report[] {
  const { payrollId, nextFps, draftedRuns: count } = changed;
  const text = `${t("payrollId.changed", { payrollId })}\n${nextFpsText(nextFps, t)}`;
  const reports: Report[] = [{ tone: "success", text, durationMs: LONG_MS }];
  if (count > 0) {
    reports.push({ tone: "warning", text: t("payrollId.drafted", { count }), durationMs: LONG_MS });
  }
  return reports;
}
