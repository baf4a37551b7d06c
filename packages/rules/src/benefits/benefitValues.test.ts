/*
 * Checks what benefits are worth in a tax year: cars and vans from the rates of 2027-28, ordinary
 * records from their amount and dates, and private medical cover from its premiums. Base objects
 * describe a plain case and the rows override single fields. Most expected values are worked out
 * by hand from the days available, so a change to the day count or to the rounding shows up here.
 */
import type { CarDetails } from "@quorvex/contracts/benefitInKind";
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import { describe, expect, test } from "vitest";
import { config, getConfig } from "../taxYear/taxYearConfig.ts";
import {
  carAppropriatePercent,
  carCashEquivalent,
  vanCashEquivalent,
  type VanDetails,
} from "./cashEquivalents.ts";
import { medicalAnnualOf, medicalCashEquivalent, medicalCostOf } from "./medicalCover.ts";
import { benefitAnnualInYear } from "./recordValue.ts";

const { bik } = getConfig("27-28", config);
// Rates are optional in a year's configuration. Throwing here stops the whole file at once and
// lets TypeScript treat `bik` as present below.
if (!bik) throw new Error("2027-28 has no benefit rates");

/**
 * Available from before the tax year with no end, so it counts for all 366 days of 2027-28, which
 * contains 29 February 2028. At 120 g/km the rate is 30%, which makes 30,000 × 30% = 9,000 before
 * any change.
 */
const car: CarDetails = {
  id: "CAR01",
  make: "Ford Focus",
  firstRegd: "2025-03-01",
  co2: 120,
  zeroEmissionsMileage: 0,
  fuel: "A",
  price: 30_000,
  accessories: 0,
  capitalContribution: 0,
  privateUseContribution: 0,
  engineSize: null,
  availFrom: "2026-01-10",
  availTo: null,
  freeFuel: null,
};
const fuelAllYear = { provided: "2027-04-06", withdrawn: null };

// The rows sit on the edges of the bands. Part grams are dropped, so 50.9 is taxed as 50, and
// 129.2 electric miles reach the band of 130. At 99 g/km, fuel D costs four points more than F (29
// against 25), but the 37% ceiling still holds and a car without emissions stays at 5%.
test.each([
  [0, 0, "A", 5],
  [10, 130, "A", 5],
  [10, 129.2, "A", 5],
  [10, 70, "A", 8],
  [10, 40, "A", 11],
  [10, 30, "A", 15],
  [10, 29, "A", 17],
  [50.9, 0, "A", 17],
  [51, 0, "A", 18],
  [55, 0, "A", 19],
  [60, 0, "A", 20],
  [65, 0, "A", 21],
  [74, 0, "A", 21],
  [79, 0, "A", 21],
  [80, 0, "A", 22],
  [154, 0, "A", 36],
  [155, 0, "A", 37],
  [250, 0, "A", 37],
  [99, 0, "D", 29],
  [99, 0, "F", 25],
  [170, 0, "D", 37],
  [0, 0, "D", 5],
] as const)("%d g/km with %d miles, fuel %s, is taxed at %i %%", (co2, miles, fuel, percent) => {
  expect(carAppropriatePercent({ co2, zeroEmissionsMileage: miles, fuel }, bik)).toBe(percent);
});

