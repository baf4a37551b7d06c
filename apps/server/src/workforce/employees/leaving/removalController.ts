/**
 * Removes an employee (a soft delete). The account owner removes directly; a team member requests it and gets
 * the owner's decision in the inbox.
 */
import type { employeesApi } from "@quorvex/contracts/api/employees";
import type { Route } from "@quorvex/contracts/api/route";
import type { DeletionRequest, EmployeeStatus } from "@quorvex/contracts/employee";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Request } from "express";
import { ACTIONS } from "../../../core/audit/auditLog.ts";
import { bothLanguages, Refused, refused } from "../../../platform/requests/refused.ts";
import {
  routeHandler,
  type RouteRequest,
  type RouteResponse,
  type RouteHandler,
  type Responder,
} from "../../../platform/requests/routes.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { _empAudit } from "../employeeAudit.ts";
import { employeeName } from "../employeeName.ts";
import { isLocked, noPayRunSince, RUN_IN_PROGRESS } from "../employeeRunLock.ts";
import { type EmployeeScope, ensureEmployeeScope } from "../employeeScope.ts";
import { CHANGED, saveIfUnchanged, untilUnchanged } from "../saveEmployee.ts";
import { _employeeDeleteGuards } from "./removalGuards.ts";
import { _tellMember, _tellOwner } from "./removalInbox.ts";

/**
 * Limits the reason that a team member's request stores on the employee; the rest of a longer text
 * is dropped.
 */
const LONGEST_REASON = 500;

const REQUESTED: Refusal = {
  code: "EMPLOYEE_DELETE_REQUESTED",
  tr: "Silme isteği hesap sahibinin onayına gönderildi",
  en: "The removal request was sent to the account owner for approval",
};
const APPROVED: Refusal = {
  code: "EMPLOYEE_DELETE_APPROVED",
  tr: "Silme isteği onaylandı, çalışan pasife alındı",
  en: "The removal request was approved; the employee was removed",
};
const REJECTED: Refusal = {
  code: "EMPLOYEE_DELETE_REJECTED",
  tr: "Silme isteği reddedildi",
  en: "The removal request was rejected",
};
const ALREADY_PENDING: Refusal = {
  code: "DELETE_REQUEST_PENDING",
  tr: "Bu çalışan için silme isteği zaten onay bekliyor",
  en: "A removal request for this employee is already awaiting approval",
};
const NO_REQUEST: Refusal = {
  code: "NO_DELETE_REQUEST",
  tr: "Bu çalışan için bekleyen silme isteği yok",
  en: "There is no pending removal request for this employee",
};
const OWNER_ONLY: Refusal = {
  code: "OWNER_ONLY",
  tr: "Bu işlemi yalnız hesap sahibi yapabilir",
  en: "Only the account owner can do this",
};

/**
 * Success texts have the same shape as refusals, so one set of constants serves both. The code is
 * split off because `bothLanguages` gets just the two texts.
 */
function done({ code, ...texts }: Refusal) {
  return { success: true, code, message: bothLanguages(texts) } as const;
}

/**
 * By default only active employees are found, so somebody already removed gives the "not found"
 * answer. Rejecting a request passes a wider list of statuses.
 */
function _loadEmployeeForDelete(
  req: Request,
  statuses: readonly EmployeeStatus[] = ["active"],
): Promise<EmployeeScope | Refused> {
  return ensureEmployeeScope(req, {
    statuses,
    noEmployee: "Aktif çalışan bulunamadı / Active employee not found",
    noCompany:
      "Çalışanın bağlı olduğu aktif şirket bulunamadı / The employee's active company was not found",
    noAccess: "Bu çalışanı silme yetkiniz yok / You may not remove this employee",
  });
}

/** The guards depend on payrolls, so they run again if a pay run is created concurrently. */
function removalHandler<R extends Route>(name: string, attempt: Responder<R>): RouteHandler<R> {
  // An attempt that returns CHANGED may be run again from the start. It must therefore load the
  // employee itself, and must not answer, audit or notify before its save has succeeded.
  return routeHandler<R>(name, (req, res) => untilUnchanged(() => attempt(req, res)));
}

