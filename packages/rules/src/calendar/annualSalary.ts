/** Converts between pay per period and annual pay. */
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { IRREGULAR, PERIODS_PER_YEAR } from "./payPeriods.ts";

export function unknownFrequency(freq: string): RangeError {
  return new RangeError(
    `Invalid salaryType: ${freq}. Must be one of: W1, W2, W4, M1, M3, M6, MA, IO, IR`,
  );
}

/** Irregular and one-off pay count as one period per year. */
function periodsPerYear(freq: PayFrequency): number {
  const periods = IRREGULAR.includes(freq) ? 1 : PERIODS_PER_YEAR[freq];
  if (periods === undefined) throw unknownFrequency(freq);
  return periods;
}

export function toAnnualSalary(salary: number, freq: PayFrequency): number {
  return salary * periodsPerYear(freq);
}

export function fromAnnualSalary(annual: number, freq: PayFrequency): number {
  return annual / periodsPerYear(freq);
}
