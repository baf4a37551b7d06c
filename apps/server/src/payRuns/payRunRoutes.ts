/** `/payroll`: a company's pay runs, from their creation to HMRC's answer, and the payrolls in them. */
import { payrollApi } from "@quorvex/contracts/api/payroll";
import { requireClientRev } from "../core/access/clientRevision.ts";
import { checkCompanyAccess } from "../core/access/companyGuards.ts";
import { validateCompanyId } from "../core/access/inputGuards.ts";
import { type FeatureRouter, featureRouter } from "../platform/requests/routes.ts";
import { completePayrollBatch } from "./checks/completeRun.ts";
import { setBatchFinalSubmission } from "./checks/finalSubmission.ts";
import { setBatchLateReasons } from "./checks/lateReasons.ts";
import { setBatchPayslipHtml } from "./checks/payslipHtml.ts";
import { revalidateBatch } from "./checks/revalidateRun.ts";
import { createMultiPayroll } from "./creation/createMultiPayroll.ts";
import { forgetKeptRun, getKeptRun, getKeptRuns } from "./again/keptRuns.ts";
import { deleteBatch, makeAgain } from "./discardRun.ts";
import { updatePayroll } from "./editing/editPayroll.ts";
import type { PublishBatch } from "./publication/payslipPublishing.ts";
import { getPublishState, putPublish } from "./publication/publishController.ts";
import { getPayrollFields } from "./reads/payrollFields.ts";
import { getCompanyPayrolls, getEmployeePayrolls, getPayrollById } from "./reads/payrollReads.ts";
import { getPayrollBatchDetail, getPayrollBatches } from "./reads/runReads.ts";
import { getRunsOfYear } from "./reads/runsOfYear.ts";
import { resolveStuckBatch } from "./sending/resolveStuckRun.ts";
import { pollBatchStatus, submitBatch } from "./sending/submitRun.ts";
import { generateShareLink, revokeShareLink } from "./sharing/payslipLinks.ts";
import { saveShareDoc } from "./sharing/runSummary.ts";
import type { ShareLinks } from "./sharing/shareLinks.ts";

/** Dependencies from later folders. */
export interface LaterFeatures {
  /**
   * Used by the two share link routes at the end of the list. `publishBatch` serves only the
   * publish route.
   */
  shareLinks: ShareLinks;
  publishBatch: PublishBatch;
}

/** Puts the company on the request. Handlers without this guard check access themselves. */
const companyGuard = [validateCompanyId, checkCompanyAccess] as const;

/**
 * Ties each contract of `payrollApi` to its handler. Whatever stands between the two runs first,
 * in the order given, and can end the request before the handler sees it. A guard therefore has to
 * come before the handler that relies on it.
 */
export function payRunRoutes({ shareLinks, publishBatch }: LaterFeatures): FeatureRouter {
  const routes = featureRouter("/payroll");
  routes.serve(payrollApi.fields, getPayrollFields);

  routes.serve(payrollApi.companyPayrolls, getCompanyPayrolls);
  routes.serve(payrollApi.employeePayrolls, getEmployeePayrolls);
  routes.serve(payrollApi.getPayroll, getPayrollById);
  // `requireClientRev` guards four routes: this edit, and the creation, revalidation and
  // submission of a run. There is no company guard here, because `updatePayroll` gets the company
  // and the payroll together from the path.
  routes.serve(payrollApi.updatePayroll, requireClientRev, updatePayroll);

  routes.serve(payrollApi.createRun, requireClientRev, createMultiPayroll);
  routes.serve(payrollApi.listRuns, getPayrollBatches);
  routes.serve(payrollApi.runsOfYear, getRunsOfYear);
  routes.serve(payrollApi.getRun, getPayrollBatchDetail);
  routes.serve(payrollApi.discardRun, deleteBatch);
  // The refusals of `updatePayroll` send users to "Make again" for a new payment date or other
  // amounts, so those changes go through this route and not through an edit.
  routes.serve(payrollApi.makeAgain, makeAgain);
  routes.serve(payrollApi.keptRuns, getKeptRuns);
  routes.serve(payrollApi.keptRun, getKeptRun);
  routes.serve(payrollApi.forgetKeptRun, forgetKeptRun);
  routes.serve(payrollApi.revalidateRun, requireClientRev, revalidateBatch);
  routes.serve(payrollApi.setLateReasons, setBatchLateReasons);
  // The spread keeps the order of the guard: the company id is validated before access to that
  // company is checked. Dropping the guard from one of these routes would leave its handler
  // without the company on the request.
  routes.serve(payrollApi.setFinalSubmission, ...companyGuard, setBatchFinalSubmission);
  routes.serve(payrollApi.setPayslipHtml, ...companyGuard, setBatchPayslipHtml);
  routes.serve(payrollApi.completeRun, completePayrollBatch);

  routes.serve(payrollApi.submitRun, requireClientRev, submitBatch);
  routes.serve(payrollApi.pollStatus, pollBatchStatus);
  routes.serve(payrollApi.resolveStuck, resolveStuckBatch);

  routes.serve(payrollApi.publishState, ...companyGuard, getPublishState);
  // `putPublish` is called once, while the routes are built, and returns the handler that keeps
  // `publishBatch`. Reading the publish state needs no such dependency, so `getPublishState` is
  // passed as it is.
  routes.serve(payrollApi.publish, ...companyGuard, putPublish(publishBatch));
  routes.serve(payrollApi.saveShareDoc, ...companyGuard, saveShareDoc);
  // Built in the same way from `shareLinks`. Both link routes must receive the same object, so
  // that a link created by one can be revoked by the other.
  routes.serve(payrollApi.createShareLink, generateShareLink(shareLinks));
  routes.serve(payrollApi.revokeShareLink, revokeShareLink(shareLinks));
  return routes;
}
