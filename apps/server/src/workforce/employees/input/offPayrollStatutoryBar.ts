import type { Employee } from "@quorvex/contracts/employee";
import {
  isOffPayroll,
  offPayrollError,
  type StatutoryRecordField,
} from "@quorvex/rules/employment/offPayroll";
import { type Refused, refused } from "../../../platform/requests/refused.ts";

/**
 * An off-payroll worker's statutory pay is the intermediary's responsibility (DIG 208). Ending a record or
 * clearing the absences is still allowed, so that existing records can be closed.
 */
export function offPayrollStatutoryBar(
  employee: Pick<Employee, "offPayrollWorker">,
  field: StatutoryRecordField,
  sent: unknown,
): Refused | null {
  if (!isOffPayroll(employee) || typeof sent !== "object" || sent === null) return null;
  const { status, absences } = sent as { status?: unknown; absences?: unknown };
  const isEnding =
    field === "statutorySickPay"
      ? !Array.isArray(absences) || absences.length === 0
      : status === false;
  if (isEnding) return null;
  const refusal = offPayrollError("OFF_PAYROLL_STATUTORY_NOT_ALLOWED", field);
  return refused(refusal.status, refusal);
}
