/**
 * Statutory leave pay goes on after the employment ends; sick pay doesn't. It ends if the person works for somebody who
 * didn't employ them when they qualified for it, for maternity pay only after the birth (SSCBA 1992, s. 165(6)). Only the
 * clerk can know that.
 */
import type { StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { leavingDayOf } from "../../calendar/leavingDay.ts";
import { normaliseFreq } from "../../calendar/payPeriods.ts";
import { isDeceased } from "../../employment/leavingDate.ts";
import { STAT_KEYS } from "../../statutory/leaveTypes.ts";
import { leavePayOf } from "../payment/leavePayOf.ts";
import { palOnly } from "./runEligibility.ts";

/** These are owed even if the leave begins after the last day of the employment. */
const CAN_BEGIN_LATER: readonly StatutoryLeaveType[] = ["smp", "sap"];

/** The leaves whose pay is owed to a leaver on this payday, in a payment after leaving. */
export function leavePayAfterLeaving(facts: PayrollCreateRow, payDay: Day): StatutoryLeaveType[] {
  const freq = normaliseFreq(facts.payrollType);
  const leavingDay = leavingDayOf(facts);
  if (!palOnly(facts) || freq === null || leavingDay === null || isDeceased(facts)) return [];
  const leave = leavePayOf(facts, payDay, freq, false);
  if (leave === null) return [];
  return STAT_KEYS.filter((key) => {
    const { pence, leaveStart } = leave.types[key];
    // The earnings of a leave can still be missing. The payment then says so.
    const isOwed = pence > 0 || leave.problems.some(({ type }) => type === key);
    const hasBegun = leaveStart !== null && leaveStart <= leavingDay;
    return isOwed && (hasBegun || CAN_BEGIN_LATER.includes(key));
  });
}
