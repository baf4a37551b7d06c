/*
 * Pins contributions, FPS bands, penny rounding and the benefit rules to fixed figures. They rest
 * on the 26-27 configuration, so a change to its rates or thresholds changes the numbers expected
 * here. Most cases go through `nicForPeriod`, which picks the thresholds of the frequency, charges
 * the whole gross as one slice and adds the bands. The later tests cut slices directly or split
 * one payment over several periods.
 */
import { describe, expect, test } from "vitest";
import { config } from "../taxYear/taxYearConfig.ts";
import { isClass1Benefit, isPayrolledMedical } from "./class1Benefits.ts";
import { nicForPeriod, nicForPeriods, nicOnSlice, roundNic } from "./class1Nic.ts";
import { periodThresholds } from "./niThresholds.ts";

const nic = config["26-27"]!.nic;

describe("NICs of one period", () => {
  // At 3,000 a month letter A pays 8% above the PT of 1,048, which is 156.16, and the employer 15%
  // above the ST of 417, which is 387.45. Letter M starts the employer's charge at the UEL: 811 at
  // 15% is 121.65. Letter F starts at the FUST of 2,083.
  test.each([
    ["A", "W1", 500, 20.64, 60.6],
    ["A", "W1", 2300, 84.66, 330.6],
    ["A", "W1", 242, 0, 21.9],
    ["A", "W1", 96, 0, 0],
    ["A", "M1", 3000, 156.16, 387.45],
    ["A", "M1", 800, 0, 57.45],
    // Unrounded 76.2056 and 237.5355, then 76.2064 and 237.537.
    ["A", "M1", 2000.57, 76.2, 237.53],
    ["A", "M1", 2000.58, 76.21, 237.54],
    ["B", "M1", 2000, 17.61, 237.45],
    ["C", "M1", 5000, 0, 687.45],
    ["J", "M1", 5000, 79.04, 687.45],
    ["M", "M1", 2500, 116.16, 0],
    ["M", "M1", 5000, 267.5, 121.65],
    ["H", "M1", 5000, 267.5, 121.65],
    ["V", "M1", 5000, 267.5, 121.65],
    ["Z", "M1", 5000, 79.04, 121.65],
    ["F", "M1", 3000, 156.16, 137.55],
    ["F", "M1", 5000, 267.5, 437.55],
    ["N", "M1", 3000, 156.16, 137.55],
    ["K", "M1", 3000, 0, 137.55],
    ["X", "M1", 3000, 156.16, 387.45],
    [" a", "IR", 500, 20.64, 60.6],
    ["A", "MA", 60_000, 3210.6, 8250],
    ["A", "M1", -100, 0, 0],
    ["A", "M1", Number.NaN, 0, 0],
  ] as const)("%s %s %f: employee %f, employer %f", (category, freq, gross, employee, employer) => {
    expect(nicForPeriod({ gross, freq, category, nic })).toMatchObject({ employee, employer });
  });

  // The LEL is reported in full or not at all, so a penny less than 559 gives three zeros. The
  // last band stops at the UEL: 4,189 less 1,048 is 3,141.
  test.each([
    [558.99, 0, 0, 0],
    [559, 559, 0, 0],
    [800, 559, 241, 0],
    [1048, 559, 489, 0],
    [2500, 559, 489, 1452],
    [9000, 559, 489, 3141],
  ])("%f a month is reported as %f, %f and %f", (gross, atLEL, lelToPT, ptToUEL) => {
    expect(nicForPeriod({ gross, freq: "M1", nic })).toMatchObject({ atLEL, lelToPT, ptToUEL });
  });

  // Only `atLEL` loses its pence. The next band still starts at the exact LEL: 1,000 less 737.14
  // is 262.86.
  test("a LEL counted in days is reported without its pence", () => {
    const earningsPeriod = { kind: "days", n: 40, days: 40, from: null, to: null } as const;
    const period = { ...earningsPeriod, defaulted: false };
    const worked = nicForPeriod({ gross: 1000, freq: "IR", nic, earningsPeriod: period });
    expect(worked).toMatchObject({ atLEL: 737, lelToPT: 262.86, ptToUEL: 0, employer: 67.81 });
  });
});

test("half a penny rounds down, more than half rounds up", () => {
  expect([7.5, 17.612, 1.731, 2.2665, 0.015, 0.0151, 0.035, 1.005].map(roundNic)).toEqual([
    7.5, 17.61, 1.73, 2.27, 0.01, 0.02, 0.03, 1,
  ]);
  // 15% of £0.10 and of £0.30 above the threshold are 1.5p and 4.5p.
  const employerOn = (gross: number) => nicForPeriod({ gross, freq: "M1", nic }).employer;
  // 31p at 15% is 4.65p. The contribution is first cut to 4.6p, which is still more than half a
  // penny, so it becomes 5p.
  expect([417.1, 417.3, 417.31].map(employerOn)).toEqual([0.01, 0.04, 0.05]);
});

test("a slice takes only its own part of each band", () => {
  const thresholds = periodThresholds(nic, "M1");
  const on = (lo: number, hi: number, category: string) =>
    nicOnSlice({ lo, hi, thresholds, category, nic });
  expect(on(0, 2000, "A")).toEqual({ employee: 76.16, employer: 237.45 });
  // The slice starts above the ST and the PT, so all 3,000 is charged: 2% for the employee and 15%
  // for the employer.
  expect(on(2000, 5000, "J")).toEqual({ employee: 60, employer: 450 });
  // An end below the start makes an empty slice, not a negative charge.
  expect(on(2000, 1000, "A")).toEqual({ employee: 0, employer: 0 });
  // 3p on each side of a threshold is charged 0.45p each: summed below the UEL, rounded separately above it.
  expect(on(2082.97, 2083.03, "A").employer).toBe(0.01);
  expect(on(4188.97, 4189.03, "A").employer).toBe(0);
});

test("a payment for several weeks is charged week by week", () => {
  // Each week gets 500, so 20.64 is charged three times. The bands add up too, but `thresholds`
  // stays that of one week.
  const three = nicForPeriods({ gross: 1500, freq: "W1", nic, periods: 3 });
  expect(three).toEqual({
    employee: 61.92,
    employer: 181.8,
    thresholds: periodThresholds(nic, "W1"),
    atLEL: 387,
    lelToPT: 339,
    ptToUEL: 774,
    periods: 3,
  });
  const one = nicForPeriods({ gross: 1500, freq: "W1", nic });
  expect(one).toEqual(nicForPeriod({ gross: 1500, freq: "W1", nic }));
});

// Payment to the employee outweighs the category, so the same medical cover moves from payrolled
// medical to Class 1.
test.each([
  [{ category: "vouchers" }, true, false],
  [{ category: "gym_membership" }, false, false],
  [{ category: "gym_membership", paidToEmployee: true }, true, false],
  [{ category: "medical_insurance" }, false, true],
  [{ category: "medical_insurance", paidToEmployee: true }, true, false],
  [null, false, false],
])("benefit %j: Class 1 %s, payrolled medical %s", (item, class1, medical) => {
  expect(isClass1Benefit(item)).toBe(class1);
  expect(isPayrolledMedical(item)).toBe(medical);
});
