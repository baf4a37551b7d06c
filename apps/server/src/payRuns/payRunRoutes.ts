/** `/payroll`: a company's pay runs, from their creation to HMRC's answer, and the payrolls in them. */
import { type RequestHandler, Router } from "express";
import { requireClientRev } from "../core/access/clientRevision.ts";
import { checkCompanyAccess } from "../core/access/companyGuards.ts";
import { validateCompanyId } from "../core/access/inputGuards.ts";
import { completePayrollBatch } from "./checks/completeRun.ts";
import { setBatchFinalSubmission } from "./checks/finalSubmission.ts";
import { setBatchLateReasons } from "./checks/lateReasons.ts";
import { setBatchPayslipHtml } from "./checks/payslipHtml.ts";
import { revalidateBatch } from "./checks/revalidateRun.ts";
import { createMultiPayroll } from "./creation/createMultiPayroll.ts";
import { deleteBatch } from "./discardRun.ts";
import { updatePayroll } from "./editing/editPayroll.ts";
import type { PublishBatch } from "./publication/payslipPublishing.ts";
import { getPublishState, putPublish } from "./publication/publishController.ts";
import { getPayrollFields } from "./reads/payrollFields.ts";
import { getCompanyPayrolls, getEmployeePayrolls, getPayrollById } from "./reads/payrollReads.ts";
import { getPayrollBatchDetail, getPayrollBatches } from "./reads/runReads.ts";
import { resolveStuckBatch } from "./sending/resolveStuckRun.ts";
import { pollBatchStatus, submitBatch } from "./sending/submitRun.ts";
import { payslipLinkHandlers } from "./sharing/payslipLinks.ts";
import { saveShareDoc } from "./sharing/runSummary.ts";
import type { ShareLinks } from "./sharing/shareLinks.ts";

/** What comes from features that join after this one. Until they do, their routes say that they aren't available. */
export interface LaterFeatures {
  shareLinks?: ShareLinks;
  publishBatch?: PublishBatch;
}

/** The handlers behind it find the company on the request; all others bring their own checks. */
const companyGuard: readonly RequestHandler[] = [validateCompanyId, checkCompanyAccess];

const COMPANY = "/company/:companyId";
const EMPLOYEE = `${COMPANY}/employee/:employeeId`;
const RUN = `${COMPANY}/batch/:batchId`;

export function payRunRoutes({ shareLinks, publishBatch }: LaterFeatures = {}): Router {
  const routes = Router();
  routes.get("/payrollfields", getPayrollFields);

  routes.get(COMPANY, getCompanyPayrolls);
  routes.get(EMPLOYEE, getEmployeePayrolls);
  routes.get(`${EMPLOYEE}/:payrollId`, getPayrollById);
  routes.put(`${EMPLOYEE}/:payrollId`, requireClientRev, updatePayroll);

  routes.post(`${COMPANY}/multi`, requireClientRev, createMultiPayroll);
  routes.get(`${COMPANY}/batch`, getPayrollBatches);
  routes.route(RUN).get(getPayrollBatchDetail).delete(deleteBatch);
  routes.post(`${RUN}/revalidate`, requireClientRev, revalidateBatch);
  routes.put(`${RUN}/late-reasons`, setBatchLateReasons);
  routes.put(`${RUN}/final-submission`, ...companyGuard, setBatchFinalSubmission);
  routes.put(`${RUN}/payslip-html`, ...companyGuard, setBatchPayslipHtml);
  routes.post(`${RUN}/complete`, completePayrollBatch);

  routes.post(`${RUN}/submit`, requireClientRev, submitBatch);
  routes.get(`${RUN}/poll-status`, pollBatchStatus);
  routes.post(`${RUN}/resolve-stuck`, resolveStuckBatch);

  routes
    .route(`${RUN}/publish`)
    .all(...companyGuard)
    .get(getPublishState)
    .put(putPublish(publishBatch));
  routes.post(`${RUN}/share-doc`, ...companyGuard, saveShareDoc);
  const { generateShareLink, revokeShareLink } = payslipLinkHandlers(shareLinks);
  routes.route("/:payrollId/share-link").post(generateShareLink).delete(revokeShareLink);
  return routes;
}
