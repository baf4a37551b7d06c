/**
 * True if the run is a closed-year correction whose source run isn't accepted yet. It is sent automatically
 * afterwards.
 */
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";

export async function waitsForSource({
  company,
  closedYearCorrection,
}: Pick<PayrollBatch, "company" | "closedYearCorrection">): Promise<boolean> {
  const batchId = closedYearCorrection?.sourceBatchId;
  if (!batchId) return false;
  const accepted = { company, batchId, submissionStatus: "accepted" } as const;
  return (await PayrollBatches.exists(accepted)) === null;
}
