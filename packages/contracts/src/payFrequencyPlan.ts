/** The effects of changing an employee's pay frequency, as the server plans them and the desktop shows them. */
import type { DayRange, PayFrequency, PeriodIdentity } from "./payPeriod.ts";

export interface PaidPeriod extends DayRange {
  /** The frequency at which it was paid. */
  freq: PayFrequency;
}

export type PlannedPeriod = Omit<PeriodIdentity, "extra" | "source">;

/** Days that fall in no pay period, the first and the last of them included. */
export interface PeriodGap extends DayRange {
  days: number;
}

/** The warnings that need no figures. */
export type PayFrequencyNotice =
  | "LESS_OFTEN"
  | "TO_IRREGULAR"
  | "STATUTORY_ACTIVE"
  | "SAME_RECORD"
  | "W2W4_MIDYEAR"
  | "PENSION_PRP";

/** Clients have a text for each code and fill in the figures. */
export type PayFrequencyWarning = {
  /** True if the user must acknowledge the warning before the change is made. */
  mustAck: boolean;
} & (
  | ({ code: "GAP" } & PeriodGap)
  | { code: "ANNUAL_SALARY"; annual: number; perPeriod: number }
  | { code: "HOURS_RESCALED"; before: number; after: number }
  | { code: "ANNUAL_BENEFITS_RESPREAD" | "ANNUAL_BENEFITS_OTHER_YEAR"; count: number }
  | { code: PayFrequencyNotice }
);

/** A later date for the change: paying more periods at the old frequency first leaves a smaller gap. */
export interface SwitchPoint {
  oldPayments: number;
  /** The first and the last of those periods. */
  oldFrom: PlannedPeriod;
  oldTo: PlannedPeriod;
  firstPeriod: PlannedPeriod;
  gapDays: number;
}

export interface PayFrequencyPlan {
  allowed: boolean;
  /** Why the change is not allowed. */
  blockedBy: "SAME_FREQUENCY" | "ONE_OFF_AFTER_PAYMENT" | null;
  from: PayFrequency | null;
  to: PayFrequency;
  /** The employee's `payrollRev` when the plan was made. */
  rev: number;
  /** Null for somebody who has never been paid. */
  lastPaid: PaidPeriod | null;
  firstPeriod: PlannedPeriod;
  gap: PeriodGap | null;
  warnings: PayFrequencyWarning[];
  betterSwitchPoints: SwitchPoint[];
}
