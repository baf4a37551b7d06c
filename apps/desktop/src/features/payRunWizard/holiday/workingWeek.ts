/** The weekdays of an hourly employee, by which holidays are counted. Until somebody enters them, they are Monday to Friday. */
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import { statutoryDays } from "@quorvex/rules/holiday/entitlement";
import { dayHoursOf } from "@quorvex/rules/holiday/holidayTaken";
import type { Facts } from "../payment/runRow.ts";

/** With absences on the record, the weekdays decide about sick pay too, and its form asks for them. */
export function asksForWeekdays({ hourly }: HolidayFacts, facts: Facts): boolean {
  const { qualifyingDays = [], absences = [] } = facts.statutorySickPay ?? {};
  return hourly && !facts.offPayrollWorker && qualifyingDays.length + absences.length === 0;
}

const SHORTEST_DAY_HOURS = 3;

/** The days that are ticked at first. None if the week is too short for five days: a day would be paid as an hour or two. */
export function firstWeekdays(info: HolidayFacts, facts: Facts): number[] {
  const isTooShort = info.dayHours !== null && info.dayHours < SHORTEST_DAY_HOURS;
  return isTooShort && asksForWeekdays(info, facts) ? [] : [...info.pattern];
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

/** The hours of the week stay the same, so fewer days are longer ones. */
export function withWeekdays(
  info: HolidayFacts,
  weekdays: readonly number[],
  facts: Facts,
): HolidayFacts {
  const { freq, avgWeekHours } = info;
  const daysPerWeek = weekdays.length;
  const rate = { avgWeekNormalCenti: avgWeekHours && avgWeekHours * 100 };
  const dayHours = dayHoursOf({ emp: facts, freq, rate, daysPerWeek });
  return { ...info, pattern: weekdays, daysPerWeek, dayHours };
}
