import type { Employee } from "@quorvex/contracts/employee";

/** The display name for lists, messages and the audit log: "Ada Lee". */
export function employeeName({
  firstName,
  lastName,
}: Partial<Pick<Employee, "firstName" | "lastName">>): string {
  return `${firstName ?? ""} ${lastName ?? ""}`.trim();
}
