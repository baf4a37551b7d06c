/** The payroll ID of one employee: the next free one, what HMRC knows of it, and its change. */
import type { payrollIdsApi } from "@quorvex/contracts/api/payrollIds";
import type { Request } from "express";
import { ACTIONS } from "../../../core/audit/auditLog.ts";
import { Refused, refused } from "../../../platform/requests/refused.ts";
import { _empAudit } from "../employeeAudit.ts";
import { employeeName } from "../employeeName.ts";
import { type EmployeeScope, ensureCompanyScope, ensureEmployeeScope } from "../employeeScope.ts";
import { isRemoved } from "@quorvex/rules/employment/isRemoved";
import { withShortFailure } from "../shortFailure.ts";
import { changeLocked, isReason } from "./changeLocked.ts";
import { clearMaybeSent } from "./inFlight.ts";
import { lockState } from "./lockState.ts";
import { suggestNext } from "./numbering.ts";
import { effectiveSettings, patternFor } from "./numberingSettings.ts";
import { payrollIdError } from "./payrollIdError.ts";

/**
 * A longer reason is cut in the audit entry, not refused.
 */
const LONGEST_REASON = 500;

/** Only a suggestion: the number is taken when the employee is saved. */
export const getNextPayrollId = withShortFailure<typeof payrollIdsApi.next>(
  "getNextPayrollId",
  async (req, res) => {
    const scope = await ensureCompanyScope(req, {
      companyId: req.params.companyId,
      anyCompany: true,
      noCompany: "Şirket bulunamadı / Company not found",
      noAccess: "Bu şirkete erişim yetkiniz yok / No access to this company",
    });
    if (scope instanceof Refused) return scope;
    const { company } = scope;
    const { settings, from } = await effectiveSettings(company);
    // With detection no pattern is passed on, so suggestNext finds the series from the IDs it
    // loads anyway. Passing a pattern would make it report no ambiguity and no candidates.
    const series = settings.format === "detected" ? {} : await patternFor(company, settings);
    const next = await suggestNext(company, series);
    const data = {
      prefix: next.prefix,
      nextNumber: next.nextNumber,
      payrollId: next.payrollId,
      ambiguous: next.ambiguous,
      auto: settings.auto,
      format: settings.format,
      settingsFrom: from,
      candidates: next.candidates.map(({ key: _key, ...candidate }) => candidate),
    };
    return res.json({ success: true, data });
  },
);

/** Includes leavers, but not removed employees. */
function employeeOfPath(req: Request): Promise<EmployeeScope | Refused> {
  // Leavers and removed employees can both be inactive, so the status can't separate them; the
  // `accepts` check does.
  return ensureEmployeeScope(req, {
    statuses: ["active", "inactive"],
    accepts: (employee) => !isRemoved(employee),
    noEmployee: "Çalışan bulunamadı / Employee not found",
    anyCompany: true,
    noCompany: "Şirket bulunamadı / Company not found",
    noAccess: "Bu çalışana erişim yetkiniz yok / No access to this employee",
  });
}

export const getPayrollIdState = withShortFailure<typeof payrollIdsApi.state>(
  "getPayrollIdState",
  async (req, res) => {
    // A refusal comes back as a value, not an exception, so it has to be tested before the scope
    // is used.
    const scope = await employeeOfPath(req);
    if (scope instanceof Refused) return scope;
    return res.json({ success: true, data: await lockState(scope.employee._id, scope.company) });
  },
);

/**
 * The change comes first, and the audit entry is written only if it succeeded. The answer waits
 * for that entry.
 */
export const changePayrollId = withShortFailure<typeof payrollIdsApi.change>(
  "changePayrollId",
  async (req, res) => {
    const scope = await employeeOfPath(req);
    if (scope instanceof Refused) return scope;
    const { employee, company } = scope;
    const sent = req.body;
    // The new ID may be missing when only the old one is declared unknown. The expected ID is the
    // one the user saw; if the employee has another by now, the change is refused.
    const { newId, reason, expectedId } = sent;
    // A missing or empty mode means a plain change. Other values pass through and are refused by
    // changeLocked if not allowed.
    const mode = sent.mode || "change";
    // Only a real true confirms; the text "true" doesn't.
    const confirmFirstMonth = sent.confirmFirstMonth === true;
    const request = { newId, mode, reason, confirmFirstMonth, expectedId };
    const changed = await changeLocked({ ...request, company, employeeId: employee._id });
    if (!changed.ok) return payrollIdError(changed);
    // The earlier ID is taken from the result, because the employee loaded above may be out of
    // date by the time of the change.
    const { id, before, state, nextFps, draftedRuns } = changed;
    await _empAudit({
      req,
      action: ACTIONS.EMPLOYEE_PAYROLL_ID_CHANGED,
      employee,
      company,
      before: { payrollId: before },
      after: { payrollId: id },
      reason: String(reason).slice(0, LONGEST_REASON),
      meta: {
        employeeName: employeeName(employee),
        before,
        after: id,
        mode,
        hmrcId: state.hmrcId,
        nextFps,
        companyName: company.companyName,
      },
    });
    return res.json({ success: true, data: { payrollId: id, state, nextFps, draftedRuns } });
  },
);

/**
 * One answer for both a missing confirmation and an insufficient reason.
 */
const CONFIRM_REQUIRED = {
  code: "CONFIRM_REQUIRED",
  tr: "HMRC'nin bu gönderimi almadığını (HMRC Online ya da Employer Helpline ile) teyit edip nedenini yazın.",
  en: "Confirm HMRC did not receive it (checked in HMRC Online or with the Employer Helpline) and give the reason.",
};

/** The user confirms that an abandoned submission never reached HMRC. */
export const confirmPayrollIdNotReceived = withShortFailure<
  typeof payrollIdsApi.confirmNotReceived
>("confirmPayrollIdNotReceived", async (req, res) => {
  const scope = await employeeOfPath(req);
  if (scope instanceof Refused) return scope;
  const { employee, company } = scope;
  const { confirmNotReceived, reason } = req.body;
  // After this check the reason is known to be text, so it can be cut below without conversion.
  if (confirmNotReceived !== true || !isReason(reason)) return refused(400, CONFIRM_REQUIRED);
  // Read before clearing, because the audit entry needs the submissions that the user confirmed;
  // the same list is handed over for clearing.
  const maybeSent = (await lockState(employee._id, company))?.maybeSent ?? [];
  await clearMaybeSent(company._id, employee._id, maybeSent);
  await _empAudit({
    req,
    action: ACTIONS.EMPLOYEE_PAYROLL_ID_NOT_RECEIVED,
    employee,
    company,
    before: { maybeSent },
    after: { maybeSent: [] },
    reason: reason.slice(0, LONGEST_REASON),
    meta: { employeeName: employeeName(employee), companyName: company.companyName },
  });
  // The state is read again after clearing, so the answer shows what now applies, for example
  // locked where HMRC holds an ID.
  return res.json({ success: true, data: await lockState(employee._id, company) });
});
