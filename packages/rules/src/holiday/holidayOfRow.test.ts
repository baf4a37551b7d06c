/*
 * Checks how the holiday sent with a pay-run row becomes the stored one. Each case passes a raw
 * holiday to `holidayOfRow`, alone or with the pay or imported lines of its row, and compares the
 * value or the refusal code. Most refused cases spread `week` and spoil one field, so that one
 * check alone can give the code.
 */
import { describe, expect, test } from "vitest";
import { holidayOfRow } from "./holidayOfRow.ts";

const week = { from: "2026-04-13", to: "2026-04-17", days: 5 };

test("a holiday stores the paid and suggested amounts, and drops unknown fields", () => {
  const raw = {
    ...week,
    plannedTo: "2026-04-24",
    hours: "37.5",
    calculated: 457.88,
    method: "weekly52",
    hourly: 12.21,
    floor: "nmw",
    weeksUsed: 51.6,
    salaryShare: "",
    mode: "dates",
    leaveYearStart: "2026-04-01",
  };
  // `weeksUsed` is rounded from 51.6 to 52, and the empty `salaryShare` counts as absent, so its
  // key is left out.
  const value = {
    ...week,
    plannedTo: "2026-04-24",
    hours: 37.5,
    amount: 457.88,
    calculated: 457.88,
    overridden: false,
    method: "weekly52",
    hourly: 12.21,
    floor: "nmw",
    weeksUsed: 52,
    source: "manual",
  };
  expect(holidayOfRow({ raw, holidayPay: 457.88 })).toEqual({ value });
  expect(holidayOfRow({ raw, holidayPay: 460 })).toEqual({
    value: { ...value, amount: 460, overridden: true },
  });
});

test("a salary that continues is kept with its share", () => {
  // Without `holidayPay` the amount is 0, which equals the calculated 0, so nothing is overridden.
  const raw = { days: 3, method: "salaryContinues", salaryShare: 300, calculated: 0 };
  expect(holidayOfRow({ raw })).toMatchObject({
    value: { amount: 0, overridden: false, salaryShare: 300, hours: null },
  });
});

test("a client can't say that its holiday came from a file, nor make up a floor", () => {
  const raw = { days: 1, method: "import", floor: "other" };
  expect(holidayOfRow({ raw, holidayPay: "x" })).toMatchObject({
    value: { method: "manual", floor: null, source: "manual", amount: 0 },
  });
});

test("without a holiday on the row, the holiday hours of its lines make one", () => {
  const holiday = { kind: "holiday", hours: 7.5, rate: 12.5, amount: 93.75 };
  const rolledUp = { kind: "rolledUpHoliday", amount: 41.64 };
  // Only the line of kind "holiday" counts: 93.75 is stored, not the row's 135.39, which includes
  // 41.64 rolled up.
  expect(holidayOfRow({ raw: null, holidayPay: 135.39, hourLines: [holiday, rolledUp] })).toEqual({
    value: {
      days: null,
      hours: 7.5,
      amount: 93.75,
      calculated: null,
      overridden: false,
      method: "import",
      source: "import",
    },
  });
  expect(holidayOfRow({ raw: undefined, hourLines: [rolledUp] })).toEqual({ value: null });
});

describe("a holiday is refused", () => {
  // The limits are passed by one step: 366 days after 13 April 2026 is 14 April 2027, so the 15th
  // is refused. 52.4 weeks fail because the range is checked before rounding.
  test.each([
    ["HOLIDAY_INVALID", "two weeks"],
    ["HOLIDAY_INVALID", [week]],
    ["HOLIDAY_DATES", { ...week, to: "" }],
    ["HOLIDAY_DATES", { ...week, to: "2026-04-12" }],
    ["HOLIDAY_DATES", { ...week, to: "2027-04-15" }],
    ["HOLIDAY_DATES", { ...week, from: "2026-02-30" }],
    ["HOLIDAY_DATES", { ...week, plannedTo: "2026-04-17" }],
    ["HOLIDAY_DATES", { ...week, plannedTo: "2027-04-19" }],
    ["HOLIDAY_DATES", { days: 5, plannedTo: "2026-04-24" }],
    ["HOLIDAY_NUMBERS", { ...week, days: 366.01 }],
    ["HOLIDAY_NUMBERS", { ...week, hours: -1 }],
    ["HOLIDAY_NUMBERS", { ...week, weeksUsed: 52.4 }],
    ["HOLIDAY_NUMBERS", { ...week, hourly: "12,21" }],
    ["HOLIDAY_EMPTY", { ...week, days: 0, hours: null }],
  ])("%s: %j", (error, raw) => {
    expect(holidayOfRow({ raw })).toEqual({ error });
  });

  test("but not at the maximum lengths", () => {
    const longest = { ...week, to: "2027-04-14", plannedTo: "2028-04-14", days: 366, hours: 8_784 };
    expect(holidayOfRow({ raw: longest })).toMatchObject({ value: longest });
  });
});
