import type { Employee } from "@quorvex/contracts/employee";

/** "Ada Lee", as lists, messages and the audit log call somebody. */
export function employeeName({
  firstName,
  lastName,
}: Partial<Pick<Employee, "firstName" | "lastName">>): string {
  return `${firstName ?? ""} ${lastName ?? ""}`.trim();
}
