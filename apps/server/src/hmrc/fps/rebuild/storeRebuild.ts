import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import type { FpsRebuild } from "./rebuildBatchFps.ts";
import type { FpsRun } from "./runFacts.ts";
import { statusAfterCheck } from "./validation.ts";

/**
 * Stores a rebuild's result together with `changes`, and returns the updated run. Returns null and changes
 * nothing if the run was edited or claimed for sending meanwhile, or is being created or discarded.
 */
export async function storeRebuild(
  run: FpsRun & Pick<PayrollBatch, "submissionStatus" | "hmrc">,
  { fpsJSON, fpsValidation }: Pick<FpsRebuild, "fpsJSON" | "fpsValidation">,
  changes?: Pick<PayrollBatch, "finalSubmissionChoice">,
) {
  const { submissionStatus: before = "draft" } = run;
  const submissionStatus = statusAfterCheck(before, fpsValidation);
  // Whoever has sent the run meanwhile may have mended what this check found. The worker checks it again.
  const notSentSince = { "hmrc.sendRequest.at": run.hmrc?.sendRequest?.at ?? null };
  const store = (expected: typeof before) =>
    PayrollBatches.findOneAndUpdate(
      {
        _id: run._id,
        company: run.company,
        submissionStatus: expected,
        // An unfinished run may lack some payrolls.
        unfinished: null,
        ...(submissionStatus === "draft" && notSentSince),
      },
      {
        $set: {
          // What was to be sent is no longer the same.
          ...(changes && { ...changes, "hmrc.sendRequest": null }),
          fpsValidation,
          submissionStatus,
          ...(fpsJSON && { fpsJSON }),
        },
      },
      { returnDocument: "after" },
    );
  // Another user may have checked the run meanwhile, and sent it.
  return (await store(before)) ?? store(submissionStatus);
}
