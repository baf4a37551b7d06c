/** What an employer owes HMRC for PAYE and National Insurance, month by month. Amounts are pounds. */
import type { HmrcFrequency } from "./company.ts";
import type { StatutoryAmounts } from "./eps.ts";
import type { Day, TaxYearLabel } from "./payPeriod.ts";

/** The amounts that payrolls add to the liability. */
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

/** The change in one month. Recovered pay, the Employment Allowance and CIS deductions reduce the liability. */
export interface LiabilityBreakdown extends PayrollLiability {
  statutoryRecovered: number;
  employmentAllowance: number;
  cis: number;
  levy: number;
}

/** Whether an EPS has reported recovered statutory pay, and in time for the payment that it lowers. */
export type RecoveryReported = "inTime" | "late" | "no";

export interface LiabilityMonth {
  month: number;
  state: "final" | "estimate";
  /** To pay for this month, never below 0. The months of a quarter add up to its one payment. */
  amount: number;
  /** Negative for a credit that is carried forward to later months. */
  carried: number;
  /** `amount` less the lines of the breakdown: what the month adds to the credit, or negative for what it uses. */
  credit: number;
  dueDate: Day;
  /** Of a month that is paid in another way than `HmrcLiability.frequency`, which was changed later. */
  frequency?: HmrcFrequency;
  /** The reference to quote when paying HMRC. */
  reference: string;
  breakdown: LiabilityBreakdown;
  /**
   * The previous payroll software reported a part of this month or quarter, which is due on top of `amount`. Only on
   * the first month of a quarter.
   */
  alsoReportedBefore?: true;
  /** Only with recovered statutory pay. HMRC asks for more until an EPS has reported it. */
  recoveryReported?: RecoveryReported;
}

export interface HmrcLiability {
  frequency: HmrcFrequency;
  /** The start year of the tax year. */
  taxYear: number;
  months: LiabilityMonth[];
  /** The tax year whose rates the recovered statutory pay has, if its own aren't known yet. */
  recoveryRatesOf?: TaxYearLabel;
  /** The Employment Allowance that the year's previous payroll software used. */
  allowanceUsedBefore?: number;
  /** The first month here for which too little of the allowance was left. */
  allowanceEndsIn?: number;
  /** The credit that the previous software left at HMRC, as far as its figures of the staff here show. */
  creditBefore?: number;
  /** An EPS has reported CIS deductions, and nobody has entered how much of them the previous software set off. */
  isCisSetOffOpen?: true;
  /** Employer NICs are due, not just for one director, and no EPS has claimed the Employment Allowance or stopped it. */
  mayClaimAllowance?: true;
}
