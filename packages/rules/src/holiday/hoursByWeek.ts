/**
 * Splits a longer pay period's hours by week (Sunday to Saturday), and validates a split sent by a client.
 */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, nextDay } from "../calendar/days.ts";
import { weekdayOf } from "../calendar/weeks.ts";
import {
  isDay,
  MONDAY_TO_FRIDAY,
  type WorkingPattern,
  workingDaysBetween,
} from "../calendar/workingDays.ts";

/** A period of a month touches at most six weeks. */
const MOST_WEEKS = 6;
const WHOLE_WEEK_CENTI = 16_800;

export interface PeriodWeek extends DayRange {
  /** Hundredths of an hour. */
  centi: number;
  workDays: number;
}

/** The Sunday-to-Saturday weeks of a period. The first and last are clipped to the period. */
function weeksIn({ start, end }: DayRange): DayRange[] {
  const weeks: DayRange[] = [];
  for (let first = start; first <= end;) {
    const saturday = addDays(first, 6 - weekdayOf(first));
    const last = saturday < end ? saturday : end;
    weeks.push({ start: first, end: last });
    first = nextDay(last);
  }
  return weeks;
}

function workDaysIn(
  { start, end }: DayRange,
  pattern: WorkingPattern,
  skipDays: ReadonlySet<Day>,
): number {
  return workingDaysBetween(start, end, pattern).filter((day) => !skipDays.has(day)).length;
}

export interface PeriodHours {
  start: unknown;
  end: unknown;
  /** Hundredths of an hour. */
  hoursCenti?: number;
  pattern?: WorkingPattern;
  /** Days not worked, such as those of a holiday. */
  skipDays?: ReadonlySet<Day>;
  /** The first day of the job, if it is in the period. */
  startedOn?: Day;
}

/** Distributes the hours by working days. The last week with a working day gets the rounding remainder. */
export function weeksOfPeriod({
  start,
  end,
  hoursCenti = 0,
  pattern = MONDAY_TO_FRIDAY,
  skipDays = new Set(),
  startedOn,
}: PeriodHours): PeriodWeek[] {
  if (!isDay(start) || !isDay(end)) return [];
  const first = startedOn ?? start;
  const weeksWithout = (skipped: ReadonlySet<Day>) =>
    weeksIn({ start, end }).map((week) => {
      const employed = { ...week, start: week.start < first ? first : week.start };
      return { ...week, workDays: workDaysIn(employed, pattern, skipped) };
    });
  const worked = weeksWithout(skipDays);
  // Hours in a period without a day at work are for another time. One week may not have room for all of them.
  const isWorked = worked.some(({ workDays }) => workDays > 0);
  const weeks = isWorked || hoursCenti === 0 ? worked : weeksWithout(new Set());
  const hours = Math.max(0, Math.round(hoursCenti));
  const allWorkDays = weeks.reduce((sum, { workDays }) => sum + workDays, 0);
  const shares = weeks.map(({ workDays }) =>
    workDays > 0 ? Math.floor((hours * workDays) / allWorkDays) : 0,
  );
  const rest = hours - shares.reduce((sum, share) => sum + share, 0);
  const latest = weeks.findLastIndex(({ workDays }) => workDays > 0);
  const takesRest = latest === -1 ? weeks.length - 1 : latest;
  return weeks.map(({ workDays, ...week }, index) => ({
    ...week,
    centi: (shares[index] ?? 0) + (index === takesRest ? rest : 0),
    workDays,
  }));
}

export type HoursByWeekProblem =
  | "HOURS_BY_WEEK_INVALID"
  | "HOURS_BY_WEEK_WEEKS"
  | "HOURS_BY_WEEK_SUM";

/** Clients may send the hours of a week as text. They are stored as a number. */
export function weekCenti(centi: unknown): number {
  return typeof centi === "string" && centi.trim() !== "" ? Number(centi) : (centi as number);
}

/** Whole hundredths of an hour, up to a full week. */
function isWeekOfHours(centi: number): boolean {
  return Number.isInteger(centi) && centi >= 0 && centi <= WHOLE_WEEK_CENTI;
}

/** `weeks` as a client sent them, for a row whose period and hours are known. */
export function hoursByWeekProblem({
  weeks,
  start,
  end,
  hoursCenti,
}: {
  weeks: unknown;
  start: Day;
  end: Day;
  hoursCenti: number;
}): HoursByWeekProblem | null {
  const sent: Partial<Record<keyof PeriodWeek, unknown>>[] = Array.isArray(weeks)
    ? weeks.map((week) => ({ ...(week as object | null) }))
    : [];
  if (sent.length === 0 || sent.length > MOST_WEEKS) return "HOURS_BY_WEEK_INVALID";
  const expected = weeksOfPeriod({ start, end });
  const areTheWeeks =
    sent.length === expected.length &&
    expected.every((week, i) => week.start === sent[i]?.start && week.end === sent[i]?.end);
  if (!areTheWeeks) return "HOURS_BY_WEEK_WEEKS";
  const hours = sent.map(({ centi }) => weekCenti(centi)).filter(isWeekOfHours);
  if (hours.length < sent.length) return "HOURS_BY_WEEK_INVALID";
  const sum = hours.reduce((total, centi) => total + centi, 0);
  return sum === Math.round(hoursCenti) ? null : "HOURS_BY_WEEK_SUM";
}
