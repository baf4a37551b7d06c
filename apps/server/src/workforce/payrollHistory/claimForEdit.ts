import type { RecordId } from "@quorvex/contracts/employee";
import { EDITABLE, PayrollBatches } from "../../records/payRuns/payrollBatches.ts";

/**
 * Resets a run to draft before its reported data is changed, so that it must be revalidated. Returns false,
 * meaning nothing may change, if the run is in flight, accepted or being discarded.
 */
export async function claimForEdit(
  run: { _id: RecordId } | null,
  companyId: RecordId,
): Promise<boolean> {
  if (!run) return true;
  const { matchedCount } = await PayrollBatches.updateOne(
    { _id: run._id, company: companyId, submissionStatus: { $in: EDITABLE }, unfinished: null },
    { $set: { submissionStatus: "draft" } },
  );
  return matchedCount === 1;
}
