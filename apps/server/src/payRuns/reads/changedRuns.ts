import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { FirstPeople, ListedPayRun } from "@quorvex/contracts/payRunViews";
import { changedTerms, PAY_TERMS_FIELDS } from "@quorvex/rules/pay/payTerms";
import { employeeChanges, type SnapshotRecord } from "@quorvex/rules/pay/payrollSnapshot";
import { changedYearOf } from "@quorvex/rules/pay/yearFigures";
import { reliefMethodFor } from "@quorvex/rules/pensions/pensionRelief";
import { idText } from "@quorvex/rules/rti/fieldText";
import { currentRates } from "../../core/taxYears/taxYearRates.ts";
import { pick } from "../../platform/database/pick.ts";
import { EDITABLE } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { employeeName } from "../../workforce/employees/employeeName.ts";
import { owedToHmrc } from "../../workforce/payrollHistory/yearToDateChain.ts";

type Run = Pick<
  PayrollBatch,
  "batchId" | "submissionStatus" | "unfinished" | "closedYearCorrection"
>;

/** What `employeeChanges`, `changedYearOf` and `changedTerms` compare. */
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
  "payment.payTerms",
  "payment.payFreq",
  "payment.periodsCovered",
  "payment.typedPay",
  "payment.supplementary",
  "payment.pmtAfterLeaving",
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
const NAMED_RECORD = [
  ...COMPARED_RECORD,
  ...PAY_TERMS_FIELDS,
  "pensionReliefMethod",
  "firstName",
  "lastName",
] as const;

/** What a run's row says of it. */
type Changed = Pick<
  ListedPayRun,
  "recordsChanged" | "newTaxCode" | "changedYear" | "oldPay" | "fixedPay"
>;

const MOST_NAMES = 10;

export function firstPeople(names: readonly string[]): FirstPeople {
  return { names: names.slice(0, MOST_NAMES), count: names.length };
}

const TAX_INPUTS: readonly string[] = ["taxCode", "basisNonCumulative"];

/**
 * The unsent runs that can't be sent, because an employee's record or the year's figures have changed since they were
 * calculated, by their keys. Sending checks this again. Also those that can be sent, but have the old pay, deductions or leave.
 */
export async function changedRuns(
  { _id: company, pensionScheme }: Pick<CompanyRecord, "_id" | "pensionScheme">,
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
  const employees = await pick(Employees, NAMED_RECORD).find({
    _id: { $in: payrolls.map(({ employee }) => employee) },
    companyId: company,
  });
  const records = new Map(employees.map((employee) => [String(employee._id), employee]));
  const changed = new Map<string, Changed>();
  const oldPay = new Map<string, string[]>();
  const rates = currentRates();
  for (const { hmrc, employee, multiPayrollId: key, payment } of payrolls) {
    if (!key || hmrc?.submitted === true) continue;
    const year = changedYearOf(payment, rates);
    const record = records.get(idText(employee));
    const fields = employeeChanges({ payment }, record);
    const pensionReliefEffective = reliefMethodFor(record, { pensionScheme });
    if (record && changedTerms(payment, { ...record, pensionReliefEffective }).length > 0)
      oldPay.set(key, [...(oldPay.get(key) ?? []), employeeName(record)]);
    const hasNewCode =
      changed.get(key)?.newTaxCode ?? fields.some((field) => TAX_INPUTS.includes(field));
    if (fields.length > 0)
      changed.set(key, { recordsChanged: true, ...(hasNewCode && { newTaxCode: true }) });
    else if (year && !changed.has(key))
      changed.set(key, { recordsChanged: true, changedYear: year });
  }
  // HMRC has a later run that continues from these, so they are sent as they were calculated.
  const fixed = await owedToHmrc(company, [...changed.keys(), ...oldPay.keys()]);
  for (const key of fixed) changed.delete(key);
  for (const [key, names] of oldPay) {
    if (fixed.has(key)) changed.set(key, { fixedPay: firstPeople(names) });
    else if (!changed.has(key)) changed.set(key, { oldPay: firstPeople(names) });
  }
  return changed;
}
