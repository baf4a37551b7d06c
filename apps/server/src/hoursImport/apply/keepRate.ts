/** A rate of the file that the employee's record takes over. */
import { Employees } from "../../records/employees.ts";
import {
  type TimesheetImportEmployee,
  TimesheetImportEmployees,
} from "../../records/timesheetImportEmployees.ts";
import type { StoredImportEmployee } from "../mapping/companyFacts.ts";

/**
 * False when somebody has changed the record since it was read. The import's own change doesn't count as one: the same
 * preview can be applied again.
 */
export async function keepRate(
  { importId, employeeId }: TimesheetImportEmployee,
  { _id, updatedAt, hourlyPrice }: StoredImportEmployee,
  to: number,
): Promise<boolean> {
  const changed = await Employees.findOneAndUpdate(
    { _id, updatedAt, hourlyPrice: hourlyPrice ?? null },
    { $set: { hourlyPrice: to }, $inc: { payrollRev: 1 } },
    { returnDocument: "after" },
  )
    .select("updatedAt")
    .lean();
  if (!changed) return false;
  await TimesheetImportEmployees.updateOne(
    { importId, employeeId, recordSeen: { $ne: null } },
    { recordSeen: changed.updatedAt },
  );
  return true;
}
