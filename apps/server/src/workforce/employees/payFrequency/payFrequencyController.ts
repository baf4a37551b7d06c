/** Planning and making a change of an employee's pay frequency. */
import type { employeesApi } from "@quorvex/contracts/api/employees";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import type { Request } from "express";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { ACTIONS } from "../../../core/audit/auditLog.ts";
import { clock } from "../../../platform/clock.ts";
import { Refused, refusedByCode } from "../../../platform/requests/refused.ts";
import { _empAudit } from "../employeeAudit.ts";
import { type EmployeeScope, ensureEmployeeScope } from "../employeeScope.ts";
import { withShortFailure } from "../shortFailure.ts";
import { applyChange, planChange } from "./payFrequencyService.ts";

/**
 * Gives back a `Refused` for an employee the caller can't use. Both handlers have to test for it
 * before they touch the scope.
 */
function employeeOfPath(req: Request): Promise<EmployeeScope | Refused> {
  return ensureEmployeeScope(req, {
    noEmployee: "Aktif çalışan bulunamadı / Active employee not found",
    noCompany: "Şirket bulunamadı / Company not found",
    noAccess: "Yetkiniz yok / Not allowed",
  });
}

export const planPayFrequency = withShortFailure<typeof employeesApi.planPayFrequency>(
  "planPayFrequency",
  async (req, res) => {
    const scope = await employeeOfPath(req);
    if (scope instanceof Refused) return scope;
    // The query is free text, and anything that can't be read as a frequency becomes null and is
    // refused before a plan is made.
    const to = normaliseFreq(req.query.to);
    if (to === null) return refusedByCode(400, "INVALID_FREQUENCY");
    const plan = await planChange(scope.employee.toObject(), to, clock.today());
    return res.json({ success: true, plan });
  },
);

export const changePayFrequency = withShortFailure<typeof employeesApi.changePayFrequency>(
  "changePayFrequency",
  async (req, res) => {
    const scope = await employeeOfPath(req);
    if (scope instanceof Refused) return scope;
    // The body goes on unchecked because `applyChange` validates the revision, frequency and
    // acknowledgements itself, and makes the plan again instead of taking one from the client.
    const changed = await applyChange({
      employee: scope.employee.toObject(),
      request: req.body,
      changedBy: callerId(req),
      today: clock.today(),
    });
    if (!changed.ok) {
      const { status, code, missing, plan } = changed;
      // `missing` and `plan` are passed on so that the client can show what is still to be
      // acknowledged, or the current plan after a stale one. Both are undefined if the refusal
      // came before planning.
      return refusedByCode(status, code, { missing, plan });
    }
    const { employee, plan, entry, benefits, benefitsError } = changed;
    // Comes after the write, so refused changes leave no entry here. `scope.employee` was read
    // before the write and still has the old frequency, while `employee` is the stored result.
    await _empAudit({
      req,
      action: ACTIONS.EMPLOYEE_PAY_FREQUENCY_CHANGED,
      employee: scope.employee,
      company: scope.company,
      before: { payrollType: scope.employee.payrollType ?? null },
      after: { payrollType: employee.payrollType },
      meta: { ...entry, benefitsRespread: benefits.length, benefitsError },
    });
    const { _id, payrollType, payrollRev, payrollTypeHistory } = employee;
    // Picks the fields that the change touches, so the rest of the employee record stays out of
    // the response.
    const data = { _id, payrollType, payrollRev, payrollTypeHistory };
    return res.json({ success: true, plan, entry, benefits, benefitsError, employee: data });
  },
);
