/**
 * Removes an unsent run and everything created with it. The run is marked first and deleted last, so that it
 * can't be sent meanwhile and an interrupted removal can be retried.
 */
import type { PayrollBatch, UnfinishedRun } from "@quorvex/contracts/payRun";
import type { Types } from "mongoose";
import { bumpPayrollRev } from "../../workforce/employees/payFrequency/payFrequencyService.ts";
import { reopenPhoneImports } from "../../workforce/hoursImport/phoneEntries.ts";
import { isRunReplaced } from "../../workforce/payrollHistory/replacedPayrolls.ts";
import { payrollsOfRun } from "../../workforce/payrollHistory/runLink.ts";
import { EDITABLE, PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { _revertRunSideEffects, type RevertedRun } from "./revertRunSideEffects.ts";
import { pick } from "../../platform/database/pick.ts";

export type RunToRemove = Pick<PayrollBatch, "batchId" | "submissionStatus"> & {
  _id: Types.ObjectId;
  company: Types.ObjectId;
};

export interface RemovedRun extends RevertedRun {
  deletedPayrolls: number;
}

/**
 * The caller must hold the run lock of all its employees, including those in `unfinished`. Returns false if
 * the run has changed since it was read. A rejected run stays rejected: as a draft it would occupy its pay
 * period again.
 */
export async function claimForRemoval(
  { _id, company, submissionStatus = "draft" }: RunToRemove,
  unfinished: UnfinishedRun,
): Promise<boolean> {
  if (!EDITABLE.includes(submissionStatus)) return false;
  const expected =
    submissionStatus === "draft" ? { $in: ["draft" as const, null] } : submissionStatus;
  const status = submissionStatus === "rejected" ? submissionStatus : "draft";
  const { matchedCount } = await PayrollBatches.updateOne(
    { _id, company, submissionStatus: expected },
    { $set: { submissionStatus: status, unfinished } },
  );
  return matchedCount === 1;
}

/** Removes this run's closed-year corrections, which are never removed separately. */
async function removeCorrections({ company, batchId }: RunToRemove): Promise<void> {
  const ofThisRun = { company, "closedYearCorrection.sourceBatchId": batchId };
  const corrections = await pick(PayrollBatches, ["batchId"]).find(ofThisRun);
  if (corrections.length === 0) return;
  const keys = corrections.map((correction) => correction.batchId);
  await Payrolls.deleteMany({ multiPayrollId: { $in: keys } });
  await PayrollBatches.deleteMany({ ...ofThisRun, batchId: { $in: keys } });
}

/** The caller must have marked the run with this token. */
export async function removeRun(run: RunToRemove, token: string): Promise<RemovedRun> {
  const { _id, company } = run;
  const payrolls = payrollsOfRun(run);
  const reverted = await _revertRunSideEffects(company, payrolls);
  await removeCorrections(run);
  // Another run has paid these hours.
  const isReplaced = await isRunReplaced(company, _id);
  const { deletedCount } = await Payrolls.deleteMany(payrolls);
  if (!isReplaced) await reopenPhoneImports(company, _id);
  await bumpPayrollRev(reverted.employeeIds);
  await PayrollBatches.deleteOne({ _id, company, "unfinished.token": token });
  return { ...reverted, deletedPayrolls: deletedCount };
}
