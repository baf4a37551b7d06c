/** Which payrolls of a run have a payslip for the phone app. */
import type { Payroll } from "@quorvex/contracts/payroll";
import type { QueryFilter } from "mongoose";
import type { AnyId } from "../../platform/database/recordId.ts";

/** Leaves out the nil copies that a leaver-only or closed-year FPS reports. */
export const WITH_PAYSLIP = {
  "payment.leaverOnly": { $ne: true },
  "payment.ytdCorrection.reason": null,
} as const;

/**
 * The run must have been read within its company, like that of `payrollsOfRun`. A legacy payroll references it only by
 * `multiPayrollId`: the run's text key, or its id as text.
 */
export function payslipsOf({
  _id,
  batchId,
}: {
  _id: AnyId;
  batchId?: string;
}): QueryFilter<Payroll> {
  const keys = batchId ? [String(_id), batchId] : [String(_id)];
  return {
    ...WITH_PAYSLIP,
    $or: [{ batchId: _id }, { multiPayrollId: { $in: keys } }],
  };
}
