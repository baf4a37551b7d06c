/** Workplace pension contributions on qualifying earnings (Pensions Act 2008 s. 13). */
import type { EarningsPeriod } from "@quorvex/contracts/earningsPeriod";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { unknownFrequency } from "../calendar/annualSalary.ts";
import { shareOfYear } from "../ni/earningsPeriod.ts";

type PensionLimits = TaxYearConfig["pensionLimits"];

/** The band of qualifying earnings of one pay period, not rounded. */
export function getPensionLimits(
  annual: PensionLimits,
  freq: PayFrequency,
  earningsPeriod?: EarningsPeriod | null,
): PensionLimits {
  const share = shareOfYear(freq, earningsPeriod);
  if (!share) throw unknownFrequency(freq);
  const { n, d } = share;
  return { lowerLimit: (annual.lowerLimit * n) / d, upperLimit: (annual.upperLimit * n) / d };
}

export interface PensionInput {
  salary: number;
  /** Fractions of qualifying earnings. */
  employeeRate?: number;
  employerRate?: number;
  optOut?: boolean;
  freq?: PayFrequency;
  /** Of an irregular or one-off payment. */
  earningsPeriod?: EarningsPeriod | null;
}

export interface PensionContributions {
  employeePension: number;
  employerPension: number;
  netSalary: number;
}

/**
 * Multiplies and removes the floating-point error (2480 x 0.03 is 74.4), so that later rounding sees an exact
 * half penny. Doesn't round to pence: the contribution keeps the precision of the rate.
 */
function decimalProduct(amount: number, rate: number): number {
  return Math.round(amount * rate * 1e8) / 1e8;
}

/** Contributions before any rounding: the scheme's relief method rounds them. */
export function calculatePension(
  input: PensionInput,
  annualLimits: PensionLimits,
): PensionContributions {
  const { salary, employeeRate = 0.05, employerRate = 0.03, optOut = false, freq = "MA" } = input;
  if (optOut) return { employeePension: 0, employerPension: 0, netSalary: salary };
  const { lowerLimit, upperLimit } = getPensionLimits(annualLimits, freq, input.earningsPeriod);
  const qualifying = Math.max(0, Math.min(salary, upperLimit) - lowerLimit);
  const employeePension = decimalProduct(qualifying, employeeRate);
  return {
    employeePension,
    employerPension: decimalProduct(qualifying, employerRate),
    netSalary: salary - employeePension,
  };
}
