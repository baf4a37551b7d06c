/** What the employees page shows of the loaded list, and what it offers for each row. */
import type { CompanyEmployeeRow } from "@quorvex/contracts/api/employees";
import type { Json } from "@quorvex/contracts/api/route";
import type { Employee } from "@quorvex/contracts/employee";
import { isRemoved } from "@quorvex/rules/employment/isRemoved";
import { fullName } from "../../shared/formats/names.ts";

export type EmployeeRow = Json<CompanyEmployeeRow>;

export type EmploymentState = Pick<
  Employee,
  "status" | "deletedAt" | "leavingDetails" | "deletionRequest"
>;

/** "leaving" is marked as a leaver and not yet paid for the last time. */
export type Standing = "active" | "leaving" | "left" | "removed";

export function standingOf(employee: EmploymentState): Standing {
  if (isRemoved(employee)) return "removed";
  if (employee.status === "inactive") return "left";
  return employee.leavingDetails?.status ? "leaving" : "active";
}

export const STATUS_FILTERS = ["all", "active", "leavers", "removed"] as const;
export type StatusFilter = (typeof STATUS_FILTERS)[number];

const SHOWN_BY: Record<StatusFilter, readonly Standing[]> = {
  all: ["active", "leaving", "left", "removed"],
  active: ["active", "leaving"],
  leavers: ["leaving", "left"],
  removed: ["removed"],
};

export function hasStatus(employee: EmploymentState, filter: StatusFilter): boolean {
  return SHOWN_BY[filter].includes(standingOf(employee));
}

/** Without case, accents and the Turkish dotless i, so that "sian" finds Siân. */
function folded(text: string): string {
  return text.toLowerCase().normalize("NFD").replaceAll(/\p{M}/gu, "").replaceAll("ı", "i");
}

type Searchable = Pick<
  Employee,
  "firstName" | "lastName" | "payrollId" | "nicNumber" | "email" | "jobTitle"
>;

export function matchesSearch(employee: Searchable, search: string): boolean {
  const { payrollId, nicNumber, email, jobTitle } = employee;
  const text = folded([fullName(employee), payrollId, nicNumber, email, jobTitle].join(" "));
  return folded(search)
    .split(/\s+/u)
    .every((word) => text.includes(word));
}

type Offerable = EmploymentState & Pick<CompanyEmployeeRow, "removeBlock" | "leavingDateReported">;

/** The server refuses every change of an inactive employee, so none is offered. */
export function offeredActions(employee: Offerable) {
  const standing = standingOf(employee);
  const isActive = employee.status === "active";
  const isLeaver = employee.leavingDetails?.status === true;
  return {
    edit: isActive,
    markLeaver: standing === "active",
    cancelLeaver: standing === "leaving" && !employee.leavingDateReported,
    remove:
      isActive && employee.removeBlock === null && employee.deletionRequest?.status !== "pending",
    p45: isLeaver && standing !== "removed",
  };
}
