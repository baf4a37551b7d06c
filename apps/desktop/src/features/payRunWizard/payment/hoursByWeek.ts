/** An hourly worker's hours by Sunday-to-Saturday week, which the 52-week holiday rate needs. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { excludedDaysOf } from "@quorvex/rules/holiday/excludedDays";
import {
  type HoursToSpread,
  LONGEST_DAY_CENTI,
  spreadHours,
} from "@quorvex/rules/holiday/spreadHours";
import { centiHours } from "@quorvex/rules/hours/hourLinesPence";
import { parseNumber } from "@quorvex/ui/parsing.ts";
import type { Facts, RunRow, WeekHours } from "./runRow.ts";

const SPLIT_FREQUENCIES: readonly unknown[] = ["W2", "W4", "M1"];

export interface WeekSplit {
  weeks: (WeekHours & { workDays: number })[];
  isEdited: boolean;
  /** In hundredths; null while the weeks add up to the row's hours. */
  mismatch: { sum: number; hours: number } | null;
}

/** Null if the row's hours aren't split by week. */
export function hoursToSpread(row: RunRow, facts: Facts, paymentDate: Day): HoursToSpread | null {
  const freq = normaliseFreq(facts.payrollType);
  const isOrdinary = !row.hourLines && !row.supplementary && !row.pal && row.periodsCovered === 1;
  if (row.salaryType !== "hourly" || !isOrdinary || !SPLIT_FREQUENCIES.includes(freq)) return null;
  const period = periodRange(paymentDate, freq);
  const hoursCenti = centiHours(row.workingHours ?? 0) ?? 0;
  const absences = excludedDaysOf(facts, [], period.end);
  return { ...period, freq, hoursCenti, holiday: row.holiday, absences };
}

/** The user's split, or else a suggestion that follows the days at work. Null if the row needs none. */
export function hoursByWeekOf(row: RunRow, facts: Facts, paymentDate: Day): WeekSplit | null {
  const toSpread = hoursToSpread(row, facts, paymentDate);
  if (toSpread === null) return null;
  const { hoursCenti: hours } = toSpread;
  const suggested = spreadHours(facts, toSpread);
  // The last day of a tax year can be a period of its own, which has too few days for late hours.
  if (suggested.length < 2) return null;
  // A split that was typed for another pay period no longer applies.
  const typed = row.hoursByWeek?.[0]?.start === suggested[0]?.start ? row.hoursByWeek : null;
  if (!typed && hours === 0) return null;
  const weeks = suggested.map((week, index) => ({
    ...week,
    centi: typed?.[index]?.centi ?? week.centi,
  }));
  const sum = weeks.reduce((total, { centi }) => total + centi, 0);
  return { weeks, isEdited: Boolean(typed), mismatch: sum === hours ? null : { sum, hours } };
}

/** The first week with hours but no working day, or with more than 12 hours a working day. */
export function oddWeekOf({ weeks }: WeekSplit): WeekHours | undefined {
  return weeks.find(({ centi, workDays }) => centi > workDays * LONGEST_DAY_CENTI);
}

/** Text that is no number stays in its box and counts as no hours. */
export function typeWeek(
  row: RunRow,
  split: WeekSplit,
  index: number,
  text: string,
): Partial<RunRow> {
  const read = parseNumber(text, 2);
  const centi = Math.max(0, centiHours((read.ok && read.value) || 0) ?? 0);
  return {
    hoursByWeek: split.weeks.map((week, at) => (at === index ? { ...week, centi } : week)),
    hoursByWeekTyped: { ...(split.isEdited && row.hoursByWeekTyped), [index]: text },
  };
}

/** The typed weeks after a button has changed the hours: each keeps its share of them. Without hours to share, they are spread anew. */
export function weeksWith({ hoursByWeek, workingHours }: RunRow, hours: number): Partial<RunRow> {
  if (!hoursByWeek) return {};
  if (!workingHours) return { hoursByWeek: null, hoursByWeekTyped: null };
  let typedToDate = 0;
  let sharedToDate = 0;
  const weeks = hoursByWeek.map((week) => {
    typedToDate += week.centi;
    // Rounded to date, so that the weeks add up if they did before.
    const centi = Math.round((typedToDate * hours) / workingHours) - sharedToDate;
    sharedToDate += centi;
    return { ...week, centi };
  });
  return { hoursByWeek: weeks, hoursByWeekTyped: null };
}
