/** Loads a leaver's payrolls in every status, including unsent, and rejected ones that no other run has replaced. */
import { type LeaverRow, leaverRowOf } from "@quorvex/rules/employment/leaverFps";
import type { AnyId } from "../../platform/database/recordId.ts";
import { OCCUPYING, RESURRECTABLE } from "../../records/payRuns/payrollBatches.ts";
import { byEmployee, findPayrollsWithBatch } from "./payrollOccupancy.ts";
import { withoutReplaced } from "./replacedPayrolls.ts";

/** By employee id. Employees who were never paid have no rows. */
export async function leaverRowsFor(
  companyId: AnyId,
  employeeIds: readonly AnyId[],
): Promise<Map<string, LeaverRow[]>> {
  const pairs = await findPayrollsWithBatch({
    companyId,
    employeeIds,
    statuses: [...OCCUPYING, ...RESURRECTABLE],
    select: ["leavingDetails", "payment.pmtAfterLeaving", "payment.leaverOnly"],
  });
  const open = await withoutReplaced(companyId, pairs);
  const rows = byEmployee(open, ({ payroll }) => payroll.employee);
  return new Map(
    [...rows].map(([id, own]) => [
      id,
      own.map(({ payroll, batch }) => leaverRowOf(payroll, batch)),
    ]),
  );
}
