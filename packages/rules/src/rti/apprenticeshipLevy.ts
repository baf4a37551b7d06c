/** The Apprenticeship Levy, which only employers with a pay bill above their allowance pay. */
import { penceOf } from "../money/pounds.ts";

/** Pounds a year (Finance Act 2016 s. 99); connected companies share it (s. 101). */
export const MAX_LEVY_ALLOWANCE = 15_000;
/** 0.5 % of the pay bill (Finance Act 2016 s. 99). */
const LEVY_PER_THOUSAND = 5;

/** The levy due in the tax year up to the end of a tax month, in whole pounds. */
export function levyDue(input: {
  payBillYTD: number;
  annualAllowance: number;
  taxMonth: number;
}): number {
  const allowancePence = penceOf(Math.min(input.annualAllowance, MAX_LEVY_ALLOWANCE));
  // In units of 1/12,000 of a penny, so that both terms are integers.
  const levy = penceOf(input.payBillYTD) * LEVY_PER_THOUSAND * 12;
  const allowance = allowancePence * input.taxMonth * 1000;
  return Math.max(0, Math.floor((levy - allowance) / (12_000 * 100)));
}
