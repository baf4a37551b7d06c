/**
 * Undoes the payrolls' changes to other records, before the payrolls are deleted. Each step is idempotent, so
 * an interrupted removal can be retried.
 */
import type { Payroll, PayrollUndo } from "@quorvex/contracts/payroll";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { QueryFilter } from "mongoose";
import { removeHolidays } from "../../workforce/holiday/payrollHolidays.ts";
import { cancelContributions } from "../../workforce/pensions/contributions/payrollContributions.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { pick } from "../../platform/database/pick.ts";
import { EmployeeBenefits } from "../../records/workforce/employeeBenefits.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { freePensionPayments } from "./freePensionPayments.ts";
import type { Removal, RemovedPayroll } from "./removal.ts";
import { type RestoredEmployees, restoreEmployees } from "./restoreEmployees.ts";

export interface RevertedRun {
  revert: RestoredEmployees & { pensionCancelled: number; benefitsRestored: number };
  /** The employee of each payroll. */
  employeeIds: string[];
}

type Taking = Pick<RemovedPayroll, "_id"> & {
  undo?: Pick<PayrollUndo, "oneTimeBenefitIds">;
};

function benefitsTaken({ undo }: Taking): string[] {
  return (undo?.oneTimeBenefitIds ?? []).map((id) => idText(id));
}

/**
 * Doesn't restore one-off benefits that another payroll also used, as a rejected run and its replacement do. If HMRC had accepted
 * the other one before, somebody has ticked the benefit again since.
 */
async function restoreBenefits({ company, payrolls, ids, employees }: Removal): Promise<number> {
  const taken = payrolls.flatMap(({ undo }) => undo?.oneTimeBenefitIds ?? []);
  if (taken.length === 0) return 0;
  const others = await pick(Payrolls, ["undo.oneTimeBenefitIds", "hmrc.submitted"]).find({
    company,
    employee: { $in: employees },
    _id: { $nin: ids },
    "undo.oneTimeBenefitIds": { $in: taken },
  });
  const takenBy = groupBy(
    others.flatMap((other) => benefitsTaken(other).map((id) => ({ id, other }))),
    ({ id }) => id,
  );
  const free = payrolls.flatMap((payroll) =>
    benefitsTaken(payroll).filter((id) =>
      (takenBy.get(id) ?? []).every(
        ({ other }) => other.hmrc?.submitted === true && idText(other._id) < idText(payroll._id),
      ),
    ),
  );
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
