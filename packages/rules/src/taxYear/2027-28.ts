/**
 * Rates of 6 April 2027 to 5 April 2028. Figures that HMRC hasn't published yet repeat the previous year's
 * and are listed in `provisional`. The minimum wage of April 2027 is left out until it is published. Sick
 * pay's rates are in `statutory/sickRules.ts`, and what employers recover of statutory pay in `rti/statutoryRecovery.ts`.
 */
import type { TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { taxYear2026 } from "./2026-27.ts";

export const taxYear2027: TaxYearConfig = {
  constants: taxYear2026.constants,
  nic: taxYear2026.nic,
  taxBands: taxYear2026.taxBands,
  statutory: taxYear2026.statutory,
  // Plan 2 is frozen at the 2026-27 threshold.
  studentLoan: taxYear2026.studentLoan,
  pensionLimits: taxYear2026.pensionLimits,
  rtiNamespaceVersion: 2,
  fpsSchemaVersion: "v2",
  bik: {
    mandatory: true,
    // Income Tax (Earnings and Pensions) Act 2003 ss. 139 to 142, as the Finance Act 2023 sets them.
    car: {
      zero: 5,
      lowEmission: [
        { minMiles: 130, pct: 5 },
        { minMiles: 70, pct: 8 },
        { minMiles: 40, pct: 11 },
        { minMiles: 30, pct: 15 },
        { minMiles: 0, pct: 17 },
      ],
      midBands: [
        { from: 51, to: 54, pct: 18 },
        { from: 55, to: 59, pct: 19 },
        { from: 60, to: 64, pct: 20 },
        { from: 65, to: 69, pct: 21 },
        { from: 70, to: 74, pct: 21 },
      ],
      base75: 21,
      dieselSupplement: 4,
      max: 37,
      capitalContributionCap: 5_000,
    },
    carFuelMultiplier: 29_200,
    vanCharge: 4_170,
    vanFuelCharge: 798,
    class1ARate: 0.15,
  },
  provisional: [
    "nic.lowerEarningsLimit",
    "taxBands.scotland",
    "statutory.weeklyStandardRate",
    "studentLoan.plan1",
    "studentLoan.plan4",
    "studentLoan.plan5",
    "bik.carFuelMultiplier",
    "bik.vanCharge",
    "bik.vanFuelCharge",
  ],
};
