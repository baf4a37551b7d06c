/** Statutory pay in one payment: the rates that it is worked on, and what the payroll keeps of it. */
import type { SickPayMode, StatutoryLeaveType } from "./employee.ts";
import type { Day, DayRange, TaxYearLabel } from "./payPeriod.ts";

/** A tax year's weekly figures; null where the year has none. */
export interface StatutoryYearRates {
  /** The standard rate of the six leave payments. */
  standardWeeklyPence: number | null;
  /** The lower earnings limit. */
  lelWeeklyPence: number | null;
}

export type StatutoryRates = Readonly<Record<TaxYearLabel, StatutoryYearRates>>;

/** The leave days that a payroll paid for one type of leave. */
export interface StatutoryPaidSpan {
  leaveStart: Day;
  from: Day;
  to: Day;
  pence: number;
  /** Identifies the child, to tell one leave from another. */
  childKey: Day | null;
}

/** Only types that paid something are in it. */
export type StatutoryPaid = Partial<Record<StatutoryLeaveType, StatutoryPaidSpan>>;

export type SickRateBasis = "flat" | "awe" | "protected";

/** The paid days of one week, from Sunday, at one rate. */
export interface SickPaySegment {
  weekStart: Day;
  /** The index of the first absence in the record, and the indexes of all absences. */
  ai: number;
  ais: number[];
  payMode: SickPayMode;
  /** The tax year whose rules apply to the first day. */
  regime: TaxYearLabel;
  days: Day[];
  /** Qualifying days of the whole week. */
  qdsInWeek: number;
  /** Pounds, for display only. */
  weeklyRate: number;
  rateBasis: SickRateBasis;
  amountPence: number;
}

export type SickPayWarning =
  | "SSP_AWE_MISSING"
  | "SSP_LEL_BEFORE_6_APRIL_2026"
  | "SSP_REG5_EXCLUDED"
  | "SSP_LIMIT_REACHED"
  | "SSP_RATE_YEAR_ESTIMATED"
  | "SSP_NO_PERIOD"
  | "SSP_NOT_IN_THIS_PAYMENT"
  | "SSP_OPEN_ABSENCE_ASSUMED";

/** Statutory sick pay of one payment. */
export interface SickPayment {
  period: DayRange;
  sspPence: number;
  segments: SickPaySegment[];
  /** What the sick days take off the contractual pay. */
  deductionPence: number;
  /** The effect of the sickness on the gross pay; negative for a reduction. */
  grossAdjustPence: number;
  /** The basic pay that the payslip shows beside the sick pay. */
  salaryShownPence: number | null;
  paidDays: Day[];
  warnings: SickPayWarning[];
  /** True if this kind of payment never includes sick pay. The figures below are then absent. */
  skipped?: true;
  totalPence?: number;
  grossPence?: number;
  /** The qualifying days deducted for sickness, and the qualifying days in the period. */
  sickQdsDeduct?: number;
  periodQds?: number;
}
