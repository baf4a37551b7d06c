/** The day on which an employment ends, once the employee is marked as a leaver. */
import type { LeavingDetails } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "./days.ts";

export function leavingDayOf(
  employee: { leavingDetails?: LeavingDetails | null } | null | undefined,
): Day | null {
  const leavingDetails = employee?.leavingDetails;
  return leavingDetails?.status === true ? toYmd(leavingDetails.dateOfLeaving) : null;
}
