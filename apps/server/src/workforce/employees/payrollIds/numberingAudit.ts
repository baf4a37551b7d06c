import type { StoredNumbering } from "@quorvex/contracts/payrollIds";
import type { Request } from "express";
import { ACTIONS, auditLog } from "../../../core/audit/auditLog.ts";
import type { Company, CompanyRecord } from "../../../records/workforce/companies.ts";

export interface NumberingChange {
  /** The company before the change; null if it no longer exists. */
  before: Company | null;
  settings: StoredNumbering | null;
  nextNumber?: number | null;
  meta?: object;
}

/** Audits a change of a company's payroll ID numbering. */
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
