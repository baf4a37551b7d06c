import type { HolidayFacts } from "@quorvex/contracts/holiday";
import { holidayDaysBetween } from "@quorvex/rules/holiday/holidayDays";
import { isInLeaveYear, sumTwoDecimals } from "@quorvex/rules/holiday/holidayTaken";
import { daysDue, type EmploymentFacts } from "../../../shared/holiday/daysDue.ts";
import type { Facts } from "../payment/runRow.ts";
import type { PricedHoliday } from "./holidayDraft.ts";

/** The days that are taken with a new holiday, if they are more than those due. It may be a typing error. */
export function tooManyTaken(
  { holiday }: PricedHoliday,
  info: HolidayFacts,
  facts: EmploymentFacts & Pick<Facts, "statutorySickPay">,
): { taken: number; all: number } | null {
  const { from, to, days } = holiday;
  const dated = holidayDaysBetween(from, to, facts, info.pattern).taken;
  const inYear = dated.filter((day) => isInLeaveYear(day, info.leaveYear)).length;
  const taken = sumTwoDecimals([info.taken.days, dated.length > 0 ? inYear : days]);
  const all = daysDue(info, facts);
  return taken > all ? { taken, all } : null;
}
