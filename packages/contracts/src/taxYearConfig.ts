/** The figures of one tax year: pounds a year and fractions (0.2 is 20 %) unless a field says otherwise. */
import type { Day, TaxYearLabel } from "./payPeriod.ts";

export interface NiCategoryRates {
  employee: { belowPT: number; PTtoUEL: number; aboveUEL: number };
  employer: number;
  description: string;
  guidance: string;
}

export interface NicConfig {
  employee: { primaryThreshold: number; upperEarningsLimit: number };
  employer: { secondaryThreshold: number; employmentAllowance?: number };
  freeportInvestmentZone?: { upperSecondaryThreshold: number };
  lowerEarningsLimit?: number;
  nicCategories: Readonly<Record<string, NiCategoryRates>>;
}

/** Band limits are cumulative widths of taxable pay after free pay (PAYErout appendices A and B). */
export interface RestOfUkBands {
  personalAllowance: number;
  basicBandLimit: number;
  higherBandLimit: number;
  rates: { basic: number; higher: number; additional: number };
}

export interface ScottishBands {
  personalAllowance: number;
  starterBandLimit: number;
  basicBandLimit: number;
  intermediateBandLimit: number;
  higherBandLimit: number;
  /** Only in years with six bands, as is the rate. */
  advancedBandLimit?: number;
  rates: {
    starter: number;
    basic: number;
    intermediate: number;
    higher: number;
    advanced?: number;
    top: number;
  };
}

export interface TaxBands {
  england: RestOfUkBands;
  wales: RestOfUkBands;
  scotland: ScottishBands;
}

export interface StudentLoanConfig {
  plan1: number;
  plan2: number;
  plan4: number;
  plan5: number;
  pgThreshold: number;
  rate: number;
  pgRate: number;
}

/** Car percentages are whole percent, the charges pounds a year. */
export interface BenefitInKindConfig {
  /** Whether cars, fuel, vans and medical cover must go through the payroll. */
  mandatory: boolean;
  car: {
    zero: number;
    lowEmission: readonly { minMiles: number; pct: number }[];
    midBands: readonly { from: number; to: number; pct: number }[];
    base75: number;
    dieselSupplement: number;
    max: number;
    capitalContributionCap: number;
  };
  carFuelMultiplier: number;
  vanCharge: number;
  vanFuelCharge: number;
  class1ARate: number;
}

/** Hourly minimum wages, in force for one year from `effectiveFrom`. */
export interface MinimumWageConfig {
  effectiveFrom: Day;
  bands: readonly { minAge: number; rate: number }[];
  apprentice: number | null;
}

export interface TaxYearConfig {
  constants: { MARRIAGE_ALLOWANCE: number; ROUNDING_FACTOR: number };
  nic: NicConfig;
  taxBands: TaxBands;
  statutory: { weeklyStandardRate: number };
  studentLoan: StudentLoanConfig;
  pensionLimits: { lowerLimit: number; upperLimit: number };
  /** The version segment of the year's FPS namespace. */
  rtiNamespaceVersion: number;
  fpsSchemaVersion: string;
  bik?: BenefitInKindConfig;
  nmw?: MinimumWageConfig;
  /** Dotted paths of the figures that HMRC hasn't published yet and that repeat the previous year's. */
  provisional?: readonly string[];
}

/** The rates that a calculation is given: every tax year that it may need. */
export type TaxYearRates = Readonly<Record<TaxYearLabel, TaxYearConfig>>;
