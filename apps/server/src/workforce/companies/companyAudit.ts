import type { Request } from "express";
import { type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";

/** Writes an audit entry for a company. Call it after the change is stored. */
export function auditCompany(
  req: Request,
  action: AuditEntry["action"],
  { _id, companyName }: Pick<CompanyRecord, "_id" | "companyName">,
  { meta, ...what }: Pick<AuditEntry, "before" | "after" | "meta" | "reason">,
): Promise<void> {
  return auditLog({
    req,
    action,
    entity: { type: "Company", id: _id, name: companyName },
    companyId: _id,
    meta: { companyName, ...meta },
    ...what,
  });
}