// Capital: 30,000 + 1,000 − 5,000, the most that counts of the 6,000, is 26,000, and 30% of it is
// 7,800. Private use: 183 of 366 days halve 9,000 to 4,500, less 500 is 4,000. Fuel is 8,760 for a
// full year, so 86 days give 2,058 and the other 280 give 6,701, both rounded down.
test.each<[string, Partial<CarDetails>, object]>([
  [
    "capital contributions count up to their cap",
    { accessories: 1_000, capitalContribution: 6_000 },
    { percent: 30, priceForBenefit: 26_000, days: 366, cashEquiv: 7_800 },
  ],
  [
    "private use is paid off before the rounding",
    { availFrom: "2027-10-06", privateUseContribution: 500 },
    { days: 183, cashEquiv: 4_000 },
  ],
  ["a value never falls below nothing", { privateUseContribution: 9_500 }, { cashEquiv: 0 }],
  ["a car that left before the year is worth nothing", { availTo: "2027-04-05" }, { days: 0 }],
  [
    "fuel counts while the car is available",
    { availTo: "2027-06-30", freeFuel: fuelAllYear },
    { days: 86, fuelCashEquiv: 2_058 },
  ],
  [
    "the next car takes the fuel of the other days",
    { availFrom: "2027-07-01", freeFuel: fuelAllYear },
    { days: 280, fuelCashEquiv: 6_701 },
  ],
  [
    "private use doesn't reduce the fuel",
    { freeFuel: fuelAllYear, privateUseContribution: 9_000 },
    { cashEquiv: 0, fuelCashEquiv: 8_760 },
  ],
  [
    "the electricity of a car without emissions is no fuel",
    { co2: 0, freeFuel: fuelAllYear },
    { percent: 5, cashEquiv: 1_500, fuelCashEquiv: 0 },
  ],
])("%s", (_name, details, value) => {
  // The start year has to match the year of `bik`, because the days are counted in one and the
  // rates come from the other.
  expect(carCashEquivalent({ ...car, ...details }, bik, 2027)).toMatchObject(value);
});

test("vans have flat charges", () => {
  const { vanCharge, vanFuelCharge } = bik;
  const van: VanDetails = {
    id: "",
    zeroEmission: false,
    availFrom: "2026-01-01",
    availTo: null,
    privateUseContribution: 0,
    fuel: fuelAllYear,
  };
  const valueOf = (details: Partial<VanDetails>) =>
    vanCashEquivalent({ ...van, ...details }, bik, 2027);
  // The expected charges are read from the configuration, so new rates don't break this test. Fuel
  // is provided all year, yet a zero-emission van has no fuel charge, and a contribution equal to
  // the van charge leaves the fuel charge whole.
  expect(valueOf({})).toEqual({ days: 366, cashEquiv: vanCharge, fuelCashEquiv: vanFuelCharge });
  expect(valueOf({ zeroEmission: true })).toMatchObject({ cashEquiv: 0, fuelCashEquiv: 0 });
  expect(valueOf({ privateUseContribution: vanCharge })).toMatchObject({
    cashEquiv: 0,
    fuelCashEquiv: vanFuelCharge,
  });
});

type Amount = Pick<EmployeeBenefit, "amount" | "paymentFrequency" | "effectiveDate" | "endDate">;
const monthly = {
  paymentFrequency: "monthly",
  effectiveDate: "2026-04-06",
  endDate: null,
} as const;
const yearly = { ...monthly, amount: 1_200, paymentFrequency: "annual" } as const;

describe("a record's value in the tax year", () => {
  // Amounts paid through the year are spread by days and rounded down: 50 a month is 600, and 117
  // of 365 days make 192.32. A yearly amount counts whole or not at all, depending on whether its
  // due day falls within the record's dates. For a start on 1 March 2026 that day is 1 March 2027,
  // after the end in December, hence 0. A start on 29 February falls due on 28 February 2027.
  test.each<[string, Amount, number, number]>([
    ["a yearly amount before its first year", { ...yearly, effectiveDate: "2026-04-20" }, 2025, 0],
    ["a yearly amount", { ...yearly, effectiveDate: "2026-04-20" }, 2026, 1_200],
    ["a yearly amount on its anniversary", { ...yearly, effectiveDate: "2026-04-20" }, 2027, 1_200],
    [
      "a yearly amount that ended before its anniversary",
      { ...yearly, effectiveDate: "2026-03-01", endDate: "2026-12-31" },
      2026,
      0,
    ],
    ["a yearly amount of 29 February", { ...yearly, effectiveDate: "2024-02-29" }, 2026, 1_200],
    ["a monthly amount", { ...monthly, amount: 50 }, 2026, 600],
    ["a part of a year", { ...monthly, amount: 50, endDate: "2026-07-31" }, 2026, 192.32],
    ["a weekly amount", { ...monthly, amount: 10, paymentFrequency: "weekly" }, 2026, 520],
    [
      "a stored date",
      { ...monthly, amount: 50, effectiveDate: new Date("2026-10-06") },
      2026,
      299.17,
    ],
    ["no start", { ...monthly, amount: 50, effectiveDate: "06/04/2026" }, 2026, 0],
    ["a one-off", { ...yearly, paymentFrequency: "one-time" }, 2026, 1_200],
    ["a one-off of another year", { ...yearly, paymentFrequency: "one-time" }, 2027, 0],
  ])("%s", (_name, record, startYear, value) => {
    expect(benefitAnnualInYear(record, { startYear })).toBe(value);
  });

  test("is limited to the dates of the employment", () => {
    const leaving = { startYear: 2026, leavingDay: "2026-10-15" };
    // 6 April to 15 October is 193 days, and 600 × 193 / 365 is 317.26. The one-off below is dated
    // a day after leaving, and the yearly amount fell due a day before the employment began, so
    // both are worth nothing.
    expect(benefitAnnualInYear({ ...monthly, amount: 50 }, leaving)).toBe(317.26);
    const oneOff = {
      ...yearly,
      paymentFrequency: "one-time",
      effectiveDate: "2026-10-16",
    } as const;
    expect(benefitAnnualInYear(oneOff, leaving)).toBe(0);
    const joining = { startYear: 2026, employmentStart: "2026-04-07" };
    expect(benefitAnnualInYear(yearly, joining)).toBe(0);
  });
});

