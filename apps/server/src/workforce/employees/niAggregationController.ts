/**
 * An account owner's judgement on one employee: adding up the pay with that of the person's job at a linked company
 * is not reasonably practicable (NIM10009).
 */
import type { employeesApi } from "@quorvex/contracts/api/employees";
import type { Refusal } from "@quorvex/contracts/refusal";
import { checkCompanyAccess, getUserType } from "../../core/access/companyAccess.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { refused } from "../../platform/requests/refused.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { _empAudit } from "./employeeAudit.ts";
import { settingsHandler } from "./payrollIds/settingsFrame.ts";

const SHORTEST_REASON = 10;
const LONGEST_REASON = 500;

const NOT_FOUND: Refusal = {
  code: "EMPLOYEE_NOT_FOUND",
  tr: "Çalışan bulunamadı",
  en: "Employee not found",
};
const OWNER_ONLY: Refusal = {
  code: "SETTINGS_NOT_ALLOWED",
  tr: "Bu seçimi yalnız hesap sahibi değiştirebilir",
  en: "Only the account owner can change this",
};
const NO_ANSWER: Refusal = {
  code: "NI_AGGREGATION_INVALID",
  tr: "notPracticable true ya da false olmalı",
  en: "notPracticable must be true or false",
};
const NO_REASON: Refusal = {
  code: "NI_AGGREGATION_REASON_REQUIRED",
  tr: "Gerekçe 10–500 karakter olmalı",
  en: "The reason must be 10–500 characters",
};

type Judgement = { ok: true; reason: string | null } | { ok: false; refusal: Refusal };

/** The reason why pay isn't added up, or null when it is. */
function judgementOf(body: { notPracticable?: unknown; reason?: unknown }): Judgement {
  if (typeof body.notPracticable !== "boolean") return { ok: false, refusal: NO_ANSWER };
  if (!body.notPracticable) return { ok: true, reason: null };
  const reason = typeof body.reason === "string" ? body.reason.trim() : "";
  return reason.length >= SHORTEST_REASON && reason.length <= LONGEST_REASON
    ? { ok: true, reason }
    : { ok: false, refusal: NO_REASON };
}

export const putEmployeeAggregation = settingsHandler<typeof employeesApi.setNiAggregation>(
  "niAssociation.employee",
  async (req, res) => {
    const { id } = req.params;
    const employee = isRecordId(id) ? await Employees.findById(id) : null;
    const company = employee && (await Companies.findById(employee.companyId));
    const caller = await getUserType(callerId(req));
    // 404 instead of 403, so that a caller without access doesn't learn that the employee exists.
    if (!company || !caller || !checkCompanyAccess(company, caller.user._id, caller.userType)) {
      return refused(404, NOT_FOUND);
    }
    if (caller.userType === "team") return refused(403, OWNER_ONLY);
    const judgement = judgementOf(req.body);
    if (!judgement.ok) return refused(400, judgement.refusal);

    const { reason } = judgement;
    const setBy = caller.user.id;
    await Employees.updateOne(
      { _id: employee._id },
      reason === null
        ? { $unset: { niAggregationOff: 1 } }
        : { $set: { niAggregationOff: { reason, setAt: new Date(), setBy } } },
    );
    const before = employee.niAggregationOff?.reason;
    const niAggregationOff = reason === null ? null : { reason };
    await _empAudit({
      req,
      action: ACTIONS.EMPLOYEE_NI_AGGREGATION_UPDATED,
      employee,
      company,
      before: before === undefined ? null : { reason: before },
      after: niAggregationOff,
      meta: { companyName: company.companyName },
    });
    return res.json({ success: true, data: { niAggregationOff } });
  },
);
