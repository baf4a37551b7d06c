/** Saves a rate or a salary from the file to the employee's record. */
import { Employees } from "../../../records/workforce/employees.ts";
import {
  type TimesheetImportEmployee,
  TimesheetImportEmployees,
} from "../../../records/workforce/timesheetImportEmployees.ts";
import { recordKey, type StoredImportEmployee } from "../mapping/companyFacts.ts";

/**
 * False if the record has changed since it was read. The import's own change doesn't count, so the same
 * preview can be applied again.
 */
export async function keepRate(
  { importId, employeeId }: TimesheetImportEmployee,
  employee: StoredImportEmployee,
  change: { hourlyPrice: number } | { fixedSalary: number },
): Promise<boolean> {
  const { _id, updatedAt, hourlyPrice = null, fixedSalary = null } = employee;
  const { matchedCount } = await Employees.updateOne(
    { _id, updatedAt, hourlyPrice, fixedSalary },
    { $set: change, $inc: { payrollRev: 1 } },
  );
  if (matchedCount === 0) return false;
  await TimesheetImportEmployees.updateOne(
    { importId, employeeId, recordKey: { $ne: null } },
    { recordKey: recordKey({ ...employee, ...change }) },
  );
  return true;
}
