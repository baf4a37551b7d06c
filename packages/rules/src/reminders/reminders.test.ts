/*
 * Checks alert times and event occurrences against fixed instants. The current time is passed in
 * as an argument, so no clock has to be faked. Inputs and expectations are in UTC while the rules
 * follow London's calendar, which is why many cases sit near midnight or a clock change. `ms` and
 * `shown` convert between epoch numbers and the readable times in the tables.
 */
import type { Recurrence } from "@quorvex/contracts/calendarEvent";
import { expect, test } from "vitest";
import { isEventFire, nextEventFire, nextTaskFire, type RemindedTask } from "./reminderNext.ts";
import { computeReminderSchedule, eventOccurrences } from "./reminderSchedule.ts";

/** Times are UTC, written as "YYYY-MM-DD hh:mm". */
const ms = (text: string) => Date.parse(`${text.replace(" ", "T")}Z`);
const shown = (time: number) => new Date(time).toISOString().slice(0, 16).replace("T", " ");

// A repeat of 0 counts as one alert, at the start of the window. "constructor" is not an own key
// of `OFFSETS`, so its window is 0 and the single alert falls on the target, whatever the repeat.
test.each([
  ["2h", 3, ["10:00", "10:40", "11:20"]],
  ["15m", 0, ["11:45"]],
  ["constructor", 5, ["12:00"]],
])("a note for 12:00 with window %s and repeat %i alerts at %j", (offset, repeat, expected) => {
  const times = computeReminderSchedule("2026-11-20T12:00:00Z", offset, repeat);
  expect(times.map((time) => shown(time).slice(11))).toEqual(expected);
});

// prettier-ignore
const OCCURRENCES: [string, start: string, Partial<Recurrence>, from: string, to: string, string[]][] = [
  ["a one-off event", "2026-11-02 09:00", { enabled: false }, "2026-11-01", "2026-11-30", ["2026-11-02 09:00"]],
  ["keeps 09:00 London when the clocks go back", "2026-10-19 08:00", { frequency: "weekly" }, "2026-10-01", "2026-10-27", ["2026-10-19 08:00", "2026-10-26 09:00"]],
  ["skips weekdays before the start", "2026-11-04 09:00", { frequency: "weekly", interval: 2, daysOfWeek: [2, 0] }, "2026-11-01", "2026-11-19", ["2026-11-04 09:00", "2026-11-16 09:00", "2026-11-18 09:00"]],
  ["00:30 on a summer Monday stays on Monday", "2026-06-07 23:30", { frequency: "weekly", daysOfWeek: [0] }, "2026-06-01", "2026-06-16", ["2026-06-07 23:30", "2026-06-14 23:30"]],
  ["00:30 on a summer 1st stays on the 1st", "2026-08-31 23:30", { frequency: "monthly" }, "2026-09-02", "2026-11-02", ["2026-09-30 23:30", "2026-11-01 00:30"]],
  ["the 31st in shorter months", "2026-01-31 09:00", { frequency: "monthly" }, "2026-02-01", "2026-04-01", ["2026-02-28 09:00", "2026-03-31 08:00"]],
  ["29 February", "2028-02-29 09:00", { frequency: "yearly" }, "2028-03-01", "2029-12-01", ["2029-03-01 09:00"]],
  ["counts occurrences before the range", "2026-11-01 09:00", { frequency: "daily", endType: "afterCount", count: 3 }, "2026-11-03", "2026-12-01", ["2026-11-03 09:00"]],
  ["includes the whole last day", "2026-11-01 23:30", { frequency: "daily", endType: "onDate", endDate: "2026-11-02" }, "2026-11-02", "2026-12-01", ["2026-11-02 23:30"]],
  ["starts in the hour that occurs twice", "2026-10-25 00:30", { frequency: "daily" }, "2026-10-25", "2026-10-27", ["2026-10-25 00:30", "2026-10-26 01:30"]],
  ["an interval beyond the calendar", "2026-11-01 09:00", { frequency: "yearly", interval: 1e9 }, "2026-11-02", "2027-12-01", []],
];

