/** The calendar's arithmetic. It steps by calendar day, so a change of summer time moves nothing. */
import type { EventView } from "@quorvex/contracts/calendarEvent";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { LOCALES } from "../../shared/formats/dates.ts";
import { clockTime, localDay, localInstant, localMinutes } from "../../shared/formats/localTime.ts";
import type { Language } from "../../shared/i18n/dictionary.ts";

export const VIEWS = ["month", "week", "day"] as const;
export type View = (typeof VIEWS)[number];

export const MINUTES_A_DAY = 24 * 60;

type Timed = Pick<EventView, "_id" | "startDate">;

const run = (first: Day, length: number): Day[] =>
  Array.from({ length }, (_, index) => addDays(first, index));

/** Monday is 0. */
export const weekdayOf = (day: Day): number => (new Date(day).getUTCDay() + 6) % 7;

const weekOf = (day: Day): Day[] => run(addDays(day, -weekdayOf(day)), 7);

function daysInMonth(day: Day): number {
  return new Date(Date.UTC(Number(day.slice(0, 4)), Number(day.slice(5, 7)), 0)).getUTCDate();
}

/** A month is shown in whole weeks. */
export function visibleDays(view: View, day: Day): Day[] {
  if (view !== "month") return view === "week" ? weekOf(day) : [day];
  const first = `${day.slice(0, 8)}01`;
  const lead = weekdayOf(first);
  return run(addDays(first, -lead), Math.ceil((lead + daysInMonth(day)) / 7) * 7);
}

export function rangeOf(days: readonly Day[]): { from: string; to: string } {
  const end = localInstant(days.at(-1) ?? "", "23:59:59.999");
  return { from: localInstant(days[0] ?? "", "00:00").toISOString(), to: end.toISOString() };
}

/** A month step always reaches the adjacent month: from 31 January it gives the last day of February. */
export function step(view: View, day: Day, direction: 1 | -1): Day {
  if (view !== "month") return addDays(day, direction * (view === "week" ? 7 : 1));
  const inMonth = addDays(`${day.slice(0, 8)}15`, direction * 30);
  const date = Math.min(Number(day.slice(8)), daysInMonth(inMonth));
  return inMonth.slice(0, 8) + String(date).padStart(2, "0");
}

export function weekTitle(day: Day, language: Language): string {
  const monday = addDays(day, -weekdayOf(day));
  const sunday = addDays(monday, 6);
  const monthName = new Intl.DateTimeFormat(LOCALES[language], { month: "long", timeZone: "UTC" });
  const dateOf = (one: Day): number => Number(one.slice(8));
  const withMonth = (one: Day): string => `${dateOf(one)} ${monthName.format(new Date(one))}`;
  const start = monday.slice(0, 7) === sunday.slice(0, 7) ? dateOf(monday) : withMonth(monday);
  return `${start} - ${withMonth(sunday)} ${sunday.slice(0, 4)}`;
}

function inOrder(a: Timed, b: Timed): number {
  return a.startDate.localeCompare(b.startDate) || a._id.localeCompare(b._id);
}

/** One pass over the events, for the many cells of a month. */
export function eventsByDay<Event extends Timed>(events: readonly Event[]): Map<Day, Event[]> {
  const days = new Map<Day, Event[]>();
  for (const event of events.toSorted(inOrder)) {
    const day = localDay(event.startDate);
    const ofDay = days.get(day);
    if (ofDay) ofDay.push(event);
    else days.set(day, [event]);
  }
  return days;
}

export function eventsOn<Event extends Timed>(events: readonly Event[], day: Day): Event[] {
  return events.filter(({ startDate }) => localDay(startDate) === day).toSorted(inOrder);
}

/** The events by the minute of their row: the nearest one, and never past the day's last. */
export function eventsByRow<Event extends Timed>(
  events: readonly Event[],
  intervalMinutes: number,
): Map<number, Event[]> {
  const rows = new Map<number, Event[]>();
  for (const event of events) {
    const nearest = Math.round(localMinutes(event.startDate) / intervalMinutes) * intervalMinutes;
    const row = Math.min(nearest, MINUTES_A_DAY - intervalMinutes);
    rows.set(row, [...(rows.get(row) ?? []), event]);
  }
  return rows;
}

/** Minutes beyond the day's end run into the next day. */
export function instantAt(day: Day, minutes: number): Date {
  return localInstant(
    addDays(day, Math.floor(minutes / MINUTES_A_DAY)),
    clockTime(minutes % MINUTES_A_DAY),
  );
}
