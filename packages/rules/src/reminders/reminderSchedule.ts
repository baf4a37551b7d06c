/** The alert times of a note and the occurrences of a calendar event. Times are epoch milliseconds. */
import type { Recurrence } from "@quorvex/contracts/calendarEvent";
import type { ReminderOffset } from "@quorvex/contracts/note";
import { DAY_MS, epochMs, fromWallTime, HOUR_MS, MINUTE_MS, toWallTime } from "./londonTime.ts";

const MAX_STEPS = 5_000;

export const OFFSETS = {
  "15m": 15 * MINUTE_MS,
  "30m": 30 * MINUTE_MS,
  "1h": HOUR_MS,
  "2h": 2 * HOUR_MS,
  "5h": 5 * HOUR_MS,
  "12h": 12 * HOUR_MS,
  "1d": DAY_MS,
} as const satisfies Record<ReminderOffset, number>;

export function offsetToMs(offset: string | undefined): number {
  return offset && Object.hasOwn(OFFSETS, offset) ? OFFSETS[offset as ReminderOffset] : 0;
}

/** `repeat` alerts spread evenly over the window before the target: 12:00, "2h", 3 gives 10:00, 10:40, 11:20. */
export function computeReminderSchedule(
  date: Date | string | null | undefined,
  offset: string | undefined,
  repeat: number | undefined,
): number[] {
  const target = epochMs(date);
  if (Number.isNaN(target)) return [];
  const windowMs = offsetToMs(offset);
  if (windowMs === 0) return [target];
  const count = Math.max(1, repeat || 1);
  return Array.from({ length: count }, (_, i) => target - windowMs + (i * windowMs) / count);
}

type Rule = Recurrence<Date | string>;

export interface RepeatingEvent {
  startDate: Date | string;
  recurrence?: Rule | null;
}

/** The wall times of the period that lies `periods` days, weeks, months or years after the first one. */
function wallTimesOf(rule: Rule, first: Date, periods: number): number[] {
  const [year, month, date] = [first.getUTCFullYear(), first.getUTCMonth(), first.getUTCDate()];
  const timeOfDay = first.getTime() - Date.UTC(year, month, date);
  switch (rule.frequency) {
    case "daily":
      return [first.getTime() + periods * DAY_MS];
    case "weekly": {
      const firstWeekday = (first.getUTCDay() + 6) % 7;
      const monday = first.getTime() + (7 * periods - firstWeekday) * DAY_MS;
      const weekdays = rule.daysOfWeek?.length ? [...new Set(rule.daysOfWeek)] : [firstWeekday];
      return weekdays.toSorted((a, b) => a - b).map((weekday) => monday + weekday * DAY_MS);
    }
    case "monthly": {
      const lastDate = new Date(Date.UTC(year, month + periods + 1, 0)).getUTCDate();
      const day = Math.min(rule.dayOfMonth || date, lastDate);
      return [Date.UTC(year, month + periods, day) + timeOfDay];
    }
    case "yearly":
      // 29 February rolls over to 1 March in a common year.
      return [Date.UTC(year + periods, month, date) + timeOfDay];
    case undefined:
    default:
      return [];
  }
}

/** The first wall time after the recurrence's last day. */
function endOf({ endType, endDate }: Rule): number {
  if (endType !== "onDate" || !endDate) return Infinity;
  return (Math.floor(toWallTime(epochMs(endDate)) / DAY_MS) + 1) * DAY_MS;
}

function* recurringWallTimes(rule: Rule, first: number): Generator<number> {
  const interval = Math.max(1, rule.interval || 1);
  const end = endOf(rule);
  let left = (rule.endType === "afterCount" && rule.count) || Infinity;
  for (let step = 0; step < MAX_STEPS; step += 1) {
    for (const wallTime of wallTimesOf(rule, new Date(first), step * interval)) {
      if (wallTime < first) continue;
      // Also stops at NaN, which is a date too far away to compute.
      if (!(wallTime < end) || left <= 0) return;
      left -= 1;
      yield wallTime;
    }
  }
}

/**
 * The starts of the event's occurrences from `fromMs` to `toMs`, ascending. They follow London's calendar and
 * clock, so a 09:00 meeting stays at 09:00 after the clocks change.
 */
export function eventOccurrences(
  { startDate, recurrence }: RepeatingEvent,
  fromMs: number,
  toMs: number,
): number[] {
  const start = epochMs(startDate);
  const isInRange = (instant: number) => instant >= fromMs && instant <= toMs;
  if (Number.isNaN(start)) return [];
  if (!recurrence?.enabled || !recurrence.frequency) return [start].filter(isInRange);

  const first = toWallTime(start);
  const starts: number[] = [];
  for (const wallTime of recurringWallTimes(recurrence, first)) {
    // An instant is at most an hour before its wall time, so most need no time zone conversion.
    if (wallTime - HOUR_MS > toMs) break;
    if (wallTime >= fromMs) starts.push(wallTime === first ? start : fromWallTime(wallTime));
  }
  return starts.filter(isInRange);
}
