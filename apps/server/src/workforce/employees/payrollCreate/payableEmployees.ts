import type { Employee } from "@quorvex/contracts/employee";
import type { QueryFilter } from "mongoose";
import { pick } from "../../../platform/database/pick.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import type { StoredEmployee } from "../employeeToClient.ts";

/**
 * Matches the employees that a company can pay, optionally limited to `employeeIds`: current employees, and
 * leavers for a payment after leaving.
 */
export function payableFilter(
  companyId: AnyId,
  employeeIds?: readonly AnyId[],
): QueryFilter<Employee> {
  return {
    companyId,
    ...(employeeIds && { _id: { $in: employeeIds } }),
    $or: [{ status: "active" }, { status: "inactive", "leavingDetails.status": true }],
  };
}

/** Only what `historyParts` needs to know of each. */
export function payablePeople(companyId: AnyId) {
  return pick(Employees, ["payrollType"])
    .find(payableFilter(companyId))
    .sort({ lastName: 1, firstName: 1, _id: 1 });
}

export function payableEmployees(
  companyId: AnyId,
  employeeIds?: readonly AnyId[],
): Promise<StoredEmployee[]> {
  return Employees.find(payableFilter(companyId, employeeIds))
    .sort({ lastName: 1, firstName: 1, _id: 1 })
    .lean<StoredEmployee[]>();
}
