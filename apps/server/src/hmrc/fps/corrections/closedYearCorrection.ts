/**
 * Arrears of pay for a tax year that has closed: HMRC is told of them by an FPS of that year, with the corrected year to
 * date and nothing paid (CWG2 §1.19.2). It is a run of its own, made with the run that pays the arrears and sent once
 * HMRC has accepted that one.
 */
import type { ClosedYearArrears } from "@quorvex/contracts/closedYearArrears";
import type { RecordId } from "@quorvex/contracts/employee";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { AuditContext } from "@quorvex/contracts/queueJobs";
import { idText } from "@quorvex/rules/rti/fieldText";
import { CodedError } from "../../../platform/codedError.ts";
import { logFor } from "../../../platform/log.ts";
import { pick } from "../../../platform/database/pick.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { addSubmitJob } from "../../submissionQueues/submissionQueues.ts";
import { buildCorrectionDoc, type StoredPayroll } from "./correctionPayroll.ts";
import { createNilRun } from "./nilRun.ts";

const log = logFor("closedYearCorrection");

export interface NewCorrection {
  companyId: RecordId;
  /** The payroll that pays the arrears, and the key of its run. */
  sourcePayroll: { _id: RecordId };
  sourceBatchKey: string;
  arrears: ClosedYearArrears;
  userId: RecordId;
}

/** Fails with `ARREARS_BASIS_MISSING` when the closed year's last payroll is gone. */
export async function createClosedYearCorrection(correction: NewCorrection) {
  const { companyId, sourcePayroll, sourceBatchKey, arrears, userId } = correction;
  const { label, amount, tax, basisPayrollId, basisPaymentDate } = arrears;
  const base = await Payrolls.findOne({
    _id: basisPayrollId,
    company: companyId,
  }).lean<StoredPayroll>();
  if (!base) throw new CodedError("ARREARS_BASIS_MISSING", "closed-year basis payroll not found");
  const sourcePayrollId = idText(sourcePayroll._id);
  const run = {
    companyId,
    keyPrefix: `arrears_${label}`,
    payDate: basisPaymentDate,
    createdBy: userId,
    notes: `Closed-year arrears ${label}: £${amount.toFixed(2)} pay, £${tax.toFixed(2)} tax (year-to-date FPS)`,
    closedYearCorrection: {
      sourceBatchId: sourceBatchKey,
      sourcePayrollIds: [sourcePayrollId],
      taxYear: label,
    },
  };
  return createNilRun(run, (links) =>
    buildCorrectionDoc(base, { arrears, sourcePayrollId, ...links }),
  );
}

type LinkedRun = Pick<PayrollBatch, "company"> & { _id: RecordId };

async function queue(
  runs: readonly LinkedRun[],
  contextOf: (run: LinkedRun) => AuditContext,
): Promise<void> {
  const jobs = runs.map((run) => ({
    batchId: idText(run._id),
    companyId: idText(run.company),
    auditContext: contextOf(run),
  }));
  const results = await Promise.allSettled(jobs.map(addSubmitJob));
  for (const result of results) {
    if (result.status === "rejected") log.error("linked submit enqueue failed:", result.reason);
  }
}

/** Queues the closed-year corrections of a run that HMRC has just accepted. Returns their number. */
export async function submitLinkedCorrections(
  { batchId }: Pick<PayrollBatch, "batchId">,
  companyId: RecordId,
  auditContext: AuditContext,
): Promise<number> {
  const runs = await pick(PayrollBatches, ["company"]).find({
    company: companyId,
    "closedYearCorrection.sourceBatchId": batchId,
    submissionStatus: "ready",
  });
  await queue(runs, () => auditContext);
  return runs.length;
}

/** Limits retries: while HMRC is unreachable, every attempt creates an inbox notification. */
const TRY_AGAIN_AFTER_MS = 60 * 60_000;

/**
 * Queues overdue corrections: the queue was down when their run was accepted, or they became ready later.
 * Call periodically.
 */
export async function submitOverdueCorrections(): Promise<number> {
  const lastTry = new Date(Date.now() - TRY_AGAIN_AFTER_MS);
  const ready = await pick(PayrollBatches, ["company", "closedYearCorrection"]).find({
    submissionStatus: "ready",
    "closedYearCorrection.sourceBatchId": { $gt: "" },
    $or: [{ "hmrc.submittedAt": null }, { "hmrc.submittedAt": { $lt: lastTry } }],
  });
  const keys = ready.map(({ closedYearCorrection }) => closedYearCorrection?.sourceBatchId ?? "");
  const accepted = await pick(PayrollBatches, ["batchId"])
    .find({ batchId: { $in: keys }, submissionStatus: "accepted" })
    // Otherwise the database may read every accepted run.
    .sort({ batchId: 1 });
  const sources = new Set(accepted.map(({ batchId }) => batchId));
  const due = ready.filter(({ closedYearCorrection }) =>
    sources.has(closedYearCorrection?.sourceBatchId ?? ""),
  );
  await queue(due, ({ _id, company }) => ({ companyId: idText(company), batchId: idText(_id) }));
  return due.length;
}
