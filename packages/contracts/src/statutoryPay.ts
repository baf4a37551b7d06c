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

/**
 * What an earlier payment paid as leave for days that aren't leave by the record of now. The payment that says so takes it off the
 * year to date, so that HMRC doesn't pay it back.
 */
export interface OverpaidLeave {
  type: StatutoryLeaveType;
  /** Of the earlier payment. */
  payday: Day;
  days: Day[];
  /** Below 0 if days of an earlier correction are leave after all. */
  pence: number;
}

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

/**
 * What a payment did with a day of sickness. Each day is settled once, so a later payment only looks at open days.
 * - "paid": it paid sick pay for the day.
 * - "refused": the rules give no sick pay for the day.
 * - "named": the review told the clerk to settle the day by hand. Nothing was paid or taken.
 * - "open": the earnings were missing, or there was too little salary to take the day off.
 * - "removed": an earlier payment counted the day as sickness, and the record no longer does. The review named it.
 */
export type SickDayOutcome = "paid" | "refused" | "named" | "open" | "removed";

export interface SettledSickDay {
  day: Day;
  outcome: SickDayOutcome;
  /** The sick pay for the day. It was paid only if the outcome is "paid". Missing if none is due. */
  sspPence?: number;
  /** What the payment took off the salary for the day. Missing if it took nothing off. */
  takenPence?: number;
  /** For a removed day: the salary that was taken off, less the sick pay. Missing if no salary was taken off. */
  owedPence?: number;
}

/** The pay of one working day as a fraction, because several days are rounded together. */
export interface DayPay {
  /** The salary of the periods that the payment covers. */
  pence: number;
  /** The working days in these periods. Missing if the record didn't tell them yet. */
  days?: number;
}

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
