/** For pay runs created from imported hours: reads the days worked, and marks the imports as used. */
import type { EmployeeTotals } from "@quorvex/contracts/hoursImport";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import { importIdsOf } from "@quorvex/rules/hoursImport/cells/importIds";
import type { QueryFilter } from "mongoose";
import { isRecordId } from "../../../platform/database/recordId.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { TimesheetImportEmployees } from "../../../records/workforce/timesheetImportEmployees.ts";
import {
  type TimesheetImport,
  TimesheetImports,
} from "../../../records/workforce/timesheetImports.ts";
import { READY } from "../importContext.ts";
import { carryOverUnpaid, type UsedHours } from "../phoneEntries.ts";

export interface ImportedDays extends Pick<EmployeeTotals, "normalDays" | "holidayDays"> {
  /** The work period, which need not be the pay period. */
  period: DayRange;
}

/**
 * By import and employee id; none for an import that isn't the company's or is no longer there. All are read at once: a pay
 * run can name as many imports as it has lines.
 */
export async function importedDays(
  companyId: AnyId,
  importIds: readonly unknown[],
): Promise<(importId: string, employeeId: string) => ImportedDays | undefined> {
  const imports = await TimesheetImports.find({
    _id: { $in: importIds.filter(isRecordId) },
    companyId,
  })
    .select("period")
    .lean();
  const periods = new Map(
    imports.flatMap(({ _id, period: { start, end } = {} }) =>
      start && end ? [[String(_id), { start, end }] as const] : [],
    ),
  );
  if (periods.size === 0) return () => undefined;
  const totals = await TimesheetImportEmployees.find({ importId: { $in: [...periods.keys()] } })
    .select("importId employeeId normalDays holidayDays")
    .lean();
  const keyOf = (importId: AnyId, employeeId: AnyId) => `${String(importId)} ${String(employeeId)}`;
  const days = new Map(
    totals.map((one) => [
      keyOf(one.importId, one.employeeId),
      { normalDays: one.normalDays, holidayDays: one.holidayDays },
    ]),
  );
  return (importId, employeeId) => {
    const period = periods.get(importId);
    const found = days.get(keyOf(importId, employeeId));
    return period && found && { ...found, period };
  };
}

/** A later file for the payday doesn't replace the hours that a run has taken from an earlier one. */
const USABLE: QueryFilter<TimesheetImport> = {
  $or: [{ status: { $in: READY } }, { source: "file", status: "replaced" }],
};

/** Imports whose hours a stored pay run has taken are kept from now on, and can't be applied again. */
export async function markApplied(
  companyId: AnyId,
  used: readonly UsedHours[],
  batchId: AnyId,
): Promise<void> {
  const ids = [...new Set(used.flatMap(importIdsOf))].filter(isRecordId);
  if (ids.length === 0) return;
  await TimesheetImports.updateMany(
    { _id: { $in: ids }, companyId, ...USABLE },
    {
      $set: { status: "applied", appliedBatchId: batchId, appliedAt: new Date() },
      $unset: { expiresAt: 1 },
    },
  );
  // Kept as long as the import, since the hours wait again if the run is discarded.
  await TimesheetImportEmployees.updateMany(
    { importId: { $in: ids } },
    { $unset: { expiresAt: 1 } },
  );
  await carryOverUnpaid(companyId, batchId, used);
}
