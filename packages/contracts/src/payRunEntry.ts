/**
 * One payment in the desktop's pay-run request. Typed values are `unknown` until a rule has parsed them. Empty
 * inputs are omitted: a missing amount means 0, and a missing text means none.
 */
import type { Day } from "./payPeriod.ts";
import type { DeductionFigures, PaymentFigures, PaymentValues } from "./paymentResult.ts";
import type { PaidHours, PayrollAdditions, SettledAdvice } from "./payroll.ts";

type AsTyped<Values> = { readonly [Field in keyof Values]?: unknown } | null;

/** Pounds and hours of this payment. */
export interface SalaryEntry {
  /** "hourly", or else a fixed salary. */
  salaryType: unknown;
  /** The salary of the periods that the payment covers. */
  fixedSalary: unknown;
  workingHours: unknown;
  /** The hours before those of holidays and sick days were taken off. */
  hoursBeforeReduce: unknown;
  hourlyPrice: unknown;
  /** The basic pay beside a leave that replaces the salary: that of the days outside the leave. Older desktops leave it out. */
  salaryPart: unknown;
}

/** The inputs of a payment, without any calculated figure. */
export interface PayRunEntry {
  employeeId: string;
  paymentDate: Day;
  salaryDetails?: AsTyped<SalaryEntry>;
  additionalFields?: AsTyped<PayrollAdditions>;

  /** 1 unless missed pay periods are paid with this one. */
  periodsCovered?: unknown;
  /** An extra payment in a period that was paid already. */
  supplementary?: unknown;
  /** The days that an irregular or one-off payment covers. */
  irregularPeriod?: AsTyped<{ from: Day; to: Day }>;
  /** Asks for a payment after leaving, "regular" or "irregular". */
  paymentAfterLeaving?: AsTyped<{ type: string }>;
  /** True for a leaver's last payment when its payday is before the leaving date. */
  finalPayment?: unknown;

  /** The hours behind the typed overtime pay. They are only shown: the pay doesn't depend on them. */
  overtimeHours?: unknown;
  onStrike?: unknown;
  adjustments?: unknown;
  closedYearArrears?: AsTyped<{ amount: number }>;
  hourLines?: unknown;
  /** True if the normal hours have several rates; the basic pay is then the total of their lines. */
  basicFromLines?: unknown;
  /** The hours import that the lines come from. */
  timesheetImportId?: unknown;
  hoursByWeek?: unknown;
  holiday?: unknown;
  lateReason?: unknown;
  /** Older desktops leave it out. */
  advice?: readonly SettledAdvice[] | null;
  /** For which days the hours are. */
  paidHours?: readonly PaidHours[] | null;
  /** True if the review names the sick days that the clerk has to settle by hand. Older desktops don't. */
  namesSickDays?: unknown;
  /** True if the desktop's review names leave pay for days that aren't leave any more. */
  namesOverpaidLeave?: unknown;
  /** True if the sick days of the payment's own period are left to the next one. A final payment settles them all the same. */
  sickDaysWait?: unknown;
}

/** The entry with the desktop's calculated figures. The server compares them with its own and never stores them. */
export interface SentPayRunEntry
  extends
    PayRunEntry,
    Partial<Record<keyof Omit<PaymentFigures, "deductionDetails" | "calculatedValues">, unknown>> {
  deductionDetails?: AsTyped<DeductionFigures>;
  calculatedValues?: AsTyped<PaymentValues>;
}
