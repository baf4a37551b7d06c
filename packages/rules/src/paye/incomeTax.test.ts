import type { PayFrequency, PeriodBasis } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { config, getConfig } from "../taxYear/taxYearConfig.ts";
import { appIncomeTax, type IncomeTaxInput, irregularWeeks } from "./incomeTax.ts";
import { payeTax, period1Allowance } from "./payeTax.ts";
import { fromU } from "./units.ts";

const { taxBands } = getConfig("26-27", config);

const taxOf = (payment: Omit<IncomeTaxInput, "taxBands">) => appIncomeTax({ ...payment, taxBands });
/** Inputs for a cumulative payment with the given year to date. */
const cumulative = (grossPayYTD: number, taxPaidYTD: number, periodNumber: number) => ({
  basisNonCumulative: false,
  grossPayYTD,
  taxPaidYTD,
  periodNumber,
});

test.each([
  [0, 0, 0],
  [500, 96.33, 417.42],
  [1000, 192.49, 834.09],
  [1100, 211.73, 917.43],
  [1257, 241.92, 1048.26],
])("code number %i gives free pay of %d a week and %d a month", (code, weekly, monthly) => {
  expect(fromU(period1Allowance(code, 52))).toBe(weekly);
  expect(fromU(period1Allowance(code, 12))).toBe(monthly);
});

describe("the tax of one payment", () => {
  test.each<[string, Omit<IncomeTaxInput, "taxBands">, number]>([
    ["a month", { salary: 2_401, code: "1257L" }, 270.4],
    ["a month in the basic band", { salary: 2_500, code: "1257L" }, 290.2],
    // 3,141.94 are taxed: the band's limit of 3,141.67 counts as 3,142.
    ["a month within a pound of the higher band", { salary: 4_190.2, code: "1257L" }, 628.2],
    ["a month in the higher band", { salary: 5_000, code: "1257L" }, 952.06],
    ["a month in the additional band", { salary: 15_000, code: "1257L" }, 5_128.2],
    ["a week", { salary: 2_000, code: "1257L", freq: "IR", weeksSinceLastPayment: 1 }, 558.2],
    ["a month on a K code", { salary: 1_000, code: "K100" }, 216.8],
    ["a month without free pay", { salary: 925.5, code: "BR" }, 185],
    ["a month in Scotland", { salary: 2_000, code: "S1257L" }, 186.89],
    ["a penny that floating point loses", { salary: 1_133.26, code: "S1257L" }, 16.15],
    ["the bare letter of Scotland", { salary: 2_000, code: " s " }, 186.89],
    ["the top rate of Scotland", { salary: 1_000, code: "SD3" }, 480],
    ["less than the free pay", { salary: 1_000, code: "1257L" }, 0],
    ["a negative payment", { salary: -500, code: "BR" }, 0],
    [
      "a month after a year to date",
      { salary: 2_000, code: "1257L", ...cumulative(12_000, 1_000, 7) },
      332.4,
    ],
    ["a first month of the year", { salary: 2_500, code: "1257L", ...cumulative(0, 0, 1) }, 290.2],
    ["a refund", { salary: 0, code: "1257L", ...cumulative(2_500, 290.2, 2) }, -209.6],
    ["all tax back on NT", { salary: 1_000, code: "NT", ...cumulative(2_000, 190.2, 2) }, -190.2],
    ["no refund without a year to date", { salary: 1_000, code: "NT", taxPaidYTD: 190 }, 0],
  ])("%s", (_name, payment, tax) => {
    expect(taxOf(payment)).toBe(tax);
  });

  test("a cumulative request with incomplete year-to-date figures is taxed non-cumulatively", () => {
    const known = { salary: 2_500, code: "1257L", ...cumulative(10_000, 100, 5) };
    expect(taxOf(known)).not.toBe(290.2);
    for (const unknown of ["grossPayYTD", "taxPaidYTD", "periodNumber"]) {
      expect(taxOf({ ...known, [unknown]: null })).toBe(290.2);
    }
  });

  test("tax takes no more than half of the pay less its benefits, on every code", () => {
    const payment = {
      pay: 300,
      pbik: 200,
      priorPayToDate: 0,
      priorTaxToDate: 0,
      basis: "month",
      n: 1,
      nonCumulative: true,
      taxBands,
    } as const;
    expect(payeTax({ ...payment, code: "K1000" })).toEqual({
      tax: 50,
      taxDueToDate: 50,
      taxablePayToDate: 1_134.09,
      freePayToDate: -834.09,
      limited: true,
    });
    expect(payeTax({ ...payment, code: "BR" })).toMatchObject({ tax: 50, limited: true });
    expect(payeTax({ ...payment, pbik: 0, code: "BR" })).toMatchObject({ tax: 60, limited: false });
    expect(payeTax({ ...payment, pbik: 301, code: "BR" }).tax).toBe(0);
    // Half a penny is the employee's.
    expect(payeTax({ ...payment, pay: 300.01, code: "BR" }).tax).toBe(50);
  });

  test("a code that HMRC doesn't know, or has no rate for, stops the calculation", () => {
    expect(() => taxOf({ salary: 1_000, code: "1257P" })).toThrow('unsupported tax code "1257P"');
    for (const code of ["D2", "CD2", "SD4"]) {
      expect(() => taxOf({ salary: 1_000, code })).toThrow(`no rate for tax code "${code}"`);
    }
  });
});

