/*
 * Feeds malformed request values to the sanitizers of recurrence, reminders and attendees, and
 * pins down what is stored instead. The tables pair each input with its outcome, so a changed
 * default or bound shows up as a failing row.
 */
import { expect, test } from "vitest";
import { sanitizeAttendees, sanitizeRecurrence, sanitizeReminder } from "./eventInput.ts";

/**
 * What an enabled recurrence becomes when nothing else usable is sent. Each row below lists only
 * its differences from this.
 */
const WEEKLY = {
  enabled: true,
  frequency: "weekly",
  interval: 1,
  daysOfWeek: [],
  endType: "never",
};

// Weekdays keep the order sent, and the text "2" is dropped because it isn't converted. An object
// with numbered keys is read in the order of those keys, so 2 comes before 10.
test.each([
  [{}, {}],
  [{ frequency: "hourly", interval: 0, endType: "soon" }, {}],
  [{ interval: "many", dayOfMonth: 0, count: 3, endDate: "2027-01-01" }, {}],
  [
    { interval: "2.9", dayOfMonth: 40 },
    { interval: 2, dayOfMonth: 31 },
  ],
  [{ daysOfWeek: [7, -1, "2", 3, 1.5, 0, 3] }, { daysOfWeek: [3, 0] }],
  [{ daysOfWeek: { 10: 6, 2: 4, length: 1 } }, { daysOfWeek: [4, 6] }],
  [
    { endType: "afterCount", count: -2 },
    { endType: "afterCount", count: 1 },
  ],
  [
    { endType: "onDate", endDate: "2027-01-01", count: 3 },
    { endType: "onDate", endDate: new Date("2027-01-01") },
  ],
])("the recurrence %j", (sent, stored) => {
  // The strict comparison also fails on a key that is present but undefined: unused fields have to
  // be left out.
  expect(sanitizeRecurrence({ enabled: true, ...sent })).toStrictEqual({ ...WEEKLY, ...stored });
});

// Unreadable offsets fall back to 15, whereas 0 is a valid offset and a negative one is raised to
// it.
test.each([
  [undefined, 15],
  ["soon", 15],
  [0, 0],
  [-30, 0],
  ["45", 45],
])("a reminder's offset of %j is %d minutes", (offsetMinutes, stored) => {
  expect(sanitizeReminder({ enabled: true, offsetMinutes, notified: true })).toEqual({
    enabled: true,
    offsetMinutes: stored,
    notified: false,
  });
});

test("attendees keep their order, and an entry without a name is dropped", () => {
  const sent = [
    " Jo ",
    " ",
    null,
    7,
    { email: "a@b.c" },
    { userName: " Al " },
    { userName: "Bo", userId: "1" },
  ];
  expect(sanitizeAttendees(sent)).toEqual([
    { userName: "Jo" },
    { userId: null, userType: "external", userName: "Al", email: null },
    { userId: "1", userType: "team", userName: "Bo", email: null },
  ]);
});
