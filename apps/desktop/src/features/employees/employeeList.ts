/** What the employees page shows of the loaded list, and what it offers for each row. */
import type { CompanyEmployeeRow } from "@quorvex/contracts/api/employees";
import type { Json } from "@quorvex/contracts/api/route";
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { isRemoved } from "@quorvex/rules/employment/isRemoved";
import { foldText } from "@quorvex/rules/text/search";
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

/** Somebody who works their notice is active until the last day, as on the employer's phone. Each row is counted once. */
function groupOf(employee: EmploymentState, today: Day): StatusFilter {
  const standing = standingOf(employee);
  if (standing === "removed" || standing === "active") return standing;
  const lastDay = leavingDayOf(employee);
  const isOnNotice = standing === "leaving" && lastDay !== null && lastDay >= today;
  return isOnNotice ? "active" : "leavers";
}

export function hasStatus(
  employee: EmploymentState,
  filter: StatusFilter,
  today = ukToday(),
): boolean {
  return filter === "all" || filter === groupOf(employee, today);
}

type Searchable = Pick<
  Employee,
  "firstName" | "lastName" | "payrollId" | "nicNumber" | "email" | "jobTitle"
>;

export function matchesSearch(employee: Searchable, search: string): boolean {
  const { payrollId, nicNumber, email, jobTitle } = employee;
  const text = foldText([fullName(employee), payrollId, nicNumber, email, jobTitle].join(" "));
  return foldText(search)
    .split(/\s+/u)
    .every((word) => text.includes(word));
}

type Offerable = EmploymentState &
  Pick<CompanyEmployeeRow, "removeBlock" | "leavingDateReported" | "lastPeriod"> &
  Pick<Employee, "payrollIdHmrc" | "payrollIdInFlight" | "payrollIdMaybeSent">;

/**
 * HMRC knows this employee from other software only, so nothing from here has to be corrected there. The
 * server asks for a confirmation.
 */
function isKnownFromElsewhere(employee: Offerable): boolean {
  const { payrollIdHmrc, payrollIdInFlight, payrollIdMaybeSent, lastPeriod } = employee;
  const isSent = Boolean(payrollIdInFlight?.length) || Boolean(payrollIdMaybeSent?.length);
  return payrollIdHmrc?.source === "previous-software" && lastPeriod === 0 && !isSent;
}

/** Of somebody who isn't active, the server only changes a leaver's record. */
export function offeredActions(employee: Offerable) {
  const standing = standingOf(employee);
  const isActive = employee.status === "active";
  const isLeaver = employee.leavingDetails?.status === true;
  const isRemovable =
    employee.removeBlock === null ||
    (employee.removeBlock === "EMPLOYEE_DELETE_HMRC_KNOWN" && isKnownFromElsewhere(employee));
  return {
    edit: isActive || isLeaver,
    markLeaver: standing === "active",
    cancelLeaver: standing === "leaving" && !employee.leavingDateReported,
    remove: isActive && isRemovable && employee.deletionRequest?.status !== "pending",
    p45: isLeaver && standing !== "removed",
  };
}
