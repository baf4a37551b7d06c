/*
 * Turns a saved employee change into one audit log entry: the employee supplies the entity's id
 * and display name, the company its id, and the other fields pass through unchanged.
 */
import type { Fields } from "@quorvex/contracts/auditLog";
import type { Request } from "express";
import { type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import { logFor } from "../../platform/log.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { employeeName } from "./employeeName.ts";

const log = logFor("employee audit");

export interface EmployeeAudit {
  req: Request;
  action: AuditEntry["action"];
  employee: Pick<EmployeeRecord, "_id" | "firstName" | "lastName">;
  company: Pick<CompanyRecord, "_id">;
  before?: object | null;
  after?: object | null;
  meta?: Fields;
  /** What the user typed as the reason. */
  reason?: string;
}

/** Audits a change to an employee after it is saved. Never throws. */
export async function _empAudit(entry: EmployeeAudit): Promise<void> {
  const { employee, company, ...rest } = entry;
  try {
    await auditLog({
      ...rest,
      entity: { type: "Employee", id: employee._id, name: employeeName(employee) },
      companyId: company._id,
    });
  } catch (error) {
    // Building the entry is inside the `try` too, so an error from `employeeName` is also only
    // logged and the awaiting caller goes on as if the audit had worked.
    log.error("log failed:", error);
  }
}
