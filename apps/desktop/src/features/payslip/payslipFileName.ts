import { payrollPeriodTag } from "@quorvex/rules/calendar/periodLabels";
import type { PayslipSource } from "@quorvex/rules/payslip/payslipSource";

const LONGEST_NAME = 80;

export function safeName(name: string | null | undefined): string {
  const cleaned = (name ?? "").replaceAll(/[^\w\-. \u00C0-\u017F]+/gu, "_");
  return cleaned.slice(0, LONGEST_NAME).trim() || "payslip";
}

/** "Payslip-Tom Walker-2026-27_M08", without an extension. */
export function payslipFileName({ payroll, employee }: PayslipSource): string {
  const person = employee ?? payroll._employee;
  const name =
    payroll.listedName?.replaceAll(/[()]/gu, "") ||
    `${person?.firstName ?? ""} ${person?.lastName ?? ""}`.trim() ||
    payroll.employeeName ||
    "payslip";
  return safeName(`Payslip-${name}-${payrollPeriodTag(payroll) || (payroll.year ?? "")}`);
}
