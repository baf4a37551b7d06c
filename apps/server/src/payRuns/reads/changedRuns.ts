import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { employeeChanges, type SnapshotRecord } from "@quorvex/rules/pay/payrollSnapshot";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { AnyId } from "../../platform/database/recordId.ts";
import { pick } from "../../platform/database/pick.ts";
import { EDITABLE } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { owedToHmrc } from "../../workforce/payrollHistory/yearToDateChain.ts";

type Run = Pick<
  PayrollBatch,
  "batchId" | "submissionStatus" | "unfinished" | "closedYearCorrection"
>;

/** What `employeeChanges` compares. */
const COMPARED_PAYROLL = [
  "employee",
  "multiPayrollId",
  "hmrc.submitted",
  "payment.paymentDate",
  "payment.recordInputs",
  "payment.taxCode",
  "payment.basisNonCumulative",
  "payment.niLiable",
  "payment.directorYtd",
] as const;
const COMPARED_RECORD = [
  "taxCode",
  "basisNonCumulative",
  "nicCategory",
  "niLiable",
  "dateOfBirth",
  "jobTitle",
  "director",
  "leavingDetails",
] as const satisfies readonly (keyof SnapshotRecord)[];

/**
 * The keys of the unsent runs that can't be sent, because an employee's record has changed since they were
 * calculated. Sending checks this again.
 */
export async function changedRuns(
  company: AnyId,
  runs: readonly Run[],
): Promise<ReadonlySet<string>> {
  const unsent = runs.filter(
    ({ submissionStatus = null, unfinished, closedYearCorrection }) =>
      EDITABLE.includes(submissionStatus) && !unfinished && !closedYearCorrection,
  );
  if (unsent.length === 0) return new Set();
  const payrolls = await pick(Payrolls, COMPARED_PAYROLL)
    .find({ company, multiPayrollId: { $in: unsent.map(({ batchId }) => batchId) } })
    .sort({ multiPayrollId: 1 })
    .allowDiskUse(true);
  const employees = await pick(Employees, COMPARED_RECORD).find({
    _id: { $in: payrolls.map(({ employee }) => employee) },
    companyId: company,
  });
  const records = new Map(employees.map((employee) => [String(employee._id), employee]));
  const changed = new Set(
    payrolls.flatMap((payroll) =>
      payroll.hmrc?.submitted !== true &&
      employeeChanges(payroll, records.get(idText(payroll.employee))).length > 0
        ? (payroll.multiPayrollId ?? [])
        : [],
    ),
  );
  // HMRC has a later run that continues from these, so they are sent as they were calculated.
  for (const key of await owedToHmrc(company, [...changed])) changed.delete(key);
  return changed;
}
