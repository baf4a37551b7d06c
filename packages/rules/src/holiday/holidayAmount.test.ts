/*
 * Checks the pricing of one holiday by its hours or days, the conversion between the two, and the
 * share of a period's salary that falls on holiday. The pricing tables run from plain hourly rates
 * and their minimums, through extras paid on top of a salary, to holidays split between two rates.
 * Facts are in pounds, results in whole pence. Many cases use `toMatchObject`, so figures that a
 * row leaves out aren't checked.
 */
import { describe, expect, test } from "vitest";
import {
  daysFromHours,
  holidayAmount,
  type HolidayPrice,
  type HolidayPriceFacts,
  type HolidayToPrice,
  hoursFromDays,
} from "./holidayAmount.ts";
import { salaryHolidayShare } from "./salaryShare.ts";

// In the first row the record rate of 1,200 beats the average of 1,180, and then the minimum of
// 1,221 beats both, so the floor is "nmw". 7.5 hours at 1,221 come to 9,157.5, rounded to 9,158. A
// record rate counts as a floor only when it replaces a lower average; without an average it is
// simply the rate, and the floor stays null. "recordRate" ignores `holidayHourly` even when it is
// given. With no rate at all the amount is 0, but more hours wouldn't help, so `needHours` stays
// false.
describe("the hourly rate of a holiday", () => {
  const minimum = { nmwHourly: 12.21 };
  test.each<[HolidayPriceFacts, Partial<HolidayPrice>]>([
    [
      { method: "weekly52", holidayHourly: 11.8, recordHourly: 12, ...minimum },
      { ratePence: 1_221, floor: "nmw", amountPence: 9_158 },
    ],
    [
      { method: "weekly52", holidayHourly: 11.8, recordHourly: 12.5, ...minimum },
      { ratePence: 1_250, floor: "record", amountPence: 9_375 },
    ],
    [
      { method: "monthly52", holidayHourly: 13.4, recordHourly: 12.5, ...minimum },
      { ratePence: 1_340, floor: null, amountPence: 10_050 },
    ],
    [
      { method: "monthly52", recordHourly: 12.5, ...minimum },
      { ratePence: 1_250, floor: null },
    ],
    [
      { method: "monthly52", recordHourly: 12, ...minimum },
      { ratePence: 1_221, floor: "nmw" },
    ],
    [
      { method: "recordRate", holidayHourly: 11, recordHourly: 12.5, ...minimum },
      { ratePence: 1_250, floor: null },
    ],
    [
      { method: "recordRate", recordHourly: 0, ...minimum },
      { ratePence: 1_221, floor: "nmw" },
    ],
    [
      { method: "recordRate", nmwHourly: null },
      { ratePence: null, floor: null, amountPence: 0, needHours: false },
    ],
  ])("from %j is %j", (info, price) => {
    expect(holidayAmount({ info, hours: 7.5 })).toMatchObject(price);
  });
});

describe("an amount paid in addition to a salary", () => {
  const info = { method: "fixedAddOn", extrasWeekly: 150, daysPerWeek: 5 } as const;
  test.each<[string, Partial<HolidayToPrice>, Partial<HolidayPrice>]>([
    ["days of a week's extras", { days: 3 }, { amountPence: 9_000, ratePence: null }],
    [
      "fewer days that carry them",
      { days: 3, extrasDays: 1 },
      { amountPence: 3_000, split: { daysWith: 1, daysWithout: 2 } },
    ],
    [
      "none that does",
      { days: 3, extrasDays: -2 },
      { amountPence: 0, split: { daysWith: 0, daysWithout: 3 } },
    ],
    ["hours without the length of a day", { hours: 7.5 }, { amountPence: 0, needHours: true }],
    [
      "hours",
      { hours: 15, info: { ...info, dayHours: 7.5 } },
      { amountPence: 6_000, needHours: false },
    ],
    [
      "no extras known",
      { days: 3, info: { ...info, extrasWeekly: null } },
      { amountPence: 0, needHours: false },
    ],
  ])("%s", (_name, holiday, price) => {
    expect(holidayAmount({ info, ...holiday })).toMatchObject(price);
  });
});

