/**
 * One payment of a pay run as the desktop asks for it. A client can send anything, so every value that somebody
 * types is unknown until its rule has read it. What stays empty is left out: a missing amount is 0, an empty text none.
 */
import type { Day } from "./payPeriod.ts";
import type { DeductionFigures, PaymentFigures, PaymentValues } from "./paymentResult.ts";
import type { PayrollAdditions } from "./payroll.ts";

type AsTyped<Values> = { readonly [Field in keyof Values]?: unknown } | null;

/** Pounds and hours of this payment. */
export interface SalaryEntry {
  /** "hourly", or else a fixed salary. */
  salaryType: unknown;
  /** The salary of the periods that the payment covers. */
  fixedSalary: unknown;
  workingHours: unknown;
  hourlyPrice: unknown;
  /** What is paid of it while statutory pay takes its place; without it, the days outside the leave. */
  salaryPart: unknown;
}

/** The inputs of a payment, and no figure that somebody worked out. */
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
  /** The last payment, although its payday lies before the leaving date. */
  finalPayment?: unknown;

  onStrike?: unknown;
  adjustments?: unknown;
  closedYearArrears?: AsTyped<{ amount: number }>;
  hourLines?: unknown;
  /** The normal hours have several rates, so that the basic pay is their lines' total. */
  basicFromLines?: unknown;
  /** The hours import that the lines come from. */
  timesheetImportId?: unknown;
  hoursByWeek?: unknown;
  holiday?: unknown;
  lateReason?: unknown;
}

/** The same with the figures that the desktop worked out, which are compared and never stored. */
export interface SentPayRunEntry
  extends
    PayRunEntry,
    Partial<Record<keyof Omit<PaymentFigures, "deductionDetails" | "calculatedValues">, unknown>> {
  deductionDetails?: AsTyped<DeductionFigures>;
  calculatedValues?: AsTyped<PaymentValues>;
}
