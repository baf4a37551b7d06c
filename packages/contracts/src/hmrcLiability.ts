/** What an employer owes HMRC for PAYE and National Insurance, month by month. Amounts are pounds. */
import type { HmrcFrequency } from "./company.ts";
import type { StatutoryAmounts } from "./eps.ts";
import type { Day } from "./payPeriod.ts";

/** What payrolls add to the bill. */
export interface PayrollLiability {
  tax: number;
  /** The employees' and the employer's National Insurance. */
  eeNI: number;
  erNI: number;
  studentLoan: number;
  pgLoan: number;
  /** The employer's contributions on payrolled benefits, due with PAYE from 2027-28 on. */
  class1A: number;
}

/** The tax year up to the end of a tax month. */
export interface LiabilitySnapshot extends PayrollLiability {
  month: number;
  /** No payroll up to this month is still unsent. */
  final: boolean;
  payBillYtd: number;
  statutoryPaidYtd: StatutoryAmounts;
  cisSufferedYtd: number;
}

/** One month's own movement; recovery, allowance and CIS are taken off the bill. */
export interface LiabilityBreakdown extends PayrollLiability {
  statutoryRecovered: number;
  employmentAllowance: number;
  cis: number;
  levy: number;
}

export interface LiabilityMonth {
  month: number;
  state: "final" | "estimate";
  /** To pay for this month, never below 0. */
  amount: number;
  /** Below 0: a credit that later months use up. */
  carried: number;
  dueDate: Day;
  /** For the payment to HMRC. */
  reference: string;
  breakdown: LiabilityBreakdown;
}

export interface HmrcLiability {
  frequency: HmrcFrequency;
  /** The start year. */
  taxYear: number;
  months: LiabilityMonth[];
}
