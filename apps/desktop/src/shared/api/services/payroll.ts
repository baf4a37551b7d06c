import { epsApi } from "@quorvex/contracts/api/eps";
import { payrollApi, type StuckResolution } from "@quorvex/contracts/api/payroll";
import { call, LONG_CALL } from "../client.ts";
import { type InputOf, operation, service, withField } from "../service.ts";

type ShareChannel = InputOf<typeof payrollApi.createShareLink>["channel"];

/** `batchId` is always a pay run's `_id`. */
export const payrollAPI = {
  ...service({
    getFields: payrollApi.fields,
    getByCompany: payrollApi.companyPayrolls,
    getByEmployee: payrollApi.employeePayrolls,
    getById: payrollApi.getPayroll,
    update: payrollApi.updatePayroll,
    createLeaverFps: payrollApi.createLeaverFps,
    getBatches: payrollApi.listRuns,
    getRunsOfYear: payrollApi.runsOfYear,
    getBatchDetail: payrollApi.getRun,
    deleteBatch: payrollApi.discardRun,
    makeAgain: payrollApi.makeAgain,
    getKeptRuns: payrollApi.keptRuns,
    getKeptRun: payrollApi.keptRun,
    forgetKeptRun: payrollApi.forgetKeptRun,
    revalidateBatch: payrollApi.revalidateRun,
    submitBatch: payrollApi.submitRun,
    pollBatchStatus: payrollApi.pollStatus,
    getPublish: payrollApi.publishState,
    revokeShareLink: payrollApi.revokeShareLink,
  }),
  createMultiPayroll: operation(payrollApi.createRun, LONG_CALL),
  setBatchLateReasons: withField(payrollApi.setLateReasons, "reasons"),
  setBatchFinalSubmission: withField(payrollApi.setFinalSubmission, "finalSubmission"),
  setBatchPayslipHtml: withField(payrollApi.setPayslipHtml, "items"),
  saveBatchShareDoc: withField(payrollApi.saveShareDoc, "html"),
  setPublish: withField(payrollApi.publish, "action"),
  resolveStuckBatch: (
    companyId: string,
    batchId: string,
    action: StuckResolution["action"],
    confirmNotReceived?: boolean,
  ) =>
    call(payrollApi.resolveStuck, {
      params: { companyId, batchId },
      body: { action, confirmNotReceived },
    }),
  generateShareLink: (payrollId: string, payslipHtml: string, channel: ShareChannel) =>
    call(payrollApi.createShareLink, { params: { payrollId }, body: { payslipHtml, channel } }),
};

const { putSettings, ...eps } = service(epsApi);
export const epsAPI = {
  ...eps,
  saveSettings: putSettings,
  list: withField(epsApi.list, "taxYearStart"),
};
