import { describe, expect, test } from "vitest";
import type { AbsenceMark } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";
import { averageWeeklyPayMonthly } from "./monthlyAverage.ts";
import { extrasWeeklyFromPeriods, periodHolidayRate } from "./periodRate.ts";
import type { EarlierWeek, WorkedPeriod } from "./periodWeeks.ts";
import { referenceEnd } from "./referenceWeeks.ts";
import { rolledUpHolidayPence } from "./rolledUpPay.ts";
import { type PayWeek, weeklyHolidayRate } from "./weeklyRate.ts";

test.each([
  [25_000, 3_018],
  [100_000, 12_070],
  [34_500, 4_164],
  [4, 0],
  [5, 1],
  [0, 0],
  [-25_000, 0],
  [Number.NaN, 0],
])("%i pence of pay carry %i pence of rolled-up holiday pay", (pay, holidayPay) => {
  expect(rolledUpHolidayPence(pay)).toBe(holidayPay);
});

test.each(["2025-06-08", "2025-06-09", "2025-06-11", "2025-06-14"])(
  "the last complete week before %s ends on 7 June",
  (leaveStart) => {
    expect(referenceEnd(leaveStart)).toBe("2025-06-07");
  },
);

describe("the rate of weekly pay", () => {
  const week: PayWeek = {
    end: "2026-05-31",
    basicPence: 40_000,
    normalCenti: 4_000,
    extrasPence: 0,
    holidayPence: 0,
    holidayCenti: 0,
    sick: false,
    statutory: false,
    multiPeriod: false,
  };
  const weeks = (count: number, fields: Partial<PayWeek> = {}) =>
    Array.from({ length: count }, () => ({ ...week, ...fields }));

  test("spreads commission over the whole week, so that a week of leave pays an average week", () => {
    const paid = weeks(60, { extrasPence: 5_000 });
    expect(weeklyHolidayRate({ weeks: paid, includeExtras: true })).toMatchObject({
      weeksUsed: 52,
      complete: true,
      basicHourlyPence: 1_000,
      extrasWeeklyPence: 5_000,
      avgWeekNormalCenti: 4_000,
      holidayHourlyPence: 1_125,
      averageWeekPence: 45_000,
    });
    expect(weeklyHolidayRate({ weeks: paid })).toMatchObject({
      extrasWeeklyPence: 5_000,
      holidayHourlyPence: 1_000,
      averageWeekPence: 40_000,
    });
  });

  test("doesn't shorten the week by its days off", () => {
    const dayOff = {
      basicPence: 32_000,
      normalCenti: 3_200,
      holidayPence: 8_000,
      holidayCenti: 800,
    };
    expect(weeklyHolidayRate({ weeks: [...weeks(10, dayOff), ...weeks(42)] })).toMatchObject({
      basicHourlyPence: 1_000,
      avgWeekNormalCenti: 4_000,
      averageWeekPence: 38_462,
    });
  });

  test("leaves weeks out by the first reason that applies", () => {
    const unpaid = { basicPence: 0, normalCenti: 0 };
    const rate = weeklyHolidayRate({
      weeks: [
        ...weeks(1, { statutory: true, sick: true }),
        ...weeks(2, { sick: true, multiPeriod: true }),
        ...weeks(3, { ...unpaid, multiPeriod: true }),
        ...weeks(4, unpaid),
        ...weeks(5, { ...unpaid, holidayPence: 40_000 }),
        ...weeks(1, { end: "2026-01-04" }),
      ],
    });
    expect(rate).toMatchObject({
      skipped: { statutory: 1, sick: 2, multiPeriod: 3, noPay: 4, holidayOnly: 5 },
      used: ["2026-01-04"],
      complete: false,
    });
    expect(weeklyHolidayRate({ weeks: weeks(1, unpaid) })).toMatchObject({
      weeksUsed: 0,
      basicHourlyPence: null,
      extrasWeeklyPence: null,
      averageWeekPence: null,
      skipped: { noPay: 1 },
      used: [],
    });
  });
});

describe("the average week of monthly pay", () => {
  const days = ["2025-06-30", "2025-07-01", "2025-07-02", "2025-07-03", "2025-07-04"].map(
    (date) => ({ date, hoursCenti: 800 }),
  );
  const june = { month: "2025-06", payPence: 192_000, hoursCenti: 16_000 };
  const july = { month: "2025-07", payPence: 218_400, hoursCenti: 16_800 };
  const leave = { leaveStart: "2025-07-07", days, months: [june, july], statutoryWeeks: [] };

  test("pays every hour at its month's rate", () => {
    expect(averageWeeklyPayMonthly(leave)).toEqual({
      weeks: [{ start: "2025-06-29", end: "2025-07-05", hoursCenti: 4_000, payPence: 51_200 }],
      averagePence: 51_200,
      weeksUsed: 1,
      complete: false,
    });
  });

  test("needs the pay of each month with hours, unless the week is left out", () => {
    const juneAlone = { ...leave, months: [june, { ...july, hoursCenti: 0 }] };
    expect(averageWeeklyPayMonthly(juneAlone)).toEqual({
      error: "MONTH_MISSING",
      week: "2025-06-29",
    });
    const onLeave = { ...juneAlone, statutoryWeeks: ["2025-06-29"] };
    expect(averageWeeklyPayMonthly(onLeave)).toMatchObject({ weeksUsed: 0, averagePence: null });
    expect(averageWeeklyPayMonthly({ ...leave, leaveStart: "soon" })).toEqual({
      error: "LEAVE_START",
    });
  });
});