const earlier = { priorPayToDate: 9_000, priorTaxToDate: 1_000 };
test.each<[PayFrequency, number | null, PeriodBasis, number, "cumulative" | "alone"]>([
  ["W1", 30, "week", 30, "cumulative"],
  ["W2", 5, "week", 6, "cumulative"],
  ["W4", 5, "week", 8, "cumulative"],
  ["M3", 4, "month", 6, "cumulative"],
  ["M6", 7, "month", 12, "cumulative"],
  ["MA", 1, "month", 12, "cumulative"],
  ["IO", 30, "week", 30, "cumulative"],
  ["IR", 53, "week", 52, "cumulative"],
  ["W1", 53, "week", 1, "alone"],
  ["W2", 54, "week", 2, "alone"],
  ["W4", 56, "week", 4, "alone"],
  ["M1", 13, "month", 1, "alone"],
  ["W4", null, "week", 4, "alone"],
  ["M3", null, "month", 3, "alone"],
  ["IR", null, "week", 6, "alone"],
])("%s in period %s is taxed on the %s table %i, %s", (freq, periodNumber, basis, n, how) => {
  const payment = {
    salary: 4_000,
    code: "1257L",
    freq,
    weeksSinceLastPayment: 6,
    ...cumulative(earlier.priorPayToDate, earlier.priorTaxToDate, 0),
    periodNumber,
  };
  const nonCumulative = how === "alone";
  const onTable = { pay: 4_000, pbik: 0, ...earlier, code: "1257L", basis, n, nonCumulative };
  expect(taxOf(payment)).toBe(payeTax({ ...onTable, taxBands }).tax);
});

test("week 53 after a year of weekly pay is taxed on the week 1 table", () => {
  const payment = { salary: 1_000, code: "1257L", freq: "W1" } as const;
  expect(taxOf({ ...payment, ...cumulative(52_000, 8_000, 53) })).toBe(158.2);
});

test.each([
  [10, 4, null, 6],
  [10, null, 6, 4],
  [10, null, null, 10],
  [10, 10, null, 1],
  [10, 4, 2, 6],
  [53, null, null, 52],
  [53, 50, null, 2],
])("week %i, last paid in %s, started in %s, covers %i weeks", (week, previous, start, weeks) => {
  expect(irregularWeeks(week, previous, start)).toBe(weeks);
});
