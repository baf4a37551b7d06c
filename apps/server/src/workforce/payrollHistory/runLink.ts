/**
 * Which pay run a payroll belongs to: the one of its company that it names by key or by record id. Older payrolls
 * have the key alone. A link that a payroll doesn't have is never asked for, or it would find every run.
 */
import type { RecordId } from "@quorvex/contracts/employee";
import type { Payroll } from "@quorvex/contracts/payroll";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { QueryFilter, Types } from "mongoose";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";

type Links = Pick<Payroll, "multiPayrollId" | "batchId">;
type Basics = "batchId" | "submissionStatus" | "taxYearStart";
export type LinkedRun<More extends keyof PayrollBatch = Basics> = Pick<
  PayrollBatch,
  Basics | More
> & { _id: Types.ObjectId };

/** Reads the runs of payrolls in one go; the answer gives the run of each, if there is one. */
export async function runsOf<More extends keyof PayrollBatch = Basics>(
  payrolls: readonly Links[],
  company: RecordId,
  more: readonly More[] = [],
): Promise<(payroll: Links) => LinkedRun<More> | undefined> {
  const keys = payrolls.flatMap(({ multiPayrollId }) => multiPayrollId || []);
  const ids = payrolls.flatMap(({ batchId }) => idText(batchId) || []);
  const filter = { company, $or: [{ batchId: { $in: keys } }, { _id: { $in: ids } }] };
  const runs =
    keys.length + ids.length > 0
      ? await PayrollBatches.find(filter)
          .select(["batchId", "submissionStatus", "taxYearStart", ...more])
          .lean<LinkedRun<More>[]>()
      : [];
  const byLink = new Map(
    runs.flatMap((run) => [[run.batchId, run] as const, [String(run._id), run] as const]),
  );
  return ({ multiPayrollId, batchId }) =>
    byLink.get(multiPayrollId ?? "") ?? byLink.get(idText(batchId));
}

export function payrollsOfRun(
  { _id, batchId }: Pick<PayrollBatch, "batchId"> & { _id: RecordId },
  company: RecordId,
): QueryFilter<Payroll> {
  return { company, $or: [{ multiPayrollId: batchId }, { batchId: _id }] };
}
