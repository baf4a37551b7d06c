import type { Employee } from "@quorvex/contracts/employee";

/** Taken out of the lists without having left. A leaver's record has the same mark once the final payroll is made. */
export function isRemoved({
  deletedAt,
  leavingDetails,
}: Pick<Employee, "deletedAt" | "leavingDetails">): boolean {
  return Boolean(deletedAt) && leavingDetails?.status !== true;
}
