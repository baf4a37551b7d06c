import type { StoredNumbering } from "@quorvex/contracts/payrollIds";
import type { Request } from "express";
import { ACTIONS, auditLog } from "../../../core/audit/auditLog.ts";
import type { Company, CompanyRecord } from "../../../records/workforce/companies.ts";

export interface NumberingChange {
  /** As it was before; null when it is gone. */
  before: Company | null;
  settings: StoredNumbering | null;
  nextNumber?: number | null;
  meta?: object;
}

/** Tells the audit log how a company numbers its employees from now on. */
export function auditNumbering(
  req: Request,
  { _id, companyName }: CompanyRecord,
  { before, settings, nextNumber = null, meta }: NumberingChange,
): Promise<void> {
  return auditLog({
    req,
    action: ACTIONS.COMPANY_PAYROLL_ID_SETTINGS_UPDATED,
    entity: { type: "Company", id: _id, name: companyName },
    companyId: _id,
    before: { payrollIdSettings: before?.payrollIdSettings ?? null },
    after: { payrollIdSettings: settings, ...(nextNumber !== null && { nextNumber }) },
    meta: { companyName, ...meta },
  });
}
