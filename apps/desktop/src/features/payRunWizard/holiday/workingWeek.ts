/** The weekdays of an employee, by which holidays are counted. Until somebody enters them, they are Monday to Friday. */
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import { statutoryDays } from "@quorvex/rules/holiday/entitlement";
import { dayHoursOf } from "@quorvex/rules/holiday/holidayTaken";
import type { Facts } from "../payment/runRow.ts";
import type { T } from "../texts.ts";

export type WeekdayFacts = Pick<
  Facts,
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
  return t("createPayrollModal.holiday.fewerDays", { record, legal, count: weekdays.length });
}

/** The hours of the week stay the same, so fewer days are longer ones. */
export function withWeekdays(
  info: HolidayFacts,
  weekdays: readonly number[],
  facts: Pick<Facts, "hoursTotal">,
): HolidayFacts {
  const { freq, avgWeekHours } = info;
  const daysPerWeek = weekdays.length;
  const rate = { avgWeekNormalCenti: avgWeekHours && avgWeekHours * 100 };
  const dayHours = dayHoursOf({ emp: facts, freq, rate, daysPerWeek });
  return { ...info, pattern: weekdays, daysPerWeek, dayHours };
}

const DOUBTFUL_SHARE = 0.9;

/**
 * The hours of a working day by the record, if a day of the last paid weeks is more than a tenth shorter: unpaid leave may be in them.
 */
export function longerDayOf(
  { freq, avgWeekHours, dayHours }: HolidayFacts,
  weekdays: readonly number[],
  facts: Pick<Facts, "hoursTotal">,
): number | null {
  const ofRecord = dayHoursOf({ emp: facts, freq, daysPerWeek: weekdays.length });
  const isShorter = dayHours !== null && ofRecord !== null && dayHours < ofRecord * DOUBTFUL_SHARE;
  return avgWeekHours !== null && isShorter ? ofRecord : null;
}