describe("the rate of longer pay periods", () => {
  const byDay = (from: Day, count: number, centi: number) =>
    Array.from({ length: count }, (_, offset) => addDays(from, offset)).map((day) => ({
      start: day,
      end: day,
      centi,
    }));
  const june: WorkedPeriod = {
    start: "2025-06-01",
    end: "2025-06-30",
    payPence: 200_000,
    hoursCenti: 16_000,
    extrasPence: 3_000,
    segments: [{ start: "2025-06-29", end: "2025-06-30", centi: 800 }],
    holidaySegments: [],
  };
  const july: WorkedPeriod = {
    start: "2025-07-01",
    end: "2025-07-31",
    payPence: 218_400,
    hoursCenti: 16_800,
    extrasPence: 3_100,
    segments: [{ start: "2025-07-01", end: "2025-07-05", centi: 3_200 }],
    holidaySegments: byDay("2025-07-03", 1, 375.4),
  };
  const earlier: EarlierWeek = {
    weekStart: "2025-06-22",
    hoursCenti: 3_000,
    payPence: 36_000,
    extrasPence: 700,
    excluded: null,
  };
  const leave = {
    leaveStart: "2025-07-07",
    periods: [june, july],
    excluded: new Map<Day, AbsenceMark>(),
    history: [earlier],
  };
  const skippedOf = (changes: Partial<Parameters<typeof periodHolidayRate>[0]>) => {
    const rate = periodHolidayRate({ ...leave, ...changes });
    return "skipped" in rate ? rate.skipped : rate;
  };

  test("takes each period's own rate for its hours in a week", () => {
    expect(periodHolidayRate({ ...leave, includeExtras: true })).toEqual({
      weeksUsed: 1,
      complete: false,
      basicHourlyPence: 1_290,
      // 2 of June's 30 days and 5 of July's 31.
      extrasWeeklyPence: 700,
      avgWeekNormalCenti: 4_375,
      holidayHourlyPence: 1_306,
      averageWeekPence: 52_300,
      skipped: { noPay: 4, sick: 0, statutory: 0, missingHours: 0, none: 99 },
      weeks: [
        {
          start: "2025-06-29",
          end: "2025-07-05",
          hoursCenti: 4_000,
          holidayCenti: 375,
          payPence: 51_600,
          extrasPence: 700,
          source: "payroll",
        },
      ],
    });
  });

  test("takes the weeks of earlier software only where no payroll touches them", () => {
    expect(periodHolidayRate({ ...leave, periods: [july], pattern: [2, 3, 4, 5] })).toMatchObject({
      weeksUsed: 2,
      weeks: [{ payPence: 41_600 }, { payPence: 36_000, source: "history" }],
    });
    const unusable = [
      { ...earlier, excluded: "sick" as const },
      { ...earlier, weekStart: "2025-06-15", hoursCenti: 0 },
    ];
    expect(skippedOf({ periods: [], history: unusable })).toMatchObject({
      sick: 1,
      noPay: 1,
      none: 102,
    });
  });

  test("never guesses the hours of a week", () => {
    // Monday 30 June lies before the first payroll.
    expect(skippedOf({ periods: [july], history: [] })).toMatchObject({
      missingHours: 1,
      none: 103,
    });
    const inTotal = { ...june, segments: null };
    expect(skippedOf({ periods: [inTotal, july] })).toMatchObject({ missingHours: 5, none: 99 });
    // Somebody who began on the Tuesday wasn't there on the Monday.
    expect(skippedOf({ startedOn: "2025-07-01" })).toMatchObject({ missingHours: 1 });
    expect(skippedOf({ startedOn: "2025-06-30" })).toMatchObject({ missingHours: 0 });
    const withoutPay = { ...june, hoursCenti: 0 };
    expect(skippedOf({ periods: [withoutPay, july] })).toMatchObject({ noPay: 5 });
  });

  test("leaves out a week with an absence, and statutory leave takes precedence over sickness", () => {
    const excluded = new Map<Day, AbsenceMark>([
      ["2025-07-01", "statutory"],
      ["2025-07-02", "sick"],
      ["2025-06-25", "sick"],
    ]);
    expect(skippedOf({ excluded })).toMatchObject({ statutory: 1, sick: 1, noPay: 3 });
    expect(periodHolidayRate({ ...leave, leaveStart: "2025-02-30" })).toEqual({
      error: "LEAVE_START",
    });
  });

  test("stops at 52 weeks", () => {
    const history = Array.from({ length: 104 }, (_, back) => ({
      ...earlier,
      weekStart: addDays("2025-06-29", -7 * back),
    }));
    expect(periodHolidayRate({ ...leave, periods: [], history })).toMatchObject({
      weeksUsed: 52,
      complete: true,
      holidayHourlyPence: 1_200,
    });
  });

  test("for a salary, every paid week counts, with its days' share of the extras", () => {
    const salary = { ...july, hoursCenti: 0, payPence: 0, segments: [] };
    expect(extrasWeeklyFromPeriods({ ...leave, periods: [salary] })).toEqual({
      weeksUsed: 2,
      complete: false,
      extrasWeeklyPence: 600,
      skipped: { noPay: 0, sick: 0, statutory: 0, none: 102 },
    });
    expect(extrasWeeklyFromPeriods({ ...leave, leaveStart: null })).toEqual({
      error: "LEAVE_START",
    });
  });
});
