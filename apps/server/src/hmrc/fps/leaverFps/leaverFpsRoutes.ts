/** Part of `/payroll`: reporting a leaving without a payment. */
import { payrollApi } from "@quorvex/contracts/api/payroll";
import type { Request } from "express";
import { ensureCompanyAccess } from "../../../core/access/companyAccess.ts";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { ACTIONS, auditLog } from "../../../core/audit/auditLog.ts";
import {
  acquire,
  RUN_IN_PROGRESS,
  underLock,
} from "../../../workforce/employees/employeeRunLock.ts";
import { withShortFailure } from "../../../workforce/employees/shortFailure.ts";
import { Refused, refused, refusedApart } from "../../../platform/requests/refused.ts";
import { featureRouter, type RouteResponse } from "../../../platform/requests/routes.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { createLeaverFps, type LeaverRequest } from "./createLeaverFps.ts";
import { leaverRefused } from "../../../workforce/employees/leaving/leaverRefused.ts";

const EMPLOYEE_NOT_FOUND = {
  code: "EMPLOYEE_NOT_FOUND",
  tr: "Çalışan bulunamadı.",
  en: "Employee not found.",
};

async function answer(
  req: Request,
  res: RouteResponse<typeof payrollApi.createLeaverFps>,
  request: LeaverRequest,
  made: Awaited<ReturnType<typeof createLeaverFps>>,
): Promise<unknown> {
  if (made.code === "EMPLOYEE_NOT_FOUND") return refusedApart(404, EMPLOYEE_NOT_FOUND);
  if (made.code !== null) return leaverRefused(made.code);
  const { payroll, batch, mode, leavingDay } = made;
  const [payrollId, batchId] = [String(payroll._id), String(batch._id)];
  await auditLog({
    req,
    action: ACTIONS.PAYROLL_CREATED,
    entity: { type: "Payroll", id: payrollId, name: `Leaver-only FPS ${leavingDay}` },
    companyId: request.companyId,
    meta: {
      employeeId: request.employeeId,
      leaverOnly: true,
      mode,
      leavingDate: leavingDay,
      batchId,
    },
  });
  const { submissionStatus } = batch;
  return res.json({ success: true, data: { payrollId, batchId, mode, submissionStatus } });
}

export const leaverFpsRoutes = featureRouter("/payroll");

leaverFpsRoutes.serve(
  payrollApi.createLeaverFps,
  withShortFailure<typeof payrollApi.createLeaverFps>("leaver fps", async (req, res) => {
    const { employeeId } = req.params;
    const company = await ensureCompanyAccess(req, req.params.companyId);
    if (company instanceof Refused) return company;
    const lock = await acquire([employeeId], company._id);
    if (!lock.ok) {
      const isKnown = await Employees.exists({ _id: employeeId, companyId: company._id });
      return isKnown ? refused(409, RUN_IN_PROGRESS) : refusedApart(404, EMPLOYEE_NOT_FOUND);
    }
    const request = { companyId: company._id, employeeId, userId: callerId(req) };
    const made = await underLock(lock, () => createLeaverFps(request));
    return answer(req, res, request, made);
  }),
);
