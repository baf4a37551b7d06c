/** What becomes of a run whose sending broke off: somebody rings HMRC. */
import { settings } from "../../src/platform/settings.ts";
import { PayrollBatches } from "../../src/records/payRuns/payrollBatches.ts";
import type { TestHmrc } from "../hmrc.ts";
import { hiddenAcceptance, isUncertain, readBooks, type Run } from "./audit.ts";

/** By then nothing of it is on its way any more, and HMRC can tell. */
export function canBeLookedUp(run: Run): boolean {
  const sentMs = Date.now() - new Date(run.hmrc?.submittedAt ?? 0).getTime();
  return isUncertain(run) && sentMs > settings().SENDING_MS;
}

/** HMRC gives the id of a submission that it has, which support enters by hand. False when it has none. */
export async function lookUp(run: Run, hmrc: TestHmrc): Promise<boolean> {
  const submission = hiddenAcceptance(await readBooks(hmrc.received()), run);
  if (!submission) return false;
  await PayrollBatches.updateOne(
    {
      _id: run._id,
      submissionStatus: "submitting",
      "hmrc.submittedAt": run.hmrc?.submittedAt,
      "hmrc.correlationId": null,
    },
    { "hmrc.correlationId": submission.correlationId, "hmrc.lastError": null },
  );
  return true;
}

/** What the clerk then confirms to the API. */
export const NOT_RECEIVED = { action: "resend", confirmNotReceived: true };
