import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { payrollAPI } from "../../shared/api/services/payroll.ts";

type Statuses = Map<string, SubmissionStatus | undefined>;

const RUNS_A_PAGE = 100;

/** A payroll has no HMRC status of its own: this reads the company's runs until each payroll's run is found. */
export async function runStatuses(
  companyId: string,
  payrolls: readonly { batchId?: string }[],
  page = 1,
): Promise<Statuses> {
  if (payrolls.length === 0) return new Map();
  const { data, pagination } = await payrollAPI.getBatches(companyId, { page, limit: RUNS_A_PAGE });
  const found: Statuses = new Map(data.batches.map((run) => [run._id, run.submissionStatus]));
  const missing = pagination.hasNext
    ? payrolls.filter(({ batchId }) => batchId && !found.has(batchId))
    : [];
  return new Map([...found, ...(await runStatuses(companyId, missing, page + 1))]);
}
