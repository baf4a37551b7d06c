/** The length of a working day, once the weekdays are ticked. */
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import { dayHoursOf } from "@quorvex/rules/holiday/holidayTaken";
import type { Facts } from "../payment/runRow.ts";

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
