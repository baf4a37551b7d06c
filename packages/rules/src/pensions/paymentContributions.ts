/** Workplace pension contributions of one payment, before any tax relief. */
import type { TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { poundsOf } from "../money/pounds.ts";
import { wholePeriods } from "../ni/severalPeriods.ts";
import { calculatePension, type PensionInput } from "./pensionContributions.ts";
import { contributionPence } from "./pensionRelief.ts";

export interface ContributingPayment {
  pay: number;
  freq: NonNullable<PensionInput["freq"]>;
  /** Percent of qualifying earnings, as the employee's record has them. */
  employeeRate: number;
  employerRate: number;
  /**
   * For late wages: the pay is split evenly over this many periods, and each part is calculated separately.
   */
  periodsCovered?: number;
  /** Of an irregular or one-off payment. */
  earningsPeriod?: PensionInput["earningsPeriod"];
}

export function contributionsOf(
  payment: ContributingPayment,
  annualLimits: TaxYearConfig["pensionLimits"],
): { employee: number; employer: number } {
  const { pay, freq, earningsPeriod } = payment;
  const periods = wholePeriods(payment.periodsCovered ?? 1);
  const employeeRate = payment.employeeRate / 100;
  const employerRate = payment.employerRate / 100;
  const { employeePension, employerPension } = calculatePension(
    { salary: pay / periods, employeeRate, employerRate, freq, earningsPeriod },
    annualLimits,
  );
  return {
    employee: poundsOf(contributionPence(employeePension) * periods),
    employer: poundsOf(contributionPence(employerPension) * periods),
  };
}
