/** The days of holiday that are due in the time of the employment. */
import type { Json } from "@quorvex/contracts/api/route";
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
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

/** Whoever moves here in April has no opening figures: the previous software last paid in March. */
const DAYS_FROM_MARCH = 6;

/** Null unless the previous software paid a part of the holiday year. */
export function takenElsewhereText(
  { leaveYear, method }: HolidayFacts,
  { createdAt, openingYtd, starterType }: Pick<Facts, "createdAt" | "openingYtd" | "starterType">,
  t: T,
): string | null {
  if (starterType?.source !== "existing" || method === "rolledUp") return null;
  const lastPaid =
    toYmd(openingYtd?.lastPayDate) ?? addDays(taxYearOf(createdAt).start, -DAYS_FROM_MARCH);
  return isInLeaveYear(lastPaid, leaveYear)
    ? t("takenElsewhere", { date: formatDate(lastPaid) })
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
