/** The weekdays of an employee, by which holidays are counted. Until somebody enters them, they are Monday to Friday. */
import type { Json } from "@quorvex/contracts/api/route";
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { statutoryDays } from "@quorvex/rules/holiday/entitlement";
import { dayHoursOf } from "@quorvex/rules/holiday/holidayTaken";
import type { T } from "./texts.ts";

export type WeekdayFacts = Pick<
  Json<PayrollCreateRow>,
  "statutorySickPay" | "offPayrollWorker" | "hoursBandEffective"
>;

/** HMRC's bands of less than 30 hours a week. */
const PART_TIME_BANDS: readonly WeekdayFacts["hoursBandEffective"][] = ["A", "B", "C"];
const FULL_TIME_HOURS = 30;
const FEWEST_FULL_TIME_DAYS = 20;
const SHORTEST_DAY_HOURS = 3;

/** True if the record, or the hourly pay, looks like fewer than five days a week. Many full-time records have 25 days of holiday. */
function isPartWeek(info: HolidayFacts, { hoursBandEffective }: WeekdayFacts): boolean {
  const { entitlementDays, hourly, dayHours, freq, normalPeriodHours: hoursTotal } = info;
  // The hours of a week, as those of its only day.
  const weekHours = dayHoursOf({ emp: { hoursTotal: hoursTotal ?? 0 }, freq, daysPerWeek: 1 });
  return (
    (weekHours !== null && weekHours < FULL_TIME_HOURS) ||
    PART_TIME_BANDS.includes(hoursBandEffective) ||
    entitlementDays < FEWEST_FULL_TIME_DAYS ||
    entitlementDays === statutoryDays(4) ||
    (hourly && dayHours !== null && dayHours < SHORTEST_DAY_HOURS)
  );
}

/** The days that are ticked at first. None if nobody has entered them and they may be fewer than five. */
export function firstWeekdays(info: HolidayFacts, facts: WeekdayFacts): number[] {
  const { qualifyingDays = [], absences = [] } = facts.statutorySickPay ?? {};
  const isKnown = facts.offPayrollWorker || qualifyingDays.length + absences.length > 0;
  return !isKnown && isPartWeek(info, facts) ? [] : [...info.pattern];
}

const FULL_WEEK_HOLIDAY = statutoryDays(5);

/**
 * The days of holiday a year that the law gives for these weekdays, if they are fewer than five and the record has at least the
 * days of a full week, which a new record starts with. Anything else can be what was agreed.
 */
export function legalHolidayOf(
  { entitlementDays, method }: Pick<HolidayFacts, "entitlementDays" | "method">,
  weekdays: readonly number[],
): number | null {
  const legal = statutoryDays(weekdays.length);
  const isOfFullWeek = entitlementDays >= FULL_WEEK_HOLIDAY && method !== "rolledUp";
  return isOfFullWeek && legal > 0 && legal < FULL_WEEK_HOLIDAY ? legal : null;
}

/** Says so if the record has more holiday than the law gives for these weekdays. */
export function fewerDaysText(
  info: Pick<HolidayFacts, "entitlementDays" | "method">,
  weekdays: readonly number[],
  t: T,
): string | null {
  const legal = legalHolidayOf(info, weekdays);
  if (legal === null) return null;
  const record = info.entitlementDays;
  return t("fewerDays", { record, legal, count: weekdays.length });
}
