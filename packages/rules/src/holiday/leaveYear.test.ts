/*
 * Checks the chain from a company's holiday year setting to the leave year of a day, and the
 * entitlement figures that depend on such a year. The cases sit on the boundaries: last and first
 * days of a year, 29 February, the first year of employment and part years. The last test covers
 * the list of working days.
 */
import { describe, expect, test } from "vitest";
import { workingDaysBetween } from "../calendar/workingDays.ts";
import { entitlementInYear, firstYearAccrued, reg13Days, statutoryDays } from "./entitlement.ts";
import { leaveYearOf, yearStartSetting } from "./leaveYear.ts";

// Validity is judged in a leap year, so 29 February passes and 30 February doesn't. Numbers sent
// as text are read and extra keys are dropped. An array spreads to the keys 0 and 1, so it has no
// month.
test.each([
  [
    { month: 2, day: 29, updatedBy: "somebody" },
    { month: 2, day: 29 },
  ],
  [
    { month: "4", day: "1" },
    { month: 4, day: 1 },
  ],
  [{ month: 4, day: 31 }, null],
  [{ month: 2, day: 30 }, null],
  [{ month: 13, day: 1 }, null],
  [{ month: 4, day: 0 }, null],
  [{ month: 4.5, day: 1 }, null],
  [{ month: true, day: "" }, null],
  [[4, 1], null],
  [null, null],
])("the holiday year %j is %j", (setting, read) => {
  expect(yearStartSetting(setting)).toEqual(read);
});

describe("the leave year", () => {
  const april = { month: 4, day: 1 };
  // A valid company setting wins over the start date, and 31 April counts as no setting. A start
  // on 1 October 1998 itself still gives the October year; a day later gives the employee's own. A
  // year from 29 February starts on the 28th in common years, so the one that begins in 2027 ends
  // on 28 February 2028, the day before the 29th.
  test.each([
    ["2026-03-31", april, "2019-09-09", "company", "2025-04-01", "2026-03-31"],
    ["2026-04-01", april, null, "company", "2026-04-01", "2027-03-31"],
    ["2026-04-01", null, "1998-10-01", "october1998", "2025-10-01", "2026-09-30"],
    ["2026-10-01", { month: 4, day: 31 }, "1998-10-02", "startDate", "2025-10-02", "2026-10-01"],
    ["2026-02-27", null, "2016-02-29", "startDate", "2025-02-28", "2026-02-27"],
    ["2027-02-28", null, "2016-02-29", "startDate", "2027-02-28", "2028-02-28"],
    ["2028-02-29", null, "2016-02-29", "startDate", "2028-02-29", "2029-02-27"],
  ])(
    "of %s, from %j and the start %s, is by %s",
    (day, setting, employmentStart, basis, start, end) => {
      expect(leaveYearOf({ day, setting, employmentStart })).toEqual({ basis, start, end });
    },
  );

  // The first case has a valid day but neither a setting nor a start date; the others have a start
  // date but no valid day.
  test.each([
    ["2026-04-01", null],
    ["2026-02-30", "2020-01-01"],
    ["01/04/2026", "2020-01-01"],
    [null, "2020-01-01"],
  ])("of %s for somebody who started %s is unknown", (day, employmentStart) => {
    expect(leaveYearOf({ day, employmentStart })).toEqual({ basis: "unknown" });
  });
});

// The statutory days are 5.6 weeks and the second figure is 4 weeks, both with a ceiling of 28
// days: 4.5 days a week give 25.2 and 18. Input that isn't a number gives 0, not NaN.
test.each([
  [0, 0, 0],
  [1, 5.6, 4],
  [3, 16.8, 12],
  [4, 22.4, 16],
  [4.5, 25.2, 18],
  [5, 28, 20],
  [7, 28, 28],
  [9, 28, 28],
  [Number.NaN, 0, 0],
])("%s days a week give %s days a year, %s of them with extras", (perWeek, statutory, reg13) => {
  expect([statutoryDays(perWeek), reg13Days(perWeek)]).toEqual([statutory, reg13]);
});

