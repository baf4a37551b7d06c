/** What the review shows. The wizard and a stored pay run both provide it, so both look the same. */
import type { FinalChoice } from "@quorvex/contracts/finalSubmission";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import {
  calculatePayrollSummary,
  type RowSummary,
  type SummarisedPayroll,
} from "../payment/rowSummary.ts";
import type { FoundWarning } from "../warnings/warnings.ts";

export interface ReviewedRow {
  /** The employee's id. */
  id: string;
  name: string;
  /** Null if the payment is refused. */
  summary: RowSummary | null;
  payFreq: string | null;
  lateReason?: string;
  /** Which days the deduction for sick days is for. Only the wizard has them. */
  sickDaysOff?: string;
  /** See `RowBreakdown`. Only the wizard has it. */
  taxNote?: string | null;
  /** Why the payment has no figures, in the user's language. */
  refusal?: string;
  /** What the hours file says of the employee, and that needs no answer. Only the wizard has it. */
  notes?: string | null;
  /** What to check before sending. Only the wizard has them. */
  warnings?: readonly FoundWarning[];
}

export interface ReviewRun {
  payrollDetails: readonly ReviewedRow[];
  paymentDate: Day | null;
  finalChoice: FinalChoice;
  /** These two are for stored runs only. */
  fpsStatus?: SubmissionStatus | null;
  reportedOn?: Day | null;
}

/** The row of a stored payroll. */
export function reviewedRowOf(id: string, name: string, payroll: SummarisedPayroll): ReviewedRow {
  const { payFreq, lateReason } = payroll.payment;
  return { id, name, payFreq, lateReason, summary: calculatePayrollSummary(payroll) };
}