describe("a holiday whose extras are limited to some of its days", () => {
  const info: HolidayPriceFacts = {
    method: "monthly52",
    includeExtras: true,
    holidayHourly: 15,
    basicHourly: 13,
    dayHours: 7.5,
  };

  // 4 days of 7.5 hours are 30 hours, and one day in four carries extras: 7.5 hours at 1,500 give
  // 11,250 and 22.5 hours at 1,300 give 29,250, together 40,500.
  test("pays the other hours at the rate without them", () => {
    expect(holidayAmount({ info, days: 4, extrasDays: 1 })).toEqual({
      method: "monthly52",
      amountPence: 40_500,
      ratePence: 1_500,
      floor: null,
      needHours: false,
      split: {
        daysWith: 1,
        daysWithout: 3,
        hoursWith: 7.5,
        hoursWithout: 22.5,
        rateWith: 1_500,
        rateWithout: 1_300,
      },
    });
  });

  // Each row overrides the 4 days or the facts above. The 30 hours are turned back into 4 days, so
  // the split is the same as for days. A record rate of £14 lifts only the lower rate, from £13:
  // 30 hours at £14 are 42,000. Without `includeExtras` there is no lower rate, so the limit on
  // days has no effect.
  test.each<[string, Partial<HolidayToPrice>, number]>([
    ["no day carries them", { extrasDays: 0 }, 39_000],
    ["every day does", { extrasDays: 4 }, 45_000],
    ["no limit is known", { extrasDays: null }, 45_000],
    ["hours in place of days", { days: null, hours: 30, extrasDays: 1 }, 40_500],
    [
      "the lower rate has its floors too",
      { extrasDays: 0, info: { ...info, recordHourly: 14 } },
      42_000,
    ],
    [
      "the record leaves extras out",
      { extrasDays: 0, info: { ...info, includeExtras: false } },
      45_000,
    ],
  ])("%s", (_name, holiday, amountPence) => {
    expect(holidayAmount({ info, days: 4, ...holiday }).amountPence).toBe(amountPence);
  });
});

// Only "weekly52" asks for hours here: it has a rate, but one day can't become hours without
// `dayHours`. The other methods return before any length is read.
test.each<[HolidayPriceFacts, boolean]>([
  [{}, false],
  [{ method: "rolledUp", recordHourly: 12 }, false],
  [{ method: "salaryContinues", recordHourly: 12 }, false],
  [{ method: "weekly52", holidayHourly: 12 }, true],
])("a day priced from %j pays nothing, and needs hours: %s", (info, needHours) => {
  expect(holidayAmount({ info, days: 1 })).toEqual({
    method: info.method ?? null,
    amountPence: 0,
    ratePence: null,
    floor: null,
    needHours,
  });
});

// A missing length is 0, but a missing or zero day length gives null, so a division by zero never
// reaches the caller. A negative length is null too.
test("days and hours are converted using the hours per day", () => {
  expect([hoursFromDays(3, 7.5), daysFromHours(12, 7.5)]).toEqual([22.5, 1.6]);
  expect([hoursFromDays(null, 7.5), daysFromHours(undefined, 7.5)]).toEqual([0, 0]);
  expect([hoursFromDays(3, 0), daysFromHours(3, null), daysFromHours(-1, 7.5)]).toEqual([
    null,
    null,
    null,
  ]);
});

// £26,000 over 52 weeks of 5 days is £100 a day. 3 days leave 216,667 - 30,000 = 186,667 pence for
// work. 22 days would be £2,200, more than the period's salary, so the holiday part stops at
// 216,667 and nothing is left as worked.
describe("a salary on holiday", () => {
  const salary = {
    annualSalary: 26_000,
    daysPerWeek: 5,
    periodSalary: 2_166.67,
    periodWorkingDays: 22,
  };

  test.each([
    [3, 30_000, 186_667, 19, false],
    [22, 216_667, 0, 0, true],
    [0, 0, 216_667, 22, false],
  ])("of %i days", (holidayDays, holidayPence, workedPence, workedDays, whole) => {
    expect(salaryHolidayShare({ ...salary, holidayDays })).toEqual({
      dayPence: 10_000,
      holidayPence,
      workedPence,
      workedDays,
      whole,
    });
  });

  // Without a count of working days the worked days are null, yet 30 days still use up the salary.
  // Zero holiday days in a period of zero working days aren't a whole period of holiday. Without
  // an annual salary there is no share at all.
  test("is never more than the salary, and is zero in a period without working days", () => {
    const long = { ...salary, holidayDays: 30, periodWorkingDays: null };
    expect(salaryHolidayShare(long)).toMatchObject({
      workedPence: 0,
      workedDays: null,
      whole: true,
    });
    const empty = { ...salary, holidayDays: 0, periodWorkingDays: 0 };
    expect(salaryHolidayShare(empty)).toMatchObject({ holidayPence: 0, whole: false });
    expect(salaryHolidayShare({ ...salary, holidayDays: 1, annualSalary: null })).toBeNull();
  });
});
