import type { Types } from "mongoose";
import type { AnyId } from "../platform/recordId.ts";
import { PayrollBatches, RESURRECTABLE } from "../records/payrollBatches.ts";
import { Payrolls } from "../records/payrolls.ts";

/** A company's payrolls that HMRC rejected with their run. Another run pays the same people in their place. */
export async function rejectedPayrollIds(companyId: AnyId): Promise<Types.ObjectId[]> {
  const runs = await PayrollBatches.find({
    company: companyId,
    submissionStatus: { $in: RESURRECTABLE },
  })
    .select("batchId")
    .lean();
  if (runs.length === 0) return [];
  const keys = runs.map(({ batchId }) => batchId);
  const payrolls = await Payrolls.find({ company: companyId, multiPayrollId: { $in: keys } })
    .select("_id")
    .lean();
  return payrolls.map(({ _id }) => _id);
}
