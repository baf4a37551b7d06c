import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { CHECKABLE, PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import type { FpsRebuild } from "./rebuildBatchFps.ts";
import type { FpsRun } from "./runFacts.ts";
import { statusAfterCheck } from "./validation.ts";

/**
 * Stores a rebuild's result together with `changes`, and returns the updated run. Returns null and changes
 * nothing if the run was claimed for sending meanwhile, or is being created or discarded.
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
      // An unfinished run may lack some payrolls.
      unfinished: null,
    },
    { $set: { ...changes, fpsValidation, submissionStatus, ...(fpsJSON && { fpsJSON }) } },
    { returnDocument: "after" },
  );
}
