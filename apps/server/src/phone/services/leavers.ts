/** A former employee keeps their link, but can write through it only for a while. */
import { toYmd } from "@quorvex/rules/calendar/days";
import { leftLongerAgoThan } from "@quorvex/rules/phone/mobilePolicy";
import { clock } from "../../platform/clock.ts";
import { logged } from "../../platform/log.ts";
import type { MobileLink } from "../../records/phone/mobileLinks.ts";
import { Employees } from "../../records/workforce/employees.ts";

/** Always false for an employer link. A failed read counts as no leaving date. */
export async function hasLeftLongerAgoThan(
  limitMs: number,
  { kind, employeeId }: MobileLink,
): Promise<boolean> {
  if (kind !== "employee" || !employeeId) return false;
  const employee = await Employees.findById(employeeId)
    .select("leavingDetails.dateOfLeaving")
    .lean()
    .catch(logged("mobile links", "leaving date not read:", null));
  return leftLongerAgoThan(limitMs, toYmd(employee?.leavingDetails?.dateOfLeaving), clock.today());
}
