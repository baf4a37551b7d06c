/** The days of holiday that are due in the time of the employment, and those that were taken. */
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { entitlementInYear } from "@quorvex/rules/holiday/entitlement";
import { holidayDaysBetween } from "@quorvex/rules/holiday/holidayDays";
import { isInLeaveYear, sumTwoDecimals } from "@quorvex/rules/holiday/holidayTaken";
import { formatDate } from "../../../shared/formats/dates.ts";
import type { Facts } from "../payment/runRow.ts";
import type { T } from "../texts.ts";
import type { PricedHoliday } from "./holidayDraft.ts";

export type EmploymentFacts = Pick<Facts, "dateStarted" | "leavingDetails">;

export function daysDue(info: HolidayFacts, facts: EmploymentFacts, from = ""): number {
  const startedOn = toYmd(facts.dateStarted) ?? "";
  return entitlementInYear({
    annualDays: info.entitlementDays,
    leaveYear: info.leaveYear,
    startedOn: startedOn > from ? startedOn : from,
    leavingDay: leavingDayOf(facts),
  });
}

/** A salary after rolled-up hourly pay begins with new days of holiday. */
export function withoutDaysText(
  info: HolidayFacts,
  facts: EmploymentFacts & Pick<Facts, "holidayBasis">,
  t: T,
): string | null {
  const { paidWithoutDays: date, hourly } = info;
  if (date === undefined) return null;
  const text = t("createPayrollModal.holiday.withoutDays", { date: formatDate(date) });
  const days = daysDue(info, facts, addDays(date, 1));
  return !hourly && facts.holidayBasis === "rolledUp" && days > 0
    ? `${text} ${t("createPayrollModal.holiday.dueSince", { days })}`
    : text;
}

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
