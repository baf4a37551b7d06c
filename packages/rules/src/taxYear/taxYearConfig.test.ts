/*
 * Checks the built-in tax years as data: the calendar must offer the same years as the rates, in
 * the same order, and within each year the limits must not fall from band to band.
 */
import { expect, test } from "vitest";
import { SUPPORTED_TAX_YEARS, taxYearFromStart } from "../calendar/taxCalendar.ts";
import { annualThresholds } from "../ni/niThresholds.ts";
import { config, listTaxYears } from "./taxYearConfig.ts";

test("SUPPORTED_TAX_YEARS lists exactly the years that have rates", () => {
  const offered = SUPPORTED_TAX_YEARS.map((startYear) => taxYearFromStart(startYear).label);
  expect(listTaxYears(config)).toEqual(offered);
});

test.each(Object.entries(config))("limits of %s rise from band to band", (_label, year) => {
  const { ST, LEL, PT, FUST, UEL } = annualThresholds(year.nic);
  const { england, wales, scotland: s } = year.taxBands;
  const rising = [
    [ST, LEL, PT, FUST, UEL],
    [england.basicBandLimit, england.higherBandLimit],
    [wales.basicBandLimit, wales.higherBandLimit],
    [s.starterBandLimit, s.basicBandLimit, s.intermediateBandLimit, s.higherBandLimit],
    [s.higherBandLimit, s.advancedBandLimit ?? Infinity],
  ];
  // `toSorted` returns a copy, so this compares the order as written with the sorted one. Equal
  // neighbours pass.
  for (const limits of rising) expect(limits).toEqual(limits.toSorted((a, b) => a - b));
});
