import { describe, expect, test } from "vitest";
import { checkPeriod, suggestPeriod } from "./importPeriod.ts";

describe("the proposed period", () => {
  test.each([
    ["W1", "2026-10-26", 0, [], "2026-10-26", "2026-11-01", "tax"],
    ["W1", "2026-10-26", 1, [], "2026-10-19", "2026-10-25", "taxPrevious"],
    ["W1", "2026-10-26", 0, ["2026-10-25", "2026-10-19"], "2026-10-19", "2026-10-25", "file"],
    ["M1", "2026-10-31", 0, [], "2026-10-06", "2026-11-05", "tax"],
    ["M1", "2026-10-31", 0, ["2026-10-01", "2026-10-31"], "2026-10-01", "2026-10-31", "file"],
    ["M1", "2026-10-31", 0, ["2026-10-15", "2026-11-14"], "2026-10-15", "2026-11-14", "file"],
    // The dates span more than one period, so only the user can say which one is meant.
    ["M1", "2026-10-31", 0, ["2026-10-01", "2026-11-20"], "2026-10-06", "2026-11-05", "tax"],
    // One day of the week before doesn't hide whose week it is.
    [
      "W1",
      "2026-10-30",
      0,
      ["2026-10-17", "2026-10-19", "2026-10-25"],
      "2026-10-19",
      "2026-10-25",
      "file",
    ],
    // Whole days of a month would be left out.
    [
      "M1",
      "2026-10-30",
      0,
      ["2026-08-31", "2026-09-10", "2026-09-30"],
      "2026-10-06",
      "2026-11-05",
      "tax",
    ],
    // The last week of a tax year may have one day.
    ["W1", "2027-04-05", 0, [], "2027-04-05", "2027-04-05", "tax"],
    ["W1", "2027-04-05", 0, ["2027-04-05"], "2027-04-05", "2027-04-11", "file"],
  ] as const)("%s paid on %s, arrears %i, %j", (freq, payDate, arrears, fileDates, ...period) => {
    const [start, end, source] = period;
    expect(suggestPeriod({ payDate, freq, arrears, fileDates })).toEqual({ start, end, source });
  });

  test.each([
    ["W1", ["2026-10-25"], "2026-10-19", "2026-10-25"],
    ["W2", ["2026-10-25", "2026-10-18"], "2026-10-12", "2026-10-25"],
    ["M1", ["2026-10-04", "2026-10-25"], "2026-10-01", "2026-10-31"],
  ] as const)("%s with weeks that end on %j", (freq, fileDates, start, end) => {
    const query = { payDate: "2026-10-30", freq, fileDates, areWeekEnds: true };
    expect(suggestPeriod(query)).toEqual({ start, end, source: "file" });
  });

  test("is none for a payment without a schedule or a day", () => {
    expect(suggestPeriod({ payDate: "2026-10-31", freq: "IR" })).toBeNull();
    expect(suggestPeriod({ payDate: "31/10/2026", freq: "M1" })).toBeNull();
  });
});

test.each([
  ["M1", "2026-01-15", "2026-02-14", null],
  ["M1", "2026-01-15", "2026-02-15", "PERIOD_LENGTH"],
  ["M1", "2026-01-31", "2026-02-27", null],
  ["M1", "2026-01-31", "2026-02-28", null],
  ["M1", "2026-03-31", "2026-04-29", null],
  ["M1", "2026-03-31", "2026-04-30", null],
  ["M3", "2026-04-06", "2026-07-05", null],
  ["W2", "2026-10-19", "2026-10-25", "PERIOD_LENGTH"],
  ["W1", "2026-10-25", "2026-10-19", "PERIOD_INVALID"],
  ["W1", "2026-02-30", "2026-03-08", "PERIOD_INVALID"],
  ["IR", "2026-10-19", "2026-10-25", "PERIOD_FREQ"],
])("%s from %s to %s: %s", (freq, start, end, problem) => {
  expect(checkPeriod({ start, end, freq })).toBe(problem);
});
