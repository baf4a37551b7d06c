/*
 * Pins how a payment's dates or pay frequency become a fraction of a year, and how that fraction
 * scales NI, loan and pension figures. For irregular pay, earningsPeriodFor turns dates into a
 * kind and a count, which the threshold and factor functions then take as input. Date problems are
 * reported separately, since the period itself falls back to one week. The cases share the 2026-27
 * NIC figures, and the last test covers splitting an amount into equal parts.
 */
import { describe, expect, test } from "vitest";
import { config } from "../taxYear/taxYearConfig.ts";
import {
  earningsPeriodFor,
  irregularPeriodProblem,
  loanPeriodThreshold,
  pensionPeriodFactor,
} from "./earningsPeriod.ts";
import { irregularThresholds, periodThresholds } from "./niThresholds.ts";
import { splitEqually, sumOverPeriods, sumOverPeriodsWith } from "./severalPeriods.ts";

const nic = config["26-27"]!.nic;

describe("the earnings period of an irregular payment", () => {
  // Whole weeks win over whole months, so 31 January to 27 February (28 days) is four weeks. One
  // day can change the kind: 365 days from 8 June make 12 months, 366 stay as days, and 367 exceed
  // the limit.
  test.each([
    ["2026-06-15", "2026-07-14", "months", 1, false, ""],
    ["2026-06-01", "2026-07-10", "days", 40, false, ""],
    ["2026-02-01", "2026-02-28", "weeks", 4, false, ""],
    ["2026-01-31", "2026-02-27", "weeks", 4, false, ""],
    ["2026-08-31", "2026-09-29", "months", 1, false, ""],
    ["2026-06-01", "2026-06-05", "weeks", 1, false, ""],
    ["2025-06-08", "2026-06-07", "months", 12, false, ""],
    ["2025-06-08", "2026-06-08", "days", 366, false, ""],
    ["2025-06-08", "2026-06-09", "weeks", 1, true, "TOO_LONG"],
    ["2026-06-05", "2026-06-01", "weeks", 1, true, "END_BEFORE_START"],
    ["2026-02-30", "2026-03-10", "weeks", 1, true, "BAD_DATE"],
    ["", "2026-03-10", "weeks", 1, true, "BAD_DATE"],
    ["2026-06-01", "01/07/2026", "weeks", 1, true, "BAD_DATE"],
  ] as const)("%s to %s: %s %i", (coveredFrom, coveredTo, kind, n, defaulted, problem) => {
    // The payday replaces only an empty end date. An end such as 01/07/2026 is rejected and
    // defaults to one week.
    const period = earningsPeriodFor({ freq: "IR", payDay: "2026-07-20", coveredFrom, coveredTo });
    expect(period).toMatchObject({ kind, n, defaulted });
    expect(irregularPeriodProblem(coveredFrom, coveredTo)).toBe(problem);
  });

  test("the end date defaults to the payday; a one-off job uses its employment dates", () => {
    const payDay = "2026-06-28";
    const four = { kind: "weeks", n: 4, days: 28, from: "2026-06-01", to: payDay };
    expect(earningsPeriodFor({ freq: "IR", payDay, coveredFrom: "2026-06-01" })).toMatchObject(
      four,
    );
    expect(earningsPeriodFor({ freq: "IO", payDay, employmentStart: "2026-06-01" })).toMatchObject(
      four,
    );
    expect(earningsPeriodFor({ freq: "M1", payDay, coveredFrom: "2026-06-01" })).toBeNull();
    expect(irregularPeriodProblem("2026-06-01", "")).toBe("");
    expect(irregularPeriodProblem(null, null)).toBe("");
  });
});

