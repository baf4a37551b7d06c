/** The weekdays of an hourly employee, by which holidays are counted. Until somebody enters them, they are Monday to Friday. */
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import { dayHoursOf } from "@quorvex/rules/holiday/holidayTaken";
import type { Facts } from "../payment/runRow.ts";

/** With absences on the record, the weekdays decide about sick pay too, and its form asks for them. */
export function asksForWeekdays({ hourly }: HolidayFacts, facts: Facts): boolean {
  const { qualifyingDays = [], absences = [] } = facts.statutorySickPay ?? {};
  return hourly && !facts.offPayrollWorker && qualifyingDays.length + absences.length === 0;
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
