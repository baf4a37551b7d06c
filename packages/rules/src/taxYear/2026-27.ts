/**
 * Rates of 6 April 2026 to 5 April 2027. Those of sick pay are in `statutory/sickRules.ts`, and what employers recover of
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

export const taxYear2026: TaxYearConfig = {
  // Income Tax Act 2007 s. 45 and the transferable tenth of the allowance.
  constants: { MARRIAGE_ALLOWANCE: 1_260, ROUNDING_FACTOR: 1 },
  // GOV.UK, Rates and thresholds for employers 2026 to 2027.
  nic: {
    employee: { primaryThreshold: 12_570, upperEarningsLimit: 50_270 },
    employer: { secondaryThreshold: 5_000, employmentAllowance: 10_500 },
    freeportInvestmentZone: { upperSecondaryThreshold: 25_000 },
    lowerEarningsLimit: 6_708,
    nicCategories: niCategories,
  },
  taxBands: {
    england: restOfUk,
    wales: restOfUk,
    // PAYErout, appendix B.
    scotland: {
      personalAllowance: 12_570,
      starterBandLimit: 3_967,
      basicBandLimit: 16_956,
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
  // Social Security Benefits Up-rating Order 2026.
  statutory: { weeklyStandardRate: 194.32 },
  // GOV.UK, Rates and thresholds for employers 2026 to 2027.
  studentLoan: {
    plan1: 26_900,
    plan2: 29_385,
    plan4: 33_795,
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
      zero: 4,
      lowEmission: [
        { minMiles: 130, pct: 4 },
        { minMiles: 70, pct: 7 },
        { minMiles: 40, pct: 10 },
        { minMiles: 30, pct: 14 },
        { minMiles: 0, pct: 16 },
      ],
      midBands: [
        { from: 51, to: 54, pct: 17 },
        { from: 55, to: 59, pct: 18 },
        { from: 60, to: 64, pct: 19 },
        { from: 65, to: 69, pct: 20 },
        { from: 70, to: 74, pct: 21 },
      ],
      base75: 21,
      dieselSupplement: 4,
      max: 37,
      capitalContributionCap: 5_000,
    },
    // SI 2025/1254.
    carFuelMultiplier: 29_200,
    vanCharge: 4_170,
    vanFuelCharge: 798,
    class1ARate: 0.15,
  },
  // GOV.UK, National Minimum Wage rates from 1 April 2026.
  nmw: {
    effectiveFrom: "2026-04-01",
    bands: [
      { minAge: 21, rate: 12.71 },
      { minAge: 18, rate: 10.85 },
      { minAge: 16, rate: 8 },
    ],
    apprentice: 8,
  },
};
