/** The ticked weekdays of a holiday: the length of a working day, and the days that they leave out. */
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { dayHoursOf } from "@quorvex/rules/holiday/holidayTaken";
import { firstWeekdays, type WeekdayFacts } from "../../../shared/holiday/workingWeek.ts";
import type { Facts } from "../payment/runRow.ts";
import type { HolidayDraft } from "./holidayDraft.ts";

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

/**
 * The weekday of the first or the last day of a holiday, if it isn't ticked and nobody has entered the weekdays yet. Many full-time
 * staff in shops and kitchens work at weekends, and an hourly holiday is paid by its days.
 */
export function uncountedWeekday(
  { mode, from, to, weekdays }: Pick<HolidayDraft, "mode" | "from" | "to" | "weekdays">,
  info: HolidayFacts,
  facts: WeekdayFacts,
): number | null {
  const isEntered = facts.offPayrollWorker || facts.statutorySickPay?.qualifyingDays?.length;
  const areAssumed = info.hourly && !isEntered && firstWeekdays(info, facts).length > 0;
  if (!areAssumed || mode !== "dates") return null;
  const typed = [from, to].filter((day) => isDay(day)).map((day) => weekdayOf(day));
  return typed.find((day) => !weekdays.includes(day)) ?? null;
}
