/**
 * Undoes the payrolls' changes to other records, before the payrolls are deleted. Each step is idempotent, so
 * an interrupted removal can be retried.
 */
import type { RecordId } from "@quorvex/contracts/employee";
import type { Payroll } from "@quorvex/contracts/payroll";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { QueryFilter } from "mongoose";
import { removeHolidays } from "../../workforce/holiday/payrollHolidays.ts";
import { cancelContributions } from "../../workforce/pensions/contributions/payrollContributions.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { pick, type Picked } from "../../platform/database/pick.ts";
import { EmployeeBenefits } from "../../records/workforce/employeeBenefits.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { freePensionPayments } from "./freePensionPayments.ts";
import type { Removal } from "./removal.ts";
import { type RestoredEmployees, restoreEmployees } from "./restoreEmployees.ts";

export interface RevertedRun {
  revert: RestoredEmployees & { pensionCancelled: number; benefitsRestored: number };
  /** The employee of each payroll. */
  employeeIds: string[];
}

function benefitsTaken(payrolls: readonly Picked<Payroll, "undo.oneTimeBenefitIds">[]): RecordId[] {
  return payrolls.flatMap(({ undo }) => undo?.oneTimeBenefitIds ?? []);
}

/**
 * Doesn't restore one-off benefits that another payroll also used, as a rejected run and its replacement do.
 */
async function restoreBenefits({ company, payrolls, ids, employees }: Removal): Promise<number> {
  const taken = benefitsTaken(payrolls);
  if (taken.length === 0) return 0;
  const others = await pick(Payrolls, ["undo.oneTimeBenefitIds"]).find({
    company,
    employee: { $in: employees },
    _id: { $nin: ids },
    "undo.oneTimeBenefitIds": { $in: taken },
  });
  const stillTaken = new Set(benefitsTaken(others).map((id) => idText(id)));
  const free = taken.map((id) => idText(id)).filter((id) => !stillTaken.has(id));
  const { modifiedCount } = await EmployeeBenefits.updateMany(
    { _id: { $in: free }, company, includeInPayroll: false },
    { $set: { includeInPayroll: true } },
  );
  return modifiedCount;
}

/** `query` selects exactly the payrolls to remove; the caller deletes them afterwards. */
export async function _revertRunSideEffects(
  company: AnyId,
  query: QueryFilter<Payroll>,
): Promise<RevertedRun> {
  const payrolls = await pick(Payrolls, ["employee", "createdAt", "undo"])
    .find(query)
    .sort({ createdAt: -1, _id: -1 });
  const ids = payrolls.map(({ _id }) => _id);
  const employees = payrolls.map(({ employee }) => employee);
  const removal: Removal = { company, payrolls, ids, employees };
  const steps = [
    cancelContributions(ids),
    restoreBenefits(removal),
    restoreEmployees(removal),
    removeHolidays(company, ids),
    freePensionPayments(removal),
  ] as const;
  // Let every step finish before throwing a failure to the caller.
  await Promise.allSettled(steps);
  const [pensionCancelled, benefitsRestored, restored] = await Promise.all(steps);
  return {
    revert: { pensionCancelled, benefitsRestored, ...restored },
    employeeIds: employees.map(String),
  };
}
