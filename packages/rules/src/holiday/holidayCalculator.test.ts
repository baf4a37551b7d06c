/*
 * Checks the calculator's formulas one by one, then the combined result that picks between them.
 * Expected figures are rounded as the formulas round them: whole hours for accrual, two decimals
 * for money and days.
 */
import { expect, test } from "vitest";
import {
  calculate52WeekHolidayPay,
  calculateHolidayAccrual,
  calculateHolidayPay,
  calculatePaymentInLieu,
  calculateProRatedHoliday,
  calculateRolledUpHolidayPay,
  determineWorkerType,
  example52WeekCalculation,
  exampleMonthlyAccrual,
  exampleRolledUpPay,
  type HolidayPayInput,
  type HolidayPayResult,
} from "./holidayCalculator.ts";

// 5.6 / 46.4 is about 12.07 %. 4 hours accrue 0.48 and round to 0, 5 accrue 0.60 and round to 1.
// With 6 weeks the share is 6 / 46, about 13.04 %.
test("holiday is built up at 5.6 weeks in 46.4", () => {
  expect([0, 4, 5, 68].map((hours) => calculateHolidayAccrual(hours))).toEqual([0, 0, 1, 8]);
  expect([364.7, 1_000].map((pay) => calculateRolledUpHolidayPay(pay))).toEqual([44.02, 120.69]);
  expect(calculateRolledUpHolidayPay(1_000, 6)).toBe(130.43);
});

// Weeks without pay leave nothing to divide by, so the average is 0. Hours taken beyond those
// accrued pay 0, not a negative amount.
test("averages, shares of a year and untaken hours", () => {
  expect(calculate52WeekHolidayPay([0, null, 0])).toBe(0);
  expect(calculateProRatedHoliday(28, 100)).toBe(7.67);
  expect(calculatePaymentInLieu(20, 12.5, 12.21)).toBe(91.58);
  expect(calculatePaymentInLieu(10, 12, 12.21)).toBe(0);
});

// The two zero weeks don't count: 1,930 over 8 paid weeks is 241.25.
test("the worked examples print the result that they return", () => {
  const lines: string[] = [];
  const print = (line: string) => lines.push(line);
  expect([
    exampleMonthlyAccrual(print),
    exampleRolledUpPay(print),
    example52WeekCalculation(print),
  ]).toEqual([8, 44.02, 241.25]);
  expect(lines).toHaveLength(3);
});

// "variable" is decided before the year is looked at, so it wins even with a full year.
test.each([
  ["variable", true, "irregular_hours"],
  ["seasonal", false, "part_year"],
  ["fixed", true, "regular"],
] as const)("a %s contract, the whole year: %s, is %s", (contract, fullYear, type) => {
  expect(determineWorkerType(contract, fullYear)).toBe(type);
});

// `toEqual` also proves which figures are absent. Rolled-up pay needs a total above 0, so the
// second row falls back to the weekly average. The last row has no worker type and counts as
// regular, which ignores `useRolledUp` and accrues no hours.
test.each<[HolidayPayInput, Partial<HolidayPayResult>]>([
  [
    { workerType: "part_year", hoursWorked: 68, useRolledUp: true, totalPay: 364.7 },
    { hoursAccrued: 8, rolledUpPay: 44.02 },
  ],
  [
    { workerType: "part_year", useRolledUp: true, weeklyPayHistory: [300] },
    { hoursAccrued: 0, weeklyHolidayPay: 300 },
  ],
  [{ workerType: "irregular_hours" }, { hoursAccrued: 0 }],
  [{ useRolledUp: true, totalPay: 100, weeklyPayHistory: [300, 0] }, { weeklyHolidayPay: 300 }],
])("%j gives %j", (input, figures) => {
  const { workerType = "regular" } = input;
  expect(calculateHolidayPay(input)).toEqual({
    workerType,
    holidayAccrualPercentage: "12.07",
    ...figures,
  });
  expect(calculateHolidayPay({ ...input, totalHolidayWeeks: 6 }).holidayAccrualPercentage).toBe(
    "13.04",
  );
});
