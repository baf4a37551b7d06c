/** The weekdays of an employee, by which holidays are counted. Until somebody enters them, they are Monday to Friday. */
import type { Json } from "@quorvex/contracts/api/route";
import type { Employee } from "@quorvex/contracts/employee";
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { patternOf } from "@quorvex/rules/calendar/workingDays";
import { statutoryDays } from "@quorvex/rules/holiday/entitlement";
import { entitlementOf } from "@quorvex/rules/holiday/holidaySummary";
import { dayHoursOf } from "@quorvex/rules/holiday/holidayTaken";
import { hoursBandFor } from "@quorvex/rules/rti/hoursBand";
import type { T } from "./texts.ts";

export type WeekdayFacts = Pick<
  Json<PayrollCreateRow>,
  "statutorySickPay" | "offPayrollWorker" | "hoursBandEffective" | "hoursTotal"
>;

/** What tells how many days a week somebody works. */
type WeekFacts = Pick<HolidayFacts, "pattern" | "entitlementDays" | "hourly" | "dayHours"> & {
  freq: PayFrequency | null;
};

/** HMRC's bands of less than 30 hours a week. */
const PART_TIME_BANDS: readonly WeekdayFacts["hoursBandEffective"][] = ["A", "B", "C"];
const FULL_TIME_BAND: WeekdayFacts["hoursBandEffective"] = "D";
const NO_FIXED_HOURS: WeekdayFacts["hoursBandEffective"] = "E";
const FULL_TIME_HOURS = 30;
const FULL_WEEK = 5;
const FEWEST_FULL_TIME_DAYS = 20;
const SHORTEST_DAY_HOURS = 3;

function hasPartTimeHours(
  { freq }: WeekFacts,
  { hoursBandEffective, hoursTotal }: WeekdayFacts,
): boolean {
  // The hours of a week, as those of its only day.
  const weekHours = dayHoursOf({ emp: { hoursTotal }, freq, daysPerWeek: 1 });
  return (
    (weekHours !== null && weekHours < FULL_TIME_HOURS) ||
    PART_TIME_BANDS.includes(hoursBandEffective)
  );
}

/** Many full-time records have 25 days of holiday, and those of rolled-up pay can have none. */
function hasPartTimeHoliday({ entitlementDays: days }: WeekFacts): boolean {
  return (days > 0 && days < FEWEST_FULL_TIME_DAYS) || days === statutoryDays(4);
}

/** True if the record, or the hourly pay, looks like fewer than five days a week. */
function isPartWeek(info: WeekFacts, facts: WeekdayFacts): boolean {
  const { hourly, dayHours } = info;
  const { hoursBandEffective: band } = facts;
  // No pay depends on the hours beside a salary: some are a week's in place of a month's.
  const areHoursSure = hourly || band !== FULL_TIME_BAND;
  const hasShortDay = dayHours !== null && dayHours < SHORTEST_DAY_HOURS;
  return (
    (areHoursSure && hasPartTimeHours(info, facts)) ||
    hasPartTimeHoliday(info) ||
    (hourly && (hasShortDay || band === NO_FIXED_HOURS))
  );
}

/**
 * The days that are ticked at first. None if they may be fewer than five and nobody has entered them. Five entered days are out of
 * date once both the hours and the holiday are those of fewer days.
 */
export function firstWeekdays(info: WeekFacts, facts: WeekdayFacts): number[] {
  const { qualifyingDays = [], absences = [] } = facts.statutorySickPay ?? {};
  const isEntered = qualifyingDays.length + absences.length > 0;
  const isOutdated =
    info.pattern.length >= FULL_WEEK && hasPartTimeHours(info, facts) && hasPartTimeHoliday(info);
  const isKnown = facts.offPayrollWorker || (isEntered && !isOutdated);
  return !isKnown && isPartWeek(info, facts) ? [] : [...info.pattern];
}

const FULL_WEEK_HOLIDAY = statutoryDays(5);

type WeekRecord = Pick<
  Json<Employee>,
  | "statutorySickPay"
  | "offPayrollWorker"
  | "holidayDays"
  | "salaryType"
  | "hoursTotal"
  | "payrollType"
  | "hoursBand"
  | "pensionPayee"
>;

/** `firstWeekdays` by the employee's record alone. */
export function weekdaysOfRecord(employee: WeekRecord): number[] {
  const info = {
    pattern: patternOf(employee),
    entitlementDays: entitlementOf(employee),
    hourly: employee.salaryType === "hourly",
    dayHours: null,
    freq: normaliseFreq(employee.payrollType),
  };
  const hoursBandEffective = hoursBandFor(employee)?.band ?? null;
  return firstWeekdays(info, { ...employee, hoursBandEffective });
}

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