// HMRC, Rates and thresholds for employers 2026 to 2027.
test.each([
  ["W1", 96, 129, 242, 481, 967],
  ["W2", 193, 258, 484, 962, 1934],
  ["W4", 385, 516, 967, 1924, 3867],
  ["M1", 417, 559, 1048, 2083, 4189],
  ["M3", 1250, 1677, 3143, 6250, 12_568],
  ["M6", 2500, 3354, 6285, 12_500, 25_135],
  ["MA", 5000, 6708, 12_570, 25_000, 50_270],
] as const)("published thresholds of %s", (freq, ST, LEL, PT, FUST, UEL) => {
  // One week or month rounds to the nearest pound, multiples round up: 50,270 / 12 = 4189.17 gives
  // 4189, but 5000 × 2 / 52 = 192.31 gives 193.
  expect(periodThresholds(nic, freq)).toEqual({ ST, LEL, PT, FUST, UEL });
});

describe("thresholds of an irregular period", () => {
  const thresholdsFrom = (coveredFrom: string, coveredTo: string) =>
    irregularThresholds(nic, earningsPeriodFor({ freq: "IR", coveredFrom, coveredTo }));

  test("weeks and months as in the published table, one week when there is no period", () => {
    expect(irregularThresholds(nic, null)).toEqual(periodThresholds(nic, "W1"));
    expect(thresholdsFrom("2026-02-01", "2026-02-28")).toEqual(periodThresholds(nic, "W4"));
    expect(thresholdsFrom("2026-06-15", "2026-07-14")).toEqual(periodThresholds(nic, "M1"));
  });

  test("a period in days is rounded to the penny, and its LEL is based on the weekly LEL", () => {
    // For 40 days, ST is 5000 × 40 / 365 = 547.95, while LEL is 129 × 40 / 7 = 737.14; a share of
    // the annual 6708 would give 735.12.
    expect(thresholdsFrom("2026-06-01", "2026-07-10")).toEqual({
      ST: 547.95,
      LEL: 737.14,
      PT: 1377.53,
      FUST: 2739.73,
      UEL: 5509.04,
    });
  });
});

test.each([
  [26_900, "W1", 517.3],
  [26_900, "W2", 1034.61],
  [26_900, "M1", 2241.66],
  [29_385, "M1", 2448.75],
  [26_900, "IR", 517.3],
  [26_900, "??", 26_900],
])("a loan threshold of %i for %s is %f", (annual, freq, threshold) => {
  // Fractions of a penny are dropped: 26,900 × 2 / 52 = 1034.615 gives 1034.61. An unknown
  // frequency returns the annual amount unchanged.
  expect(loanPeriodThreshold(annual, freq)).toBe(threshold);
});

test("loans and pensions take the same share of the year as an irregular payment", () => {
  const days = earningsPeriodFor({
    freq: "IR",
    coveredFrom: "2026-06-01",
    coveredTo: "2026-07-10",
  });
  expect(loanPeriodThreshold(26_900, "IR", days)).toBe(2947.94);
  expect(pensionPeriodFactor("IR", days)).toBe(40 / 365);
  expect(pensionPeriodFactor("IO")).toBe(1 / 52);
  expect(pensionPeriodFactor("M3")).toBe(3 / 12);
  expect(pensionPeriodFactor("Q")).toBeNull();
});

test("equal parts add up to the amount, and each is calculated separately", () => {
  // The last part takes the leftover pennies, so the sum stays exact.
  expect(splitEqually(100, 3)).toEqual([33.33, 33.33, 33.34]);
  expect(splitEqually(0.01, 2)).toEqual([0, 0.01]);
  expect(splitEqually(10, Number.NaN)).toEqual([10]);
  const above30 = (part: number) => Math.max(0, part - 30);
  // The 30 is deducted from each part: 3.33 + 3.33 + 3.34 = 10, not 70.
  expect(sumOverPeriods(100, 3, above30)).toBe(10);
  expect(sumOverPeriodsWith(100, 10, 3, (pay, benefit) => above30(pay + benefit))).toBe(20);
  expect(sumOverPeriods(33.333, 1, (part) => part)).toBe(33.333);
});
