/**
 * Rates of 6 April 2025 to 5 April 2026. Those of sick pay are in `statutory/sickRules.ts`, and what employers recover of
 * statutory pay in `rti/statutoryRecovery.ts`.
 */
import type { RestOfUkBands, TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { niCategories } from "./niCategories.ts";

/** PAYErout, appendix A. */
const restOfUk: RestOfUkBands = {
  personalAllowance: 12_570,
  basicBandLimit: 37_700,
  higherBandLimit: 125_140,
  rates: { basic: 0.2, higher: 0.4, additional: 0.45 },
};

export const taxYear2025: TaxYearConfig = {
  // Income Tax Act 2007 s. 45 and the transferable tenth of the allowance.
  constants: { MARRIAGE_ALLOWANCE: 1_260, ROUNDING_FACTOR: 1 },
  // GOV.UK, Rates and thresholds for employers 2025 to 2026.
  nic: {
    employee: { primaryThreshold: 12_570, upperEarningsLimit: 50_270 },
    employer: { secondaryThreshold: 5_000, employmentAllowance: 10_500 },
    freeportInvestmentZone: { upperSecondaryThreshold: 25_000 },
    lowerEarningsLimit: 6_500,
    nicCategories: niCategories,
  },
  taxBands: {
    england: restOfUk,
    wales: restOfUk,
    // PAYErout, appendix B.
    scotland: {
      personalAllowance: 12_570,
      starterBandLimit: 2_827,
      basicBandLimit: 14_921,
      intermediateBandLimit: 31_092,
      higherBandLimit: 62_430,
      advancedBandLimit: 125_140,
      rates: {
        starter: 0.19,
        basic: 0.2,
        intermediate: 0.21,
        higher: 0.42,
        advanced: 0.45,
        top: 0.48,
      },
    },
  },
  // Social Security Benefits Up-rating Order 2025.
  statutory: { weeklyStandardRate: 187.18 },
  // GOV.UK, Rates and thresholds for employers 2025 to 2026. Plan 5 is not collected before April 2026.
  studentLoan: {
    plan1: 26_065,
    plan2: 28_470,
    plan4: 32_745,
    plan5: 25_000,
    pgThreshold: 21_000,
    rate: 0.09,
    pgRate: 0.06,
  },
  // The Automatic Enrolment (Earnings Trigger and Qualifying Earnings Band) Order, SI 2021/314.
  pensionLimits: { lowerLimit: 6_240, upperLimit: 50_270 },
  rtiNamespaceVersion: 1,
  fpsSchemaVersion: "v1",
  bik: {
    mandatory: false,
    // HMRC booklet 480, appendix 2.
    car: {
      zero: 3,
      lowEmission: [
        { minMiles: 130, pct: 3 },
        { minMiles: 70, pct: 6 },
        { minMiles: 40, pct: 9 },
        { minMiles: 30, pct: 13 },
        { minMiles: 0, pct: 15 },
      ],
      midBands: [
        { from: 51, to: 54, pct: 16 },
        { from: 55, to: 59, pct: 17 },
        { from: 60, to: 64, pct: 18 },
        { from: 65, to: 69, pct: 19 },
        { from: 70, to: 74, pct: 20 },
      ],
      base75: 21,
      dieselSupplement: 4,
      max: 37,
      capitalContributionCap: 5_000,
    },
    // SI 2024/1349.
    carFuelMultiplier: 28_200,
    vanCharge: 4_020,
    vanFuelCharge: 769,
    class1ARate: 0.15,
  },
  // GOV.UK, National Minimum Wage rates from 1 April 2025.
  nmw: {
    effectiveFrom: "2025-04-01",
    bands: [
      { minAge: 21, rate: 12.21 },
      { minAge: 18, rate: 10 },
      { minAge: 16, rate: 7.55 },
    ],
    apprentice: 7.55,
  },
};
