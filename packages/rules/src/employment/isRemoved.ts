import type { Employee } from "@quorvex/contracts/employee";

/**
 * True for an employee who was deleted without being a leaver. Leavers also get `deletedAt`, after their
 * final payroll.
 */
export function isRemoved({
  deletedAt,
  leavingDetails,
}: Pick<Employee, "deletedAt" | "leavingDetails">): boolean {
  return Boolean(deletedAt) && leavingDetails?.status !== true;
}
