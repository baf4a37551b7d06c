/*
 * Pins the calendar's day arithmetic at its edges: short months, year ends, the clock change and
 * the last row of a day.
 */
import { expect, test } from "vitest";
import { eventsByRow, instantAt, rangeOf, step, visibleDays, weekTitle } from "./layout.ts";

test.each([
  ["month", "2027-01-31", 1, "2027-02-28"],
  ["month", "2027-03-31", -1, "2027-02-28"],
  ["month", "2026-12-01", 1, "2027-01-01"],
  ["week", "2026-10-25", 1, "2026-11-01"],
  ["day", "2026-10-25", 1, "2026-10-26"],
] as const)("the %s view steps from %s by %i to %s", (view, day, direction, expected) => {
  expect(step(view, day, direction)).toBe(expected);
});

test.each([
  ["2026-10-28", "26 October - 1 November 2026"],
  ["2026-10-11", "5 - 11 October 2026"],
  ["2026-01-01", "29 December - 4 January 2026"],
])("the week of %s is %s", (day, title) => {
  expect(weekTitle(day, "en")).toBe(title);
});

test("a month's range covers its whole weeks, across the end of summer time", () => {
  // 1 October 2026 is a Thursday, so the grid runs from Monday 28 September to Sunday 1 November.
  // The expected instants need a local time one hour ahead of UTC in summer and equal to it in
  // winter.
  expect(rangeOf(visibleDays("month", "2026-10-14"))).toEqual({
    from: "2026-09-27T23:00:00.000Z",
    to: "2026-11-01T23:59:59.999Z",
  });
});

test("events go to the nearest row, share it, and stay within their day", () => {
  const events = ["10:45", "11:00", "12:20", "23:45"].map((_id) => ({
    _id,
    startDate: `2026-12-01T${_id}:00Z`,
  }));
  // With 120-minute rows, 11:00 is 5.5 rows and rounds up to 12:00; 23:45 rounds to 24:00 and is
  // held at 22:00.
  const rows = [...eventsByRow(events, 120)].map(([row, inRow]) => [row / 60, inRow.length]);
  expect(rows).toEqual([
    [10, 1],
    [12, 2],
    [22, 1],
  ]);
});

test("half an hour after 23:45 is on the next day", () => {
  expect(instantAt("2026-12-31", 23 * 60 + 75).toISOString()).toBe("2027-01-01T00:15:00.000Z");
});
