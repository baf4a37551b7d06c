/** A rate of the file that the employee's record takes over. */
import { pence } from "@quorvex/rules/pay/hourLinesPence";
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
  { _id, companyId, updatedAt }: StoredImportEmployee,
  { from, to }: { from: number | null; to: number },
): Promise<boolean> {
  // A price of 0 is a record without a rate.
  const seen = from === null ? { $not: { $gt: 0 } } : from;
  const changed = await Employees.findOneAndUpdate(
    { _id, companyId, updatedAt, hourlyPrice: seen },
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
  return pence(to) !== null;
}
