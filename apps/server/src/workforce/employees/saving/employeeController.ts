/** Creating and editing an employee. */
import type { employeesApi } from "@quorvex/contracts/api/employees";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { leaverInfoOf } from "@quorvex/rules/employment/leaverFps";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { ACTIONS } from "../../../core/audit/auditLog.ts";
import { clock } from "../../../platform/clock.ts";
import { logged } from "../../../platform/log.ts";
import {
  routeHandler,
  type RouteRequest,
  type RouteResponse,
} from "../../../platform/requests/routes.ts";
import { Refused } from "../../../platform/requests/refused.ts";
import { leaverRowsFor } from "../../payrollHistory/leaverRows.ts";
import { _empAudit } from "../employeeAudit.ts";
import { type EmployeeScope, ensureCompanyOfBody, ensureEmployeeScope } from "../employeeScope.ts";
import { employeeToClient } from "../employeeToClient.ts";
import { saveUnlessAdded } from "../input/samePeople.ts";
import { correctP45 } from "../leaving/storedP45.ts";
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
    const save = () => create({ company, body }, { suggestRestore: true });
    const { others } = body;
    const created =
      typeof others === "number"
        ? await saveUnlessAdded(company._id, body, others, save)
        : await save();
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

/** True once HMRC has accepted the final pay run, or the FPS that only reports the leaving. */
async function isLeavingAccepted({ employee, company }: EmployeeScope): Promise<boolean> {
  if (leavingDayOf(employee) === null) return false;
  const { _id } = employee;
  const rows = (await leaverRowsFor(company._id, [_id])).get(String(_id)) ?? [];
  return leaverInfoOf({ employee, rows, today: clock.today() })?.palInfo.finalAccepted === true;
}

async function editOnce(
  req: RouteRequest<typeof employeesApi.update>,
  res: RouteResponse<typeof employeesApi.update>,
  seen: { payrollId?: string },
) {
  const noAccess = "Bu çalışanı güncelleme yetkiniz yok";
  const scope = await ensureEmployeeScope(req, {
    statuses: ["active", "inactive"],
    accepts: ({ status, leavingDetails }) => status === "active" || leavingDetails?.status === true,
    noAccess,
  });
  if (scope instanceof Refused) return scope;
  const { employee, company } = scope;
  const body = answersIn(req.body);
  // On a retry, don't overwrite an ID that another user has just set.
  const readId = employee.payrollId ?? "";
  seen.payrollId ??= readId;
  if (body["payrollId"] !== undefined && seen.payrollId !== readId) {
    return payrollIdError({ ok: false, code: "PAYROLL_ID_CHANGED_MEANWHILE" });
  }
  const isClosed = await isLeavingAccepted(scope);
  const edited = await update({ employee, company, body, isClosed });
  if (edited === CHANGED) return CHANGED;
  if (edited instanceof Refused) return edited;
  const { after, changedFields, ignoredKeys } = edited;
  if (changedFields.length > 0) {
    await _empAudit({ req, employee, company, ...auditChange(edited) });
    await correctP45(scope).catch(logged("employee edit", "P45 not corrected:"));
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
