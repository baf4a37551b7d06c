import type { RecordId } from "@quorvex/contracts/employee";
import { EDITABLE, PayrollBatches } from "../../records/payRuns/payrollBatches.ts";

/**
 * Takes a pay run back to draft before something that it reports is changed, so that it is checked again before it can
 * be sent. False when it is being sent or has been, or is being taken back: then nothing may change.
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