describe("the first year of employment", () => {
  // A month counts from its first day, and a twelfth of the year's leave is rounded up to the next
  // half day. Two months of 28 days are 4.67, so 5; seven are 16.33, so 16.5.
  test.each([
    ["2025-01-15", 1, 2.5],
    ["2025-02-14", 1, 2.5],
    ["2025-02-15", 2, 5],
    ["2025-03-20", 3, 7],
    ["2025-07-15", 7, 16.5],
    ["2026-01-14", 12, 28],
  ])("by %s builds up the leave of %i months: %s days", (onDay, months, accruedDays) => {
    const accrued = firstYearAccrued({ employmentStart: "2025-01-15", onDay, annualDays: 28 });
    expect(accrued).toEqual({ yearEnd: "2026-01-14", months, accruedDays });
  });

  // A twelfth of 16.8 is 1.4, which becomes 1.5. On 29 March the second month has begun, and 2.8
  // becomes 3.
  test("counts a part of a day as half a day or a whole one", () => {
    const from = { employmentStart: "2024-02-29", annualDays: 16.8 };
    expect(firstYearAccrued({ ...from, onDay: "2024-03-01" })?.accruedDays).toBe(1.5);
    expect(firstYearAccrued({ ...from, onDay: "2024-03-29" })?.accruedDays).toBe(3);
    expect(firstYearAccrued({ ...from, onDay: "2025-02-27" })?.yearEnd).toBe("2025-02-27");
  });

  // Null on the first anniversary, before the start and without a start date. A start on 25
  // October 2001 gives null even for a day in its first weeks.
  test.each([
    ["2025-01-15", "2026-01-15"],
    ["2025-01-15", "2025-01-14"],
    ["2001-10-25", "2001-11-01"],
    [null, "2025-01-15"],
  ])("of a start on %s doesn't hold %s", (employmentStart, onDay) => {
    expect(firstYearAccrued({ employmentStart, onDay, annualDays: 28 })).toBeNull();
  });
});

// The share goes by calendar days, both ends included, to two decimals: 273 of 365 days up to 30
// September give 28 × 273 / 365 = 20.94, and 184 days from 1 July give 14.12.
test.each([
  ["all year", "2020-01-06", null, 28],
  ["up to a last day in it", "2020-01-06", "2026-09-30", 20.94],
  ["up to a last day after it", "2020-01-06", "2027-01-31", 28],
  ["from a first day in it", "2026-07-01", null, 14.12],
  ["not at all", "2020-01-06", "2025-12-31", 0],
] as const)(
  "the entitlement of somebody employed in a year: %s",
  (_case, startedOn, leavingDay, days) => {
    const employed = { annualDays: 28, startedOn, leavingDay };
    const leaveYear = { start: "2026-01-01", end: "2026-12-31" };
    expect(entitlementInYear({ ...employed, leaveYear })).toBe(days);
    // Without a known leave year there is nothing to share by, so the full 28 days stand.
    expect(entitlementInYear({ ...employed, leaveYear: {} })).toBe(28);
  },
);

// 10 April 2026 is a Friday, so the default pattern skips the weekend between the two days.
// Weekdays are numbered from Sunday as 0, which makes [0, 6] the weekend.
test("working days are those of the pattern, of 400 days at most", () => {
  expect(workingDaysBetween("2026-04-10", "2026-04-13")).toEqual(["2026-04-10", "2026-04-13"]);
  expect(workingDaysBetween("2026-04-10", "2026-04-13", [0, 6])).toEqual([
    "2026-04-11",
    "2026-04-12",
  ]);
  expect(workingDaysBetween("2026-04-13", "2026-04-10")).toEqual([]);
  expect(workingDaysBetween("2026-04-10", "2026-04-13", [])).toEqual([]);
  // The range is over four years long, so the list stops at its limit and doesn't reach the end
  // date.
  expect(workingDaysBetween("2026-01-01", "2030-01-01", [0, 1, 2, 3, 4, 5, 6])).toHaveLength(400);
});
