/**
 * London's wall clock. A "wall time" here is an epoch number whose UTC fields read what London's clocks show,
 * so calendar arithmetic on it is not affected by the clock changes.
 */
import type { Day } from "@quorvex/contracts/payPeriod";

export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;

const LONDON_HOUR = new Intl.DateTimeFormat("en-GB", {
  timeZone: "Europe/London",
  hour: "numeric",
  hourCycle: "h23",
});

/** How far London is ahead of UTC: 0 in winter, an hour in summer. */
function offsetMs(instant: number): number {
  const hour = LONDON_HOUR.formatToParts(instant).find(({ type }) => type === "hour")?.value;
  const hours = Number(hour) - new Date(instant).getUTCHours();
  return ((hours + 24) % 24) * HOUR_MS;
}

export function toWallTime(instant: number): number {
  return instant + offsetMs(instant);
}

/** A time that the spring change skips comes an hour later; one that occurs twice is the later one. */
export function fromWallTime(wallTime: number): number {
  return wallTime - offsetMs(wallTime - offsetMs(wallTime));
}

export function londonDay(instant: number): { ymd: Day; hour: number } {
  const wall = new Date(toWallTime(instant));
  return { ymd: wall.toISOString().slice(0, 10), hour: wall.getUTCHours() };
}

/** The instant at which London's clocks show this time on this day. */
export function londonTime(ymd: Day, hour: number, minute = 0): number {
  return fromWallTime(Date.parse(ymd) + hour * HOUR_MS + minute * MINUTE_MS);
}

/** NaN for a date that is missing or doesn't parse. */
export function epochMs(date: Date | string | null | undefined): number {
  return date ? new Date(date).getTime() : Number.NaN;
}
