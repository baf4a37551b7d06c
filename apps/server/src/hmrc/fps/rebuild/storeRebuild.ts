import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { CHECKABLE, PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import type { FpsRebuild } from "./rebuildBatchFps.ts";
import type { FpsRun } from "./runFacts.ts";
import { statusAfterCheck } from "./validation.ts";

/**
 * Keeps what a rebuild came to, with what else changes at the same time, and gives the run as it is then. Null when the
 * run has been taken for sending in between, or is being made or taken back: then nothing changes.
 */
export function storeRebuild(
  run: FpsRun & Pick<PayrollBatch, "submissionStatus">,
  { fpsJSON, fpsValidation }: Pick<FpsRebuild, "fpsJSON" | "fpsValidation">,
  changes: Partial<Pick<PayrollBatch, "finalSubmissionChoice">> = {},
) {
  const submissionStatus = statusAfterCheck(run.submissionStatus, fpsValidation);
  const expected = submissionStatus === "rejected" ? [submissionStatus] : CHECKABLE;
  return PayrollBatches.findOneAndUpdate(
    {
      _id: run._id,
      company: run.company,
      submissionStatus: { $in: expected },
      // Some of its payrolls may be missing.
      unfinished: null,
    },
    { $set: { ...changes, fpsValidation, submissionStatus, ...(fpsJSON && { fpsJSON }) } },
    { returnDocument: "after" },
  );
}
