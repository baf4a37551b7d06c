import { snapshotReportsLeaving } from "@quorvex/rules/employment/leavingReport";
import { runsOf } from "../../payrollHistory/runLink.ts";
import type { AnyId } from "../../platform/recordId.ts";
import { Payrolls } from "../../records/payrolls.ts";

export interface LeaverStatus {
  reported: boolean;
  /** It is on its way to HMRC. */
  open: boolean;
}

/** Whether HMRC has been told of an employee's leaving date, by the final payroll or by a payment after leaving. */
export async function leaverStatus(employeeId: AnyId, companyId: AnyId): Promise<LeaverStatus> {
  const payrolls = await Payrolls.find({
    employee: employeeId,
    company: companyId,
    "leavingDetails.dateOfLeaving": { $nin: [null, ""] },
  })
    .select(
      "hmrc multiPayrollId batchId payment.pmtAfterLeaving payment.payFreq leavingDetails.dateOfLeaving leavingDetails.leavingDateDeferred",
    )
    .lean();
  const telling = payrolls.filter(
    (payroll) => payroll.payment.pmtAfterLeaving === true || snapshotReportsLeaving(payroll),
  );
  const runOf = await runsOf(telling, companyId);
  const statuses = telling.map((payroll) =>
    payroll.hmrc?.submitted === true ? "accepted" : runOf(payroll)?.submissionStatus,
  );
  return {
    reported: statuses.includes("accepted"),
    open: statuses.includes("submitting") || statuses.includes("pending"),
  };
}
