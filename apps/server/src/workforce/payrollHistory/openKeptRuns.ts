/** The discarded runs that wait to be made again. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { AnyId } from "../../platform/database/recordId.ts";
import { pick } from "../../platform/database/pick.ts";
import { KeptPayRuns } from "../../records/payRuns/keptPayRuns.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";

/** Latest first. */
export async function openKeptRuns(company: AnyId) {
  const kept = await pick(KeptPayRuns, [
    "payDate",
    "createdAt",
    "payments.name",
    "payments.employeeId",
  ])
    .find({ company })
    .sort({ createdAt: -1 });
  // A run whose removal was interrupted is still listed with the other runs.
  const left = await PayrollBatches.distinct("_id", {
    company,
    _id: { $in: kept.map(({ _id }) => _id) },
  });
  const stillThere = new Set(left.map(String));
  return kept.filter(({ _id }) => !stillThere.has(String(_id)));
}

/** By employee id: the paydays of these runs. */
export async function keptPaydays(company: AnyId): Promise<Map<string, Day[]>> {
  const paydays = new Map<string, Day[]>();
  for (const { payDate, payments } of await openKeptRuns(company))
    for (const { employeeId } of payments)
      paydays.set(employeeId, [...(paydays.get(employeeId) ?? []), payDate]);
  return paydays;
}
