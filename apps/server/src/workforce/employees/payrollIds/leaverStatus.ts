import type { Payroll } from "@quorvex/contracts/payroll";
import { snapshotReportsLeaving } from "@quorvex/rules/employment/leavingReport";
import { idText } from "@quorvex/rules/rti/fieldText";
import { runsOf } from "../../payrollHistory/runLink.ts";
import { groupBy } from "../../../platform/groupBy.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";

export interface LeaverStatus {
  reported: boolean;
  /** A submission with the leaving date is in flight. */
  open: boolean;
}

const FIELDS =
  "employee hmrc multiPayrollId batchId payment.pmtAfterLeaving payment.payFreq leavingDetails.dateOfLeaving leavingDetails.leavingDateDeferred";

function tellsOfLeaving(payroll: Pick<Payroll, "payment" | "leavingDetails">): boolean {
  return payroll.payment.pmtAfterLeaving === true || snapshotReportsLeaving(payroll);
}

/** By employee id. Employees without a payroll that has a leaving date have no entry. */
export async function leaverStatuses(
  employeeIds: readonly AnyId[],
  companyId: AnyId,
): Promise<Map<string, LeaverStatus>> {
  if (employeeIds.length === 0) return new Map();
  const payrolls = await Payrolls.find({
    employee: { $in: employeeIds },
    company: companyId,
    "leavingDetails.dateOfLeaving": { $nin: [null, ""] },
  })
    .select(FIELDS)
    .lean();
  const runOf = await runsOf(payrolls.filter(tellsOfLeaving), companyId);
  const ofEmployee = groupBy(payrolls, ({ employee }) => idText(employee));
  return new Map(
    [...ofEmployee].map(([id, own]) => {
      const statuses = own
        .filter(tellsOfLeaving)
        .map((one) => (one.hmrc?.submitted === true ? "accepted" : runOf(one)?.submissionStatus));
      const open = statuses.includes("submitting") || statuses.includes("pending");
      return [id, { reported: statuses.includes("accepted"), open }];
    }),
  );
}

/** Whether HMRC has been told of an employee's leaving date, by the final payroll or by a payment after leaving. */
export async function leaverStatus(employeeId: AnyId, companyId: AnyId): Promise<LeaverStatus> {
  const statuses = await leaverStatuses([employeeId], companyId);
  return statuses.get(String(employeeId)) ?? { reported: false, open: false };
}
