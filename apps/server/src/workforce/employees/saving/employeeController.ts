/** Creating and editing an employee. */
import type { employeesApi } from "@quorvex/contracts/api/employees";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { ACTIONS } from "../../../core/audit/auditLog.ts";
import {
  routeHandler,
  type RouteRequest,
  type RouteResponse,
} from "../../../platform/requests/routes.ts";
import { Refused } from "../../../platform/requests/refused.ts";
import { _empAudit } from "../employeeAudit.ts";
import { ensureCompanyOfBody, ensureEmployeeScope } from "../employeeScope.ts";
import { employeeToClient } from "../employeeToClient.ts";
import { payrollIdError } from "../payrollIds/payrollIdError.ts";
import { CHANGED, untilUnchanged } from "../saveEmployee.ts";
import { createEmployee as create } from "./createEmployee.ts";
import { type Edited, updateEmployee as update } from "./updateEmployee.ts";

export const createEmployee = routeHandler<typeof employeesApi.create>(
  "employeeController createEmployee",
  async (req, res) => {
    const body = answersIn(req.body);
    const scope = await ensureCompanyOfBody(req);
    if (scope instanceof Refused) return scope;
    const { company } = scope;
    const created = await create({ company, body }, { suggestRestore: true });
    if (created instanceof Refused) return created;
    const { employee, ...assigned } = created;
    const data = employeeToClient(employee);
    await _empAudit({ req, action: "employee.created", employee, company, after: data });
    return res.status(201).json({ success: true, data, ...assigned });
  },
);

function pick(record: object, fields: readonly string[]): Record<string, unknown> {
  return Object.fromEntries(Object.entries(record).filter(([name]) => fields.includes(name)));
}

function auditChange({ before, after, changedFields }: Edited) {
  return {
    action: ACTIONS.EMPLOYEE_UPDATED,
    before: pick(before, changedFields),
    after: pick(after, changedFields),
    meta: { changedFields },
  };
}

async function editOnce(
  req: RouteRequest<typeof employeesApi.update>,
  res: RouteResponse<typeof employeesApi.update>,
  seen: { payrollId?: string },
) {
  const noAccess = "Bu çalışanı güncelleme yetkiniz yok";
  const scope = await ensureEmployeeScope(req, { noAccess });
  if (scope instanceof Refused) return scope;
  const { employee, company } = scope;
  const body = answersIn(req.body);
  // On a retry, don't overwrite an ID that another user has just set.
  const readId = employee.payrollId ?? "";
  seen.payrollId ??= readId;
  if (body["payrollId"] !== undefined && seen.payrollId !== readId) {
    return payrollIdError({ ok: false, code: "PAYROLL_ID_CHANGED_MEANWHILE" });
  }
  const edited = await update({ employee, company, body });
  if (edited === CHANGED) return CHANGED;
  if (edited instanceof Refused) return edited;
  const { after, changedFields, ignoredKeys } = edited;
  if (changedFields.length > 0) {
    await _empAudit({ req, employee, company, ...auditChange(edited) });
  }
  return res.json({ success: true, data: employeeToClient(after), changedFields, ignoredKeys });
}

export const updateEmployee = routeHandler<typeof employeesApi.update>(
  "employeeController updateEmployee",
  (req, res) => {
    const seen = {};
    return untilUnchanged(() => editOnce(req, res, seen));
  },
);
