/** Planning and making a change of an employee's pay frequency. */
import type { employeesApi } from "@quorvex/contracts/api/employees";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import type { Request, Response } from "express";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { ACTIONS } from "../../../core/audit/auditLog.ts";
import { clock } from "../../../platform/clock.ts";
import { _empAudit } from "../employeeAudit.ts";
import { type EmployeeScope, ensureEmployeeScope } from "../employeeScope.ts";
import { withShortFailure } from "../shortFailure.ts";
import { applyChange, type PayFrequencyError, planChange } from "./payFrequencyService.ts";

function employeeOfPath(req: Request, res: Response): Promise<EmployeeScope | null> {
  return ensureEmployeeScope(req, res, {
    noEmployee: "Aktif çalışan bulunamadı / Active employee not found",
    noCompany: "Şirket bulunamadı / Company not found",
    noAccess: "Yetkiniz yok / Not allowed",
  });
}

function refuse(res: Response, refusal: Omit<PayFrequencyError, "ok">): Response {
  const { status, ...body } = refusal;
  return res.status(status).json({ success: false, ...body });
}

export const planPayFrequency = withShortFailure<typeof employeesApi.planPayFrequency>(
  "planPayFrequency",
  async (req, res) => {
    const scope = await employeeOfPath(req, res);
    if (!scope) return null;
    const to = normaliseFreq(req.query.to);
    if (to === null) return refuse(res, { status: 400, code: "INVALID_FREQUENCY" });
    const plan = await planChange(scope.employee.toObject(), to, clock.today());
    return res.json({ success: true, plan });
  },
);

export const changePayFrequency = withShortFailure<typeof employeesApi.changePayFrequency>(
  "changePayFrequency",
  async (req, res) => {
    const scope = await employeeOfPath(req, res);
    if (!scope) return null;
    const changed = await applyChange({
      employee: scope.employee.toObject(),
      request: req.body,
      changedBy: callerId(req),
      today: clock.today(),
    });
    if (!changed.ok) {
      const { ok: _ok, ...refusal } = changed;
      return refuse(res, refusal);
    }
    const { employee, plan, entry, benefits, benefitsError } = changed;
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
    const data = { _id, payrollType, payrollRev, payrollTypeHistory };
    return res.json({ success: true, plan, entry, benefits, benefitsError, employee: data });
  },
);