/** False if the record has changed since the guards ran. */
async function _performEmployeeDelete(
  req: Request,
  { employee, company, caller }: EmployeeScope,
  reason: string | undefined,
): Promise<boolean> {
  // The old status and the request are read before `set` overwrites them. `toObject` gives a plain
  // request that can be spread below.
  const before = { status: employee.status };
  const ownerId = String(caller.user._id);
  const deletedAt = new Date();
  const request = employee.toObject().deletionRequest;
  const wasAsked = request?.status === "pending";
  employee.set({ status: "inactive", deletedAt, deletedBy: ownerId });
  if (wasAsked) {
    const decision = { status: "approved", decidedBy: ownerId, decidedAt: deletedAt } as const;
    // The spread keeps `requestedBy`, which `_tellMember` needs to find the recipient, and the
    // member's reason. The decision has the same time and person as the removal itself.
    employee.deletionRequest = { ...request, ...decision };
  }
  // The save goes through only if neither the record has changed nor a pay run has come in since
  // it was loaded. The audit entry and the notification follow it, so an attempt that is repeated
  // leaves no trace of either.
  if (!(await saveIfUnchanged(employee, noPayRunSince(employee)))) return false;

  const { payrollId, jobTitle, email } = employee;
  await _empAudit({
    req,
    action: ACTIONS.EMPLOYEE_DELETED,
    employee,
    company,
    before,
    after: { status: "inactive", deletedAt },
    reason,
    meta: {
      employeeName: employeeName(employee),
      payrollId,
      jobTitle,
      email,
      companyName: company.companyName,
    },
  });
  // Also reached when the owner removes the employee directly while a request is pending, so that
  // request does not stay open.
  if (wasAsked) await _tellMember(employee, company, "employee_delete_approved", ownerId);
  return true;
}

/**
 * Records the request on the employee, who stays active until the owner decides. The guards have
 * run by now, so the member learns of an obstacle before the owner is asked.
 */
async function requestRemoval(
  req: RouteRequest<typeof employeesApi.remove>,
  res: RouteResponse<typeof employeesApi.remove>,
  { employee, company, caller }: EmployeeScope,
): Promise<unknown> {
  const { reason, confirmHmrcKnown } = req.body;
  const memberEmail = caller.user.email ?? "";
  // Replaces any earlier request, for example a rejected one. The confirmation is stored because
  // approval runs the guards again and would otherwise ask the owner for it. A reason that is not
  // a string leaves the field out.
  const deletionRequest: DeletionRequest = {
    status: "pending",
    requestedBy: String(caller.user._id),
    requestedByEmail: memberEmail,
    requestedAt: new Date(),
    ...(typeof reason === "string" && { reason: reason.slice(0, LONGEST_REASON) }),
    confirmHmrcKnown: confirmHmrcKnown === true,
    decidedBy: null,
    decidedAt: null,
  };
  employee.deletionRequest = deletionRequest;
  // Unlike the removal, this sets no condition on pay runs: a payroll made in the meantime is
  // caught when the owner approves.
  if (!(await saveIfUnchanged(employee))) return CHANGED;
  await _empAudit({
    req,
    action: ACTIONS.EMPLOYEE_DELETE_REQUESTED,
    employee,
    company,
    reason: deletionRequest.reason,
    meta: { employeeName: employeeName(employee), companyName: company.companyName },
  });
  await _tellOwner({ employee, company, actorId: caller.user._id, memberEmail });
  return res.status(202).json({ ...done(REQUESTED), data: { deletionRequest } });
}

