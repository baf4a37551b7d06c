/*
 * Runs the shared check of chosen indexes on the main API, its scans, and two steps of an FPS that
 * no single request stands for here: preparing it, and what follows its acceptance.
 */
import { idText } from "@quorvex/rules/rti/fieldText";
import { Types } from "mongoose";
import { sweepChosenIndexes } from "../../../test/sweep/chosenIndexes.ts";
import { mainTarget } from "../../../test/sweep/mainTarget.ts";
import { SCANS } from "../../../test/sweep/scans.ts";
import { FPS } from "../../hmrc/rti/fpsSubmission.ts";
import { publishBatch } from "../../phone/services/publication/publish.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";

async function runOf(id = "") {
  const run = await PayrollBatches.findById(id).orFail().lean();
  return { ...run, company: new Types.ObjectId(idText(run.company)) };
}

// Entries after the spread would replace a scan of the same name.
sweepChosenIndexes(mainTarget, {
  ...SCANS,
  "an FPS before it is sent": async ({ batchId }) => FPS.prepare(await runOf(batchId)),
  "an accepted FPS": async ({ acceptedRun = "" }) => {
    await FPS.onAccepted(await runOf(acceptedRun), {});
    await publishBatch(acceptedRun, "auto");
  },
});
