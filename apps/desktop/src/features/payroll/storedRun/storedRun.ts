import type { PayRunDetail } from "@quorvex/contracts/payRunViews";
import { ukToday } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import { reviewedRowOf, type ReviewRun } from "../../payRunWizard/review/reviewRun.ts";
import { employeeNames } from "../records/payrollRecords.ts";

/** A stored run in the form that the wizard's review shows. A row's id is its payroll's. */
export function storedRun({
  batch,
  payrolls,
}: Pick<PayRunDetail, "batch" | "payrolls">): ReviewRun {
  const today = ukToday();
  const reportedOn = ukToday(new Date(batch.hmrc?.submittedAt ?? batch.createdAt));
  const names = employeeNames(payrolls.map(({ employee }) => employee));
  return {
    payrollDetails: payrolls.map((payroll, index) =>
      reviewedRowOf(idText(payroll._id), names[index] ?? "", payroll),
    ),
    paymentDate: batch.payDate ?? payrolls[0]?.payment.paymentDate ?? null,
    finalChoice: batch.finalSubmissionChoice ?? "none",
    fpsStatus: batch.submissionStatus ?? "draft",
    // Lateness is judged against the day on which the run was sent, or else made. That is a real time,
    // so it lies in the future if today's date is set back for a test or a demonstration.
    reportedOn: reportedOn < today ? reportedOn : today,
  };
}
