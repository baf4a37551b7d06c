/** The days of holiday that are due in the time of the employment. */
import type { Json } from "@quorvex/contracts/api/route";
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { periodNumber } from "@quorvex/rules/calendar/payPeriods";
import { entitlementInYear } from "@quorvex/rules/holiday/entitlement";
import { isInLeaveYear } from "@quorvex/rules/holiday/holidayTaken";
import { formatDate } from "../formats/dates.ts";
import type { T } from "./texts.ts";

type Facts = Json<PayrollCreateRow>;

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

type MoverFacts = Pick<Facts, "dateStarted" | "openingYtd" | "starterType">;

/** The last day that other software has paid. Whoever moves here for the first month of a tax year has no opening figures. */
function lastDayElsewhere(
  { openingYtd, starterType }: MoverFacts,
  paydays: readonly Day[],
): Day | null {
  if (starterType?.source !== "existing") return null;
  const [first] = paydays.toSorted();
  const isFirstMonth = first !== undefined && periodNumber(first, "M1") === 1;
  return toYmd(openingYtd?.lastPayDate) ?? (isFirstMonth ? `${first.slice(0, 4)}-03-31` : null);
}

/**
 * Null unless somebody may have taken a part of the year's holiday under other software. The paydays are those here, with the one
 * that is worked on, or today.
 */
export function takenElsewhereText(
  { leaveYear, method }: HolidayFacts,
  facts: MoverFacts,
  paydays: readonly Day[],
  t: T,
): string | null {
  const lastDay = lastDayElsewhere(facts, paydays);
  const startedOn = toYmd(facts.dateStarted) ?? "";
  return lastDay &&
    startedOn <= lastDay &&
    isInLeaveYear(lastDay, leaveYear) &&
    method !== "rolledUp"
    ? t("takenElsewhere", { date: formatDate(lastDay) })
    : null;
}

/** A salary after rolled-up hourly pay begins with new days of holiday. */
export function withoutDaysText(
  info: HolidayFacts,
  facts: EmploymentFacts & Pick<Facts, "holidayBasis">,
  t: T,
): string | null {
  const { paidWithoutDays: date, hourly } = info;
  if (date === undefined) return null;
  const text = t("withoutDays", { date: formatDate(date) });
  const days = daysDue(info, facts, addDays(date, 1));
  return !hourly && facts.holidayBasis === "rolledUp" && days > 0
    ? `${text} ${t("dueSince", { days })}`
    : text;
}
