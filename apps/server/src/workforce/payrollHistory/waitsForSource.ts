/** What corrects a closed year goes to HMRC after the run that paid the arrears, and then by itself. */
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
