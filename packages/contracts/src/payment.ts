/** What a payroll keeps of its one payment: the periods that it covers and its own figures. */
import type { Day, PayFrequency, PeriodBasis } from "./payPeriod.ts";

/** A pay period of a scheduled frequency. */
export interface PeriodItem {
  freq: PayFrequency;
  basis: PeriodBasis;
  number: number;
  start: Day;
  end: Day;
}

/** Why a payment can't cover several periods even though some were missed. */
export type NoMultiReason = "director" | "statutory" | "pensionPayee";

export type CoverageReason =
  | NoMultiReason
  | "irregular"
  | "annual"
  | "noPrior"
  | "priorUnknown"
  | "tooMany"
  | "noGap"
  | "priorYearOnly"
  | "extraWeek"
  | "ok";

/** Which pay periods a payment may cover. */
export interface PeriodCoverage {
  current: PeriodItem | null;
  /** Whole periods of this tax year without a payment, oldest first. */
  missed: PeriodItem[];
  allowMulti: boolean;
  reason: CoverageReason;
  maxPeriodsCovered: number;
  /** Unpaid periods of the tax year before: their arrears need a payment of their own. */
  priorYearMissed: number;
}

/** The figures of one payment, in pounds. A later payment in the same period is added to them. */
export interface InPeriodFigures {
  nicEarnings: number;
  loanEarnings: number;
  pensionEarnings: number;
  eeNIC: number;
  erNIC: number;
  studentLoan: number;
  pgLoan: number;
  eePension: number;
  erPension: number;
  /** The employee's pension contribution before relief at source; older payrolls deducted it whole. */
  eePensionGross?: number;
  /** Payrolled benefits. */
  pbik?: number;
  /** Taxable pay; on older payrolls it is the same as `nicEarnings`. */
  taxEarnings?: number;
  letter?: string;
}
