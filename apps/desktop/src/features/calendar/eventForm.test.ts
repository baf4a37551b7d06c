/*
 * Checks when the event form reports that no alert is left, against a clock fixed at noon on 26
 * October 2026.
 */
import type { EventView } from "@quorvex/contracts/calendarEvent";
import { expect, test } from "vitest";
import { type EventForm, formOf, hasNoAlertLeft } from "./eventForm.ts";

/**
 * Months count from 0, so 9 is October. The time is local, like the form's day and time fields.
 */
const at = (day: number, hour: number, minute = 0) => new Date(2026, 9, day, hour, minute);
const NOW = at(26, 12).getTime();

function stored(start: Date, weekly = false): EventView {
  const event = {
    title: "Call",
    startDate: start.toISOString(),
    attendees: [],
    reminder: { enabled: true, offsetMinutes: 15 },
    recurrence: { enabled: weekly, frequency: "weekly" },
  };
  return event as Partial<EventView> as EventView;
}

// A 12:10 start less the default 15 minutes is 11:55, already past at noon, hence true. The weekly
// event of the 20th comes round again on the 27th, so its alert is still ahead.
test.each<[string, EventView | Date, Partial<EventForm>, boolean]>([
  ["a new event starts before its alert could ring", at(26, 12, 10), {}, true],
  ["a past event is written down", at(20, 9), {}, false],
  ["a reminder is chosen for a past event", at(20, 9), { reminder: "60" }, true],
  ["only the title of a past event changes", stored(at(20, 9)), { title: "Visit" }, false],
  [
    "an event moves to a time that is too near",
    stored(at(20, 9)),
    { day: "2026-10-26", time: "12:05" },
    true,
  ],
  ["an old event goes on every week", stored(at(20, 9), true), { reminder: "60" }, false],
  ["the reminder is switched off", stored(at(20, 9)), { reminder: "none" }, false],
])("no alert is left: %s", (_case, target, values, expected) => {
  const event = target instanceof Date ? undefined : target;
  const opening = formOf(target);
  expect(hasNoAlertLeft({ ...opening, ...values }, opening, event, NOW)).toBe(expected);
});
