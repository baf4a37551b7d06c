/*
 * Checks the pay calculations with worked amounts: a whole payment from gross to net, then the
 * pension, NI thresholds, annual conversion, tax code, veteran letter and VAT helpers. Most
 * payment cases share the 2026-27 rates, which are passed in as an argument, so another year can
 * be set against them. The helpers at the end need no rates and are tested directly.
 */
import { describe, expect, test } from "vitest";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { fromAnnualSalary, toAnnualSalary } from "../calendar/annualSalary.ts";
import { config, getConfig } from "../taxYear/taxYearConfig.ts";
import { calculatePension } from "../pensions/pensionContributions.ts";
import { calculateCompleteSalary, getNicThresholds } from "./salaryCalculator.ts";
import { getTaxCodeInfo } from "./taxCodeInfo.ts";
import { calculateVatFromGross, calculateVatFromNet } from "./vat.ts";
import { resolveVeteranCategory } from "./veteranCategory.ts";

const rates = getConfig("26-27", config);

describe("a payment from gross to net", () => {
  test("deducts tax and NICs, and no pension by default", () => {
    // The ratio is an unrounded fraction, so it is split off and compared approximately, while the
    // other amounts must match exactly.
    const { taxToGrossRatio, ...salary } = calculateCompleteSalary(
      { grossSalary: 2_500, freq: "M1" },
      rates,
    );
    // Employee NICs are 8% of 2,500 − 1,048 = 116.16, and the employer's are 15% of 2,500 − 417 =
    // 312.45. Net pay is 2,500 − 116.16 − 290.20 = 2,093.64.
    expect(salary).toEqual({
      grossSalary: 2_500,
      employeePension: 0,
      employerPension: 0,
      employeeNIC: 116.16,
      employerNIC: 312.45,
      incomeTax: 290.2,
      netSalary: 2_093.64,
      totalEmployerCost: 2_812.45,
    });
    expect(taxToGrossRatio).toBeCloseTo(16.2544, 10);
    // A zero gross would otherwise divide by zero.
    expect(calculateCompleteSalary({ grossSalary: 0 }, rates).taxToGrossRatio).toBe(0);
  });

  test("takes tax, NICs and pension each on the full gross, and the rates of the year given", () => {
    const payment = { grossSalary: 1_234.567, freq: "M1", taxCode: "SBR", optOut: false } as const;
    const salary = calculateCompleteSalary(payment, rates);
    expect(salary).toMatchObject({ grossSalary: 1_234.57, employeeNIC: 14.92, incomeTax: 246.8 });
    // The pension keeps its fractions: 5% of 1,234.567 − 520. Net pay is rounded once, after all
    // deductions: 1,234.567 − 35.72835 − 14.92 − 246.80 = 937.11865, which becomes 937.12.
    expect(salary.employeePension).toBeCloseTo(35.72835, 6);
    expect(salary.netSalary).toBe(937.12);
    const scottish = { ...payment, taxCode: "S1257L", grossSalary: 3_000 };
    const lastYear = calculateCompleteSalary(scottish, getConfig("25-26", config));
    expect(lastYear.incomeTax).not.toBe(calculateCompleteSalary(scottish, rates).incomeTax);
  });

  // On the cumulative basis, 4,000 of pay to month 2 less two months' allowance leaves 1,903
  // taxable, and 20% of that is 380.60. As 390.20 was already paid, the tax is −9.60, and
  // subtracting it lifts the net above the gross. The year-to-date figures exclude this payment.
  test("a refund raises the net pay", () => {
    const salary = calculateCompleteSalary(
      {
        grossSalary: 1_000,
        freq: "M1",
        basisNonCumulative: false,
        grossPayYTD: 3_000,
        taxPaidYTD: 390.2,
        periodNumber: 2,
      },
      rates,
    );
    expect(salary).toMatchObject({ incomeTax: -9.6, employeeNIC: 0, netSalary: 1_009.6 });
  });
});

