import type { Payroll } from "@quorvex/contracts/payroll";
import type { Types } from "mongoose";
import type { AnyId } from "../../platform/database/recordId.ts";
import { PayrollBatches, RESURRECTABLE } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";

export type RejectedPayroll = Pick<Payroll, "undo"> & { _id: Types.ObjectId };

/**
 * A company's payrolls in rejected runs, with the items they used from employee records. Another run replaces
 * them.
 */
export async function rejectedPayrolls(companyId: AnyId): Promise<RejectedPayroll[]> {
  const runs = await PayrollBatches.find({
    company: companyId,
    submissionStatus: { $in: RESURRECTABLE },
  })
    .select("batchId")
    .lean();
  if (runs.length === 0) return [];
  const keys = runs.map(({ batchId }) => batchId);
  return Payrolls.find({ company: companyId, multiPayrollId: { $in: keys } })
    .select("undo.oneTimeBenefitIds")
    .sort({ multiPayrollId: 1 })
    .allowDiskUse(true)
    .lean();
}

export async function rejectedPayrollIds(companyId: AnyId): Promise<Types.ObjectId[]> {
  const payrolls = await rejectedPayrolls(companyId);
  return payrolls.map(({ _id }) => _id);
}
