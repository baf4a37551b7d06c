import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { ListedPayRun } from "@quorvex/contracts/payRunViews";
import { employeeChanges, type SnapshotRecord } from "@quorvex/rules/pay/payrollSnapshot";
import { changedYearOf } from "@quorvex/rules/pay/yearFigures";
import { idText } from "@quorvex/rules/rti/fieldText";
import { currentRates } from "../../core/taxYears/taxYearRates.ts";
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

/** What `employeeChanges` and `changedYearOf` compare. */
const COMPARED_PAYROLL = [
  "employee",
  "multiPayrollId",
  "hmrc.submitted",
  "payment.paymentDate",
  "payment.recordInputs",
  "payment.yearFigures",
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

/** What a run's row says of it. */
type Changed = Pick<ListedPayRun, "recordsChanged" | "changedYear">;

/**
 * The unsent runs that can't be sent, because an employee's record or the year's figures have changed since they were
 * calculated, by their keys. Sending checks this again.
 */
export async function changedRuns(
  company: AnyId,
  runs: readonly Run[],
): Promise<ReadonlyMap<string, Changed>> {
  const unsent = runs.filter(
    ({ submissionStatus = null, unfinished, closedYearCorrection }) =>
      EDITABLE.includes(submissionStatus) && !unfinished && !closedYearCorrection,
  );
  if (unsent.length === 0) return new Map();
  const payrolls = await pick(Payrolls, COMPARED_PAYROLL)
    .find({ company, multiPayrollId: { $in: unsent.map(({ batchId }) => batchId) } })
    .sort({ multiPayrollId: 1 })
    .allowDiskUse(true);
  const employees = await pick(Employees, COMPARED_RECORD).find({
    _id: { $in: payrolls.map(({ employee }) => employee) },
    companyId: company,
  });
  const records = new Map(employees.map((employee) => [String(employee._id), employee]));
  const changed = new Map<string, Changed>();
  const rates = currentRates();
  for (const { hmrc, employee, multiPayrollId: key, payment } of payrolls) {
    if (!key || hmrc?.submitted === true) continue;
    const year = changedYearOf(payment, rates);
    if (employeeChanges({ payment }, records.get(idText(employee))).length > 0)
      changed.set(key, { recordsChanged: true });
    else if (year && !changed.has(key))
      changed.set(key, { recordsChanged: true, changedYear: year });
  }
  // HMRC has a later run that continues from these, so they are sent as they were calculated.
  for (const key of await owedToHmrc(company, [...changed.keys()])) changed.delete(key);
  return changed;
}
