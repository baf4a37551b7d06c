import { config as RATES, getConfig } from "@quorvex/rules/taxYear/taxYearConfig";
import { expect, test } from "vitest";
import {
  bandRows,
  calculateHoliday,
  calculatePay,
  HOLIDAY_DEFAULTS,
  PAY_DEFAULTS,
} from "./calculators.ts";

const config = getConfig("26-27", RATES);
const CUMULATIVE = { basis: "cumulative", taxCode: "1257L" } as const;

test.each([
  ["no tax and no pension at first", {}, { incomeTax: 0, employeePension: 0, hasTaxCode: false }],
  [
    "the prior tax is one whole pay period back",
    { ...CUMULATIVE, freq: "W2", gross: 1000, periodNumber: 10, grossToDate: 5000 },
    { incomeTax: 103.2 },
  ],
  [
    "there is no prior tax in the first pay period",
    { ...CUMULATIVE, freq: "W4", gross: 2000, periodNumber: 4, grossToDate: 2000 },
    { incomeTax: 206.4 },
  ],
  ["a veteran's year has ended", { category: "V" }, { categoryLetter: "A" }],
  ["the band ignores pence", { gross: 1048.6 }, { band: "belowPT" }],
  [
    "empty fields count as 0",
    { ...CUMULATIVE, gross: null, periodNumber: null, grossToDate: null },
    { netSalary: 0, taxToGrossRatio: 0 },
  ],
] as const)("pay: %s", (_name, input, expected) => {
  expect(calculatePay({ ...PAY_DEFAULTS, ...input }, config, "2026-10-26")).toMatchObject(expected);
});

test("England's bands", () => {
  expect(bandRows(config.taxBands.england)).toEqual([
    "20% Basic (£12,571-£50,270)",
    "40% Higher (£50,271-£125,140)",
    "45% Additional (£125,141+)",
  ]);
});

test.each([
  [{}, { totalPay: 864.28, hours: 8, rolledUp: 104.31, inLieu: 104.31 }],
  [{ hoursWorked: 40 }, { hoursDue: 5, inLieu: 61.36, isUnrounded: true }],
  [{ hoursTaken: 3 }, { hoursDue: 5, inLieu: 63.55, isUnrounded: false }],
  [{ workerType: "regular" }, { days: 28, hours: 210, inLieu: 3230.77 }],
  [{ workerType: "regular", daysPerWeek: 6 }, { days: 28 }],
  [{ workerType: "regular", weeks: 6 }, { days: 30 }],
  // Left on 30 September.
  [
    { workerType: "regular", daysEmployed: 273, hoursTaken: 90 },
    { days: 20.94, inLieu: 1031.54 },
  ],
  [{ workerType: "regular", daysEmployed: 400 }, { days: 28 }],
  [
    { workerType: "regular", weeklyHours: null, daysPerWeek: null },
    { hours: 0, hourlyRate: 0, inLieu: 0 },
  ],
] as const)("holiday with %o", (input, expected) => {
  expect(calculateHoliday({ ...HOLIDAY_DEFAULTS, ...input })).toMatchObject(expected);
});

test("52 holiday weeks give no figures instead of infinite ones", () => {
  expect(calculateHoliday({ ...HOLIDAY_DEFAULTS, weeks: 52 })).toBeNull();
});
