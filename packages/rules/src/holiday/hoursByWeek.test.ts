/*
 * Checks how a pay period's hours are shared among its Sunday-to-Saturday weeks, and which splits
 * sent back by a client are refused. The suggested split for June 2025 is also the starting point
 * of the validation cases, which change one thing at a time. Hours are in hundredths, so 16,000 is
 * 160 hours.
 */
import { describe, expect, test } from "vitest";
import { MONDAY_TO_FRIDAY, workingDaysBetween } from "../calendar/workingDays.ts";
import { hoursByWeekProblem, weeksOfPeriod } from "./hoursByWeek.ts";

describe("the hours of a period by its weeks", () => {
  // June 2025 begins on a Sunday and has 21 weekdays: four weeks of 5 and a last one of 1.
  const june = { start: "2025-06-01", end: "2025-06-30", hoursCenti: 16_000 };
  const august = { start: "2025-08-01", end: "2025-08-31", hoursCenti: 16_000 };
  const sunday = { start: "2025-06-01", end: "2025-06-01", hoursCenti: 750 };
  const secondWeekOff = new Set([
    "2025-06-09",
    "2025-06-10",
    "2025-06-11",
    "2025-06-12",
    "2025-06-13",
  ]);

  // With all working days skipped nothing is left to share by, so the split falls back to the
  // plain pattern and equals the first case.
  const allOfJune = new Set(workingDaysBetween(june.start, june.end, MONDAY_TO_FRIDAY));

  // Shares are rounded down and the remainder is added once. In June 16,000 × 5 / 21 gives 3,809,
  // and the last week's 761 takes the missing 3 to make 764. August ends on a Sunday, so its
  // remainder goes to the week before.
  test.each([
    ["the last week takes the rest", june, [3_809, 3_809, 3_809, 3_809, 764]],
    ["or the latest with a working day", august, [761, 3_809, 3_809, 3_809, 3_812, 0]],
    ["no hours", { ...june, hoursCenti: 0 }, [0, 0, 0, 0, 0]],
    ["no working day", { ...june, pattern: [] }, [0, 0, 0, 0, 16_000]],
    ["a week of holiday", { ...june, skipDays: secondWeekOff }, [5_000, 0, 5_000, 5_000, 1_000]],
    ["a month of leave", { ...june, skipDays: allOfJune }, [3_809, 3_809, 3_809, 3_809, 764]],
    ["one day", sunday, [750]],
    ["no period", { ...june, end: "2025-05-31" }, []],
    ["no date", { ...june, start: "2025-06-31" }, []],
  ])("%s", (_name, period, hours) => {
    expect(weeksOfPeriod(period).map(({ centi }) => centi)).toEqual(hours);
  });

  test("weeks end on Saturdays and with the period", () => {
    // Seven working days share the hours: 2,285 + 11,428 + 2,285 is 15,998, and the last week
    // takes the other 2.
    expect(weeksOfPeriod({ ...june, start: "2025-06-20" })).toEqual([
      { start: "2025-06-20", end: "2025-06-21", centi: 2_285, workDays: 1 },
      { start: "2025-06-22", end: "2025-06-28", centi: 11_428, workDays: 5 },
      { start: "2025-06-29", end: "2025-06-30", centi: 2_287, workDays: 1 },
    ]);
  });

  // Drops workDays, which the validation doesn't look at.
  const weeks = weeksOfPeriod(june).map(({ start, end, centi }) => ({ start, end, centi }));
  const changed = (centi: unknown) => [{ ...weeks[0], centi }, ...weeks.slice(1)];
  // The order of the checks decides the code: number of weeks, their dates, the value of each
  // week, then the sum. Six entries pass the limit but don't match June's five weeks, while the
  // doubled list has ten and fails at once. Numbers and null spread to empty objects, so they fail
  // on dates.
  test.each([
    ["the suggestion", weeks, null],
    ["a hundredth more", changed(3_810), "HOURS_BY_WEEK_SUM"],
    ["half a hundredth", changed(3_809.5), "HOURS_BY_WEEK_INVALID"],
    ["less than nothing", changed(-1), "HOURS_BY_WEEK_INVALID"],
    ["more than a week has", changed(16_801), "HOURS_BY_WEEK_INVALID"],
    ["the hours as text", changed("3809"), null],
    ["an empty text", changed(""), "HOURS_BY_WEEK_INVALID"],
    ["a sixth week", [...weeks, weeks[0]], "HOURS_BY_WEEK_WEEKS"],
    ["another order", weeks.toReversed(), "HOURS_BY_WEEK_WEEKS"],
    ["no records", [1, 2, 3, 4, null], "HOURS_BY_WEEK_WEEKS"],
    ["seven weeks", [...weeks, ...weeks], "HOURS_BY_WEEK_INVALID"],
    ["an empty list", [], "HOURS_BY_WEEK_INVALID"],
    ["no list", null, "HOURS_BY_WEEK_INVALID"],
  ])("%s of a row: %s", (_name, sent, problem) => {
    expect(hoursByWeekProblem({ ...june, weeks: sent })).toBe(problem);
  });
});