export const deleteEmployee = removalHandler<typeof employeesApi.remove>(
  "DELETE /employees/:id",
  async (req, res) => {
    const scope = await _loadEmployeeForDelete(req);
    if (scope instanceof Refused) return scope;
    const { employee, company, caller } = scope;
    const isMember = caller.userType === "team";
    const { reason, confirmHmrcKnown } = req.body;
    // Applies to members only. The owner may remove the employee while a request is pending, which
    // then counts as approved.
    if (isMember && employee.deletionRequest?.status === "pending") {
      return refused(409, ALREADY_PENDING);
    }
    // Runs for both kinds of caller. Only the boolean `true` confirms; a string "true" does not.
    const refusal = await _employeeDeleteGuards(employee, company, confirmHmrcKnown === true);
    if (refusal) return refusal;
    if (isMember) return requestRemoval(req, res, scope);
    // Comes after the member's branch, since a request removes nothing and need not wait for a pay
    // run.
    if (isLocked(employee)) return refused(409, RUN_IN_PROGRESS);
    const typed = typeof reason === "string" ? reason : undefined;
    if (!(await _performEmployeeDelete(req, scope, typed))) return CHANGED;
    return res.json({ success: true, message: "Çalışan pasife alındı" });
  },
);

/** Loads an employee with a removal request for the caller to decide. */
async function _loadDeleteRequest(
  req: Request,
  statuses?: readonly EmployeeStatus[],
): Promise<EmployeeScope | Refused> {
  const scope = await _loadEmployeeForDelete(req, statuses);
  if (scope instanceof Refused) return scope;
  // Checked before the state of the request, so a member gets the 403 whether or not a request is
  // pending.
  if (scope.caller.userType === "team") {
    return refused(403, OWNER_ONLY);
  }
  if (scope.employee.deletionRequest?.status !== "pending") {
    return refused(409, NO_REQUEST);
  }
  return scope;
}

export const approveEmployeeDeleteRequest = removalHandler<typeof employeesApi.approveRemoval>(
  "POST /employees/:id/delete-request/approve",
  async (req, res) => {
    const scope = await _loadDeleteRequest(req);
    if (scope instanceof Refused) return scope;
    const { employee, company } = scope;
    const request = employee.deletionRequest;
    // Either confirmation will do: the owner's now, or the member's from the time of the request.
    const isConfirmed = req.body.confirmHmrcKnown === true || request?.confirmHmrcKnown === true;
    // The guards passed when the request was made, but payrolls or a team membership may have been
    // added since.
    const refusal = await _employeeDeleteGuards(employee, company, isConfirmed);
    if (refusal) return refusal;
    if (isLocked(employee)) return refused(409, RUN_IN_PROGRESS);
    if (!(await _performEmployeeDelete(req, scope, request?.reason))) return CHANGED;
    return res.json(done(APPROVED));
  },
);

/**
 * Uses the plain `routeHandler`, because a rejection removes nothing: it depends neither on the
 * guards nor on pay runs, so there is nothing to repeat.
 */
export const rejectEmployeeDeleteRequest = routeHandler<typeof employeesApi.rejectRemoval>(
  "POST /employees/:id/delete-request/reject",
  async (req, res) => {
    // The employee may have left since the request.
    const scope = await _loadDeleteRequest(req, ["active", "inactive"]);
    if (scope instanceof Refused) return scope;
    const { company, caller } = scope;
    const ownerId = String(caller.user._id);
    // Finding the pending request and closing it are one atomic step. If another decision came
    // first, the filter matches nothing and the caller gets NO_DELETE_REQUEST, with no audit entry
    // or notification.
    const employee = await Employees.findOneAndUpdate(
      { _id: scope.employee._id, "deletionRequest.status": "pending" },
      {
        $set: {
          "deletionRequest.status": "rejected",
          "deletionRequest.decidedBy": ownerId,
          "deletionRequest.decidedAt": new Date(),
        },
      },
      { returnDocument: "after" },
    );
    if (!employee) return refused(409, NO_REQUEST);
    await _empAudit({
      req,
      action: ACTIONS.EMPLOYEE_DELETE_REJECTED,
      employee,
      company,
      meta: { employeeName: employeeName(employee), companyName: company.companyName },
    });
    // The updated record still has `requestedBy`, as only the three decision fields were set.
    await _tellMember(employee, company, "employee_delete_rejected", ownerId);
    return res.json(done(REJECTED));
  },
);