describe("private medical cover", () => {
  const policy = {
    ...monthly,
    category: "medical_insurance",
    amount: 100,
    includeInPayroll: true,
    paidToEmployee: false,
    isActive: true,
  } as const;
  // `yearly` is spread after `policy` so that its amount and frequency replace the monthly ones;
  // in the other order this would be a monthly cover of 100.
  const premium = { ...policy, ...yearly, effectiveDate: "2027-07-01" } as const;

  test("counts what is payrolled and has fallen due by the payday", () => {
    const valueOn = (payDay: string, leavingDay?: string) => (records: (typeof policy)[]) =>
      medicalAnnualOf(records, 2027, { payDay, leavingDay });
    expect(valueOn("2027-04-30")([policy])).toBe(1_200);
    // Leaving on 25 July leaves 111 of 366 days: 1,200 × 111 / 366 = 363.93.
    expect(valueOn("2027-07-28", "2027-07-25")([policy])).toBe(363.93);
    expect(medicalAnnualOf([premium], 2027, { payDay: "2027-06-30" })).toBe(0);
    expect(medicalAnnualOf([premium], 2027, { payDay: "2027-07-01" })).toBe(1_200);
    for (const change of [
      { paidToEmployee: true },
      { includeInPayroll: false },
      { isActive: false },
    ]) {
      expect(medicalAnnualOf([{ ...policy, ...change }], 2027, { payDay: "2027-04-30" })).toBe(0);
    }
  });

  test("the employer's cost is that of the current cover, or else of the cover that ended last", () => {
    const ended = { ...premium, effectiveDate: "2027-04-06", endDate: "2027-08-31" } as const;
    const running = { ...policy, amount: 110, effectiveDate: "2027-09-01" } as const;
    const earlier = { ...ended, amount: 900, endDate: "2027-05-31" } as const;
    const costOn = (payDay: string) => medicalCostOf([earlier, ended, running], { payDay });
    // The running cover gives 110 × 12 = 1,320. Without it, the cover that ended in August is
    // used, not the one that ended in May, although that has a different amount. A payday in the
    // next tax year finds no cost, and without a payday the costs are added up: 1,200 + 1,320.
    expect(costOn("2027-10-28")).toBe(1_320);
    expect(medicalCostOf([earlier, ended], { payDay: "2027-10-28" })).toBe(1_200);
    expect(medicalCostOf([ended], { payDay: "2028-04-28" })).toBe(0);
    expect(medicalCostOf([ended, running])).toBe(2_520);
    const madeGood = { cost: 1_200, madeGood: 200 };
    expect(medicalCashEquivalent(madeGood)).toEqual({ costToEmployer: 1_200, cashEquiv: 1_000 });
    // The pay given up exceeds the cost, so it takes the cost's place: 1,500 − 200 = 1,300.
    expect(medicalCashEquivalent({ ...madeGood, amountForgone: 1_500 }).cashEquiv).toBe(1_300);
  });
});
