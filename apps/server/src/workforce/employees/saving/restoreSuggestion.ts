import type { Employee } from "@quorvex/contracts/employee";
import type { Refusal } from "@quorvex/contracts/refusal";
import { ninoRegex } from "@quorvex/rules/rti/nino";
import type { Types } from "mongoose";
import { Employees } from "../../../records/workforce/employees.ts";
import { employeeToClient } from "../employeeToClient.ts";
import { isRemoved } from "@quorvex/rules/employment/isRemoved";
import { type Refused, refused } from "../../../platform/requests/refused.ts";

type Removable = Parameters<typeof isRemoved>[0];

const RESTORE_SUGGESTED: Refusal = {
  code: "EMPLOYEE_RESTORE_SUGGESTED",
  tr: "Bu NI numarası bu şirketten silinmiş bir çalışana ait. Yeni kayıt açmak yerine o kaydı geri getirin.",
  en: "This National Insurance number belongs to an employee who was removed from this company. Restore that record instead of adding a new one.",
};

/**
 * Somebody from other software whose ID went to another person can't come back without it: HMRC would open a second job.
 */
export function isRestorable(employee: Pick<Employee, "payrollId" | "starterType"> & Removable) {
  const hasLostId = employee.starterType?.source === "existing" && !employee.payrollId;
  return isRemoved(employee) && !hasLostId;
}

/** A second record would give the same person a second payroll ID, so the removed one is offered first. */
export async function restoreSuggestion(
  companyId: Types.ObjectId,
  nino: unknown,
): Promise<Refused | null> {
  const nicNumber = ninoRegex(nino);
  if (nicNumber === null) return null;
  const records = await Employees.find({ companyId, nicNumber }).sort({ deletedAt: -1 });
  if (records.some(({ status }) => status !== "inactive")) return null;
  const removed = records.find(isRestorable);
  if (!removed) return null;
  return refused(409, RESTORE_SUGGESTED, { data: { employee: employeeToClient(removed) } });
}
