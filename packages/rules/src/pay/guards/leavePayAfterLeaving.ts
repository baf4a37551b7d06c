/**
 * Statutory leave pay goes on after the employment ends; sick pay doesn't. It ends if the person works for somebody who
 * didn't employ them when they qualified for it, for maternity pay only after the birth (SSCBA 1992, s. 165(6)). Only the
 * clerk can know that.
 */
import type { StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { addDays } from "../../calendar/days.ts";
import { leavingDayOf } from "../../calendar/leavingDay.ts";
import { normaliseFreq } from "../../calendar/payPeriods.ts";
import { isDeceased } from "../../employment/leavingDate.ts";
import { appropriateDate } from "../../statutory/appropriateDate.ts";
import { STAT_KEYS, STAT_TYPES } from "../../statutory/leaveTypes.ts";
import { leavePayOf } from "../payment/leavePayOf.ts";
import { palOnly } from "./runEligibility.ts";

/**
 * Maternity and adoption pay are owed even if the leave begins after the last day of the employment, but only to whoever was
 * still employed in the qualifying week (SSCBA 1992, ss. 164(2) and 171ZL(2)).
 */
function canBeginLater(
  type: StatutoryLeaveType,
  facts: PayrollCreateRow,
  leavingDay: Day,
): boolean {
  if (type !== "smp" && type !== "sap") return false;
  const dayAfterWeek = appropriateDate(type, facts[STAT_TYPES[type].record], facts);
  return dayAfterWeek !== null && leavingDay >= addDays(dayAfterWeek, -7);
}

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
    return isOwed && (hasBegun || canBeginLater(key, facts, leavingDay));
  });
}