describe("pension contributions", () => {
  // Only pay between the band's limits counts. For a month of 3,000 that is 3,000 − 520 = 2,480,
  // of which the employee pays 5% and the employer 3%. Above the upper limit the contribution
  // stops growing.
  test.each<[string, Parameters<typeof calculatePension>[0], number, number]>([
    ["of a month", { salary: 3_000, freq: "M1" }, 124, 74.4],
    ["of a month below the band", { salary: 500, freq: "M1" }, 0, 0],
    ["of a month above the band", { salary: 9_000, freq: "M1" }, 183.45833333, 110.075],
    ["of a week", { salary: 519.23, freq: "W1" }, 19.9615, 11.9769],
    ["of an irregular payment: a week's band", { salary: 519.23, freq: "IR" }, 19.9615, 11.9769],
    ["after opting out", { salary: 3_000, freq: "M1", optOut: true }, 0, 0],
  ])("%s", (_name, payment, employeePension, employerPension) => {
    expect(calculatePension(payment, rates.pensionLimits)).toEqual({
      employeePension,
      employerPension,
      netSalary: payment.salary - employeePension,
    });
  });

  // 73 days are a fifth of a year, so the lower limit is 6,240 ÷ 5 = 1,248, and 5% of the
  // remaining 752 is 37.60.
  test("follow the days that an irregular payment covers", () => {
    const earningsPeriod = { kind: "days", n: 73, days: 73, from: null, to: null } as const;
    const period = { ...earningsPeriod, defaulted: false };
    const salary = { salary: 2_000, freq: "IR", earningsPeriod: period } as const;
    expect(calculatePension(salary, rates.pensionLimits).employeePension).toBe(37.6);
  });
});

// The three upper secondary thresholds are filled from the UEL, so they must stay equal to it.
test("thresholds are returned under HMRC's names", () => {
  expect(getNicThresholds("M1", rates.nic)).toEqual({
    PT: 1_048,
    UEL: 4_189,
    UST: 4_189,
    AUST: 4_189,
    VUST: 4_189,
    ST: 417,
    LEL: 559,
    FUST_IZUST: 2_083,
  });
});

test("converts between period pay and annual pay", () => {
  expect(toAnnualSalary(100, "W2")).toBe(2_600);
  expect(fromAnnualSalary(2_600, "W2")).toBe(100);
  // Irregular pay has no number of periods in a year, so the amount is returned as it is.
  expect(fromAnnualSalary(2_600, "IR")).toBe(2_600);
  // The cast gets a value past the type checker that only unchecked data could bring; it must
  // throw instead of yielding a wrong amount.
  const unknown = "Q" as PayFrequency;
  expect(() => toAnnualSalary(100, unknown)).toThrow("Invalid salaryType: Q. Must be one of: W1");
  expect(() => calculatePension({ salary: 100, freq: unknown }, rates.pensionLimits)).toThrow(
    "Invalid salaryType: Q",
  );
});

test.each([
  ["SD2", "flat advanced scotland"],
  ["0T", "progressive england england without allowance"],
  ["K100", "standard england england"],
  ["C1257L", "standard wales wales"],
  ["s1257l", "standard england england"],
])("the code %s is %s", (code, description) => {
  const { type, rate, region, noPA } = getTaxCodeInfo(code);
  // Joining the parts lets one string per row check all four; only 0T is expected to lack the
  // allowance.
  expect(`${type} ${rate} ${region}${noPA ? " without allowance" : ""}`).toBe(description);
});

// V lasts through the day before the first anniversary, then falls back to A. A start on 29
// February ends on 28 February of the next year. Without a start date V can't be kept, and other
// letters pass through whatever the date.
test.each([
  ["V", "2025-07-01", "2026-06-30", "V"],
  ["V", "2025-07-01", "2026-07-01", "A"],
  ["V", "2028-02-29", "2029-02-28", "V"],
  ["V", "2028-02-29", "2029-03-01", "A"],
  ["V", "", "2026-07-01", "A"],
  ["M", "2020-01-01", "2026-07-01", "M"],
])("letter %s of a veteran since %s is on %s %s", (letter, start, asOf, result) => {
  expect(resolveVeteranCategory(letter, start, asOf)).toBe(result);
});

test("VAT on VAT-exclusive and VAT-inclusive prices", () => {
  expect(calculateVatFromNet(100, 20)).toEqual({ net: 100, vat: 20, gross: 120 });
  expect(calculateVatFromGross(120, 20)).toEqual({ net: 100, vat: 20, gross: 120 });
  // 100 ÷ 1.2 rounds to 83.33, and the VAT of 16.67 makes the two parts add up to the gross again.
  expect(calculateVatFromGross(100, 20)).toEqual({ net: 83.33, vat: 16.67, gross: 100 });
});