// Weekdays count from Monday as 0. In the fortnightly row the start is Wednesday 4 November, so
// Monday 2 November is skipped and the next period gives the 16th and 18th. The huge interval
// produces NaN, which ends the generator.
test.each(OCCURRENCES)("occurrences: %s", (_name, start, rule, from, to, expected) => {
  // The row's rule is spread last, so `enabled: false` in the one-off row overrides the default.
  const event = { startDate: new Date(ms(start)), recurrence: { enabled: true, ...rule } };
  // The range's dates parse as midnight UTC, so an occurrence later on the `to` day falls outside
  // it.
  expect(eventOccurrences(event, Date.parse(from), Date.parse(to)).map(shown)).toEqual(expected);
});

test("an event set in winter alerts at the same London time in summer", () => {
  const event = {
    _id: "E",
    startDate: "2026-01-05T09:00:00Z",
    recurrence: { enabled: true, frequency: "weekly" },
    reminder: { enabled: true, offsetMinutes: 15 },
  } as const;
  const [at, occ] = [ms("2026-06-01 07:45"), ms("2026-06-01 08:00")];
  // The search starts strictly after the given time: one millisecond before the alert finds it,
  // while the alert's own time gives the following week.
  expect(nextEventFire(event, at - 1)).toEqual({
    at,
    occ,
    key: "event:E:2026-06-01T08:00:00.000Z",
  });
  expect(nextEventFire(event, at)?.occ).toBe(ms("2026-06-08 08:00"));
  // `isEventFire` accepts only the exact alert time. For a time one minute early it looks for a
  // start at 07:59 UTC, and there is none.
  expect([isEventFire(event, occ, at), isEventFire(event, occ, at - 60_000)]).toEqual([
    true,
    false,
  ]);
});

/** Due on Wednesday 10 June in London, which is still Tuesday in UTC. */
const TASK: RemindedTask = {
  _id: "T",
  status: "todo",
  dueDate: "2026-06-09T23:00:00Z",
  assignee: { userId: "U" },
};

// prettier-ignore
test.each([
  ["2026-06-01 00:00", {}, {}, "taskDueTomorrow 2026-06-09 08:00"],
  ["2026-06-09 12:00", {}, {}, "taskDueTomorrow 2026-06-09 12:00"],
  ["2026-06-09 12:00", {}, { firedKind: "taskDueTomorrow" }, "taskOverdue 2026-06-11 08:00"],
  ["2026-06-09 12:00", {}, { futureOnly: true }, "taskOverdue 2026-06-11 08:00"],
  ["2026-06-09 23:00", {}, {}, "taskOverdue 2026-06-11 08:00"],
  ["2026-06-17 22:59", {}, {}, "taskOverdue 2026-06-17 22:59"],
  ["2026-06-17 23:00", {}, {}, null],
  ["2026-06-12 12:00", {}, { firedKind: "taskOverdue" }, null],
  ["2026-06-01 00:00", { status: "done" }, {}, null],
  ["2026-06-01 00:00", { assignee: null }, {}, null],
] as const)("at %s a task with %j and %j next alerts %s", (now, changes, options, expected) => {
  // The first window runs from 9 June 08:00 to 23:00 UTC, which is midnight in London; the second
  // from 11 June 08:00 to 17 June 23:00, eight days after the due time. Ends are exclusive, so
  // 22:59 still alerts and 23:00 doesn't. Inside an open window the alert time is now, unless
  // `futureOnly` skips that window.
  const fire = nextTaskFire({ ...TASK, ...changes }, ms(now), options);
  // `fire &&` passes null through, so rows without an alert compare with null itself.
  expect(fire && `${fire.kind} ${shown(fire.at)}`).toBe(expected);
});
