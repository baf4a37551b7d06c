/** The 52-week holiday rate of a worker paid weekly, from one record for each pay week. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { WEEKS_AVERAGED } from "./referenceWeeks.ts";
import { averageExtras, averageWeeks, type WeekAverages } from "./weekAverages.ts";

/** Hours are hundredths of an hour. */
export interface PayWeek {
  /** The last day of the pay week. */
  end: Day;
  /** Pay for the hours worked, holiday pay not included. */
  basicPence: number;
  normalCenti: number;
  /** Commission and overtime. */
  extrasPence: number;
  holidayPence: number;
  holidayCenti: number;
  sick: boolean;
  /** Statutory leave was paid in it. */
  statutory: boolean;
  /** Its payment covered several pay periods. */
  multiPeriod: boolean;
  /** A fixed salary was paid in it, whose hours aren't known. */
  salaried?: boolean;
}

export type WeekLeftOut = "noPay" | "sick" | "statutory" | "multiPeriod" | "holidayOnly";

export interface WeeklyHolidayRate extends WeekAverages {
  /** Weeks left out, by reason. */
  skipped: Record<WeekLeftOut, number>;
  /** The last day of each week that counts, in the order of the weeks. */
  used: Day[];
}

/** The reason why a week doesn't represent normal pay, or null. */
function absenceIn(week: PayWeek): WeekLeftOut | null {
  if (week.statutory) return "statutory";
  if (week.sick) return "sick";
  return week.multiPeriod ? "multiPeriod" : null;
}

function isUnpaid({ basicPence, extrasPence, holidayPence }: PayWeek): boolean {
  return basicPence + extrasPence <= 0 && holidayPence <= 0;
}

function whyNoRate(week: PayWeek): WeekLeftOut | null {
  const absence = absenceIn(week);
  if (absence) return absence;
  if (isUnpaid(week)) return "noPay";
  return week.normalCenti > 0 ? null : "holidayOnly";
}

function whyNoExtras(week: PayWeek): WeekLeftOut | null {
  return absenceIn(week) ?? (!week.salaried && isUnpaid(week) ? "noPay" : null);
}

function chooseWeeks(
  weeks: readonly PayWeek[],
  whyLeftOut: (week: PayWeek) => WeekLeftOut | null,
): { chosen: PayWeek[] } & Pick<WeeklyHolidayRate, "skipped" | "used"> {
  const chosen: PayWeek[] = [];
  const skipped = { noPay: 0, sick: 0, statutory: 0, multiPeriod: 0, holidayOnly: 0 };
  for (const week of weeks) {
    if (chosen.length === WEEKS_AVERAGED) break;
    const reason = whyLeftOut(week);
    if (reason === null) chosen.push(week);
    else skipped[reason] += 1;
  }
  return { chosen, skipped, used: chosen.map(({ end }) => end) };
}

/** The weeks come newest first, none of them more than 104 weeks old. */
export function weeklyHolidayRate({
  weeks,
  includeExtras = false,
}: {
  weeks: readonly PayWeek[];
  includeExtras?: boolean;
}): WeeklyHolidayRate {
  const { chosen, skipped, used } = chooseWeeks(weeks, whyNoRate);
  const averaged = chosen.map(({ basicPence, normalCenti, extrasPence, holidayCenti }) => ({
    payPence: basicPence,
    hoursCenti: normalCenti,
    extrasPence,
    holidayCenti,
  }));
  return { ...averageWeeks(averaged, includeExtras), skipped, used };
}

/**
 * For a fixed salary, only average commission and overtime are added to a holiday. Weeks without any count
 * too.
 */
export function weeklyExtrasRate(weeks: readonly PayWeek[]): WeeklyHolidayRate {
  const { chosen, skipped, used } = chooseWeeks(weeks, whyNoExtras);
  return { ...averageExtras(chosen), skipped, used };
}
