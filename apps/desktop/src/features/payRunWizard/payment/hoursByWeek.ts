/** An hourly worker's hours by Sunday-to-Saturday week, which the 52-week holiday rate needs. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { toYmd } from "@quorvex/rules/calendar/days";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import {
  patternOf,
  type WorkingPattern,
  workingDaysBetween,
} from "@quorvex/rules/calendar/workingDays";
import { weeksOfPeriod } from "@quorvex/rules/holiday/hoursByWeek";
import { centiHours } from "@quorvex/rules/hours/hourLinesPence";
import { daysBesideLeave } from "@quorvex/rules/pay/payment/usualPayOn";
import { parseNumber } from "@quorvex/ui/parsing.ts";
import type { Facts, RunRow, WeekHours } from "./runRow.ts";

const SPLIT_FREQUENCIES: readonly unknown[] = ["W2", "W4", "M1"];
const LONGEST_DAY_CENTI = 1200;

export interface WeekSplit {
  weeks: (WeekHours & { workDays: number })[];
  isEdited: boolean;
  /** In hundredths; null while the weeks add up to the row's hours. */
  mismatch: { sum: number; hours: number } | null;
}

/**
 * The days on which a period's hours can have been worked. Until somebody enters the working days, whoever starts on a Saturday
 * is taken to work on Saturdays, unless the hours are too many for those.
 */
function workDaysOf(
  facts: Facts,
  { start, end }: DayRange,
  hoursCenti: number,
): { pattern: WorkingPattern; startedOn?: Day } {
  const pattern = patternOf(facts);
  const startedOn = toYmd(facts.dateStarted);
  if (startedOn === null || startedOn <= start || startedOn > end) return { pattern };
  const weekday = weekdayOf(startedOn);
  const isKnown = Boolean(facts.statutorySickPay?.qualifyingDays?.length);
  if (isKnown || pattern.includes(weekday)) return { pattern, startedOn };
  const room = workingDaysBetween(startedOn, end, [weekday]).length * LONGEST_DAY_CENTI;
  return { pattern: hoursCenti > room ? pattern : [weekday], startedOn };
}

/** The user's split, or else a suggestion that follows the working days. Null if the row needs none. */
export function hoursByWeekOf(row: RunRow, facts: Facts, paymentDate: Day): WeekSplit | null {
  const freq = normaliseFreq(facts.payrollType);
  const isOrdinary = !row.hourLines && !row.supplementary && !row.pal && row.periodsCovered === 1;
  if (row.salaryType !== "hourly" || !isOrdinary || !SPLIT_FREQUENCIES.includes(freq)) return null;

  const hours = centiHours(row.workingHours ?? 0) ?? 0;
  const period = periodRange(paymentDate, freq);
  const workDays = workDaysOf(facts, period, hours);
  const { pattern } = workDays;
  const onHoliday = workingDaysBetween(row.holiday?.from, row.holiday?.to, pattern);
  const besideLeave = daysBesideLeave(facts, paymentDate)?.days;
  const onLeave = workingDaysBetween(period.start, period.end, pattern).filter(
    (day) => besideLeave && !besideLeave.includes(day),
  );
  const skipDays = new Set([...onHoliday, ...onLeave]);
  const suggested = weeksOfPeriod({ ...period, ...workDays, hoursCenti: hours, skipDays });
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
