/** A rate of the file that the employee's record takes over. */
import { Employees } from "../../../records/workforce/employees.ts";
import {
  type TimesheetImportEmployee,
  TimesheetImportEmployees,
} from "../../../records/workforce/timesheetImportEmployees.ts";
import { recordKey, type StoredImportEmployee } from "../mapping/companyFacts.ts";

/**
 * False when somebody has changed the record since it was read. The import's own change doesn't count as one: the same
 * preview can be applied again.
 */
export async function keepRate(
  { importId, employeeId }: TimesheetImportEmployee,
  employee: StoredImportEmployee,
  to: number,
): Promise<boolean> {
  const { _id, updatedAt, hourlyPrice } = employee;
  const { matchedCount } = await Employees.updateOne(
    { _id, updatedAt, hourlyPrice: hourlyPrice ?? null },
    { $set: { hourlyPrice: to }, $inc: { payrollRev: 1 } },
  );
  if (matchedCount === 0) return false;
  await TimesheetImportEmployees.updateOne(
    { importId, employeeId, recordKey: { $ne: null } },
    { recordKey: recordKey({ ...employee, hourlyPrice: to }) },
  );
  return true;
}
