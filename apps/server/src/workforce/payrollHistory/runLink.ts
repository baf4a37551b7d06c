/**
 * Links payrolls to their run within the company, by text key or record id. Legacy payrolls have only the
 * key. A missing link is never put in the query, where it would match every run.
 */
import type { RecordId } from "@quorvex/contracts/employee";
import type { Payroll } from "@quorvex/contracts/payroll";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { PayrollSubmission } from "@quorvex/contracts/payRunViews";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { QueryFilter, Types } from "mongoose";
import { isSameId } from "../../platform/database/recordId.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";

type Links = Pick<Payroll, "multiPayrollId" | "batchId">;
type Basics = "batchId" | "submissionStatus" | "taxYearStart";
export type LinkedRun<More extends keyof PayrollBatch = Basics> = Pick<
  PayrollBatch,
  Basics | More
> & { _id: Types.ObjectId };

/** Loads the payrolls' runs in one query. Returns a function that looks up a payroll's run. */
export async function runsOf<More extends keyof PayrollBatch = Basics>(
  payrolls: readonly Links[],
  company: RecordId,
  more: readonly More[] = [],
): Promise<(payroll: Links) => LinkedRun<More> | undefined> {
  const keys = [...new Set(payrolls.flatMap(({ multiPayrollId }) => multiPayrollId || []))];
  const ids = [...new Set(payrolls.flatMap(({ batchId }) => idText(batchId) || []))];
  const linked = { $or: [{ batchId: { $in: keys } }, { _id: { $in: ids } }] };
  const found =
    keys.length + ids.length > 0
      ? await PayrollBatches.find(linked)
          .select(["batchId", "submissionStatus", "taxYearStart", "company", ...more])
          .lean<(LinkedRun<More> & Pick<PayrollBatch, "company">)[]>()
      : [];
  // If the filter named the company, the database might read all its runs.
  const runs = found.flatMap(({ company: owner, ...run }) =>
    isSameId(owner, company) ? [run as unknown as LinkedRun<More>] : [],
  );
  const byLink = new Map(
    runs.flatMap((run) => [[run.batchId, run] as const, [String(run._id), run] as const]),
  );
  return ({ multiPayrollId, batchId }) =>
    byLink.get(multiPayrollId ?? "") ?? byLink.get(idText(batchId));
}

/** Adds the status of each payroll's run: a payroll has none of its own. */
export async function withRunStatus<Paid extends Links>(
  payrolls: readonly Paid[],
  company: RecordId,
): Promise<(Paid & PayrollSubmission)[]> {
  const runOf = await runsOf(payrolls, company);
  return payrolls.map((payroll) => ({
    ...payroll,
    submissionStatus: runOf(payroll)?.submissionStatus,
  }));
}

/**
 * The run must have been read within its company. A filter that names the company too would let the database take an
 * index that leads through its whole history.
 */
export function payrollsOfRun({
  _id,
  batchId,
}: Pick<PayrollBatch, "batchId"> & { _id: RecordId }): QueryFilter<Payroll> {
  return { $or: [{ multiPayrollId: batchId }, { batchId: _id }] };
}
