/** What a change of an employee's pay frequency would mean, as the server plans it and the desktop shows it. */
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

/** Clients have a text for each code, which the figures fill. */
export type PayFrequencyWarning = {
  /** The user has to tick it before the change is made. */
  mustAck: boolean;
} & (
  | ({ code: "GAP" } & PeriodGap)
  | { code: "ANNUAL_SALARY"; annual: number; perPeriod: number }
  | { code: "HOURS_RESCALED"; before: number; after: number }
  | { code: "ANNUAL_BENEFITS_RESPREAD" | "ANNUAL_BENEFITS_OTHER_YEAR"; count: number }
  | { code: PayFrequencyNotice }
);

/** Pay some more periods at the old frequency first, and fewer days are left out. */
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
  /** Why it isn't. */
  blockedBy: "SAME_FREQUENCY" | "ONE_OFF_AFTER_PAYMENT" | null;
  from: PayFrequency | null;
  to: PayFrequency;
  /** The record's revision that the plan was made for. */
  rev: number;
  /** Null for somebody who has never been paid. */
  lastPaid: PaidPeriod | null;
  firstPeriod: PlannedPeriod;
  gap: PeriodGap | null;
  warnings: PayFrequencyWarning[];
  betterSwitchPoints: SwitchPoint[];
}
