/**
 * An employee's earlier payroll, with the fields that later payments need. The wizard and the server read the
 * same rows, so both continue from the same figures.
 */
import type { StoredDate } from "./employee.ts";
import type { Day, PeriodIdentity } from "./payPeriod.ts";
import type { FiguresToDate, Payroll, PayrollAdditions, PayrollPayment } from "./payroll.ts";
import type { SubmissionStatus } from "./payRun.ts";

/** The payment fields, other than figures, that a later payment reads. */
type EarlierPayment = Pick<
  PayrollPayment,
  | "niLiable"
  | "basisNonCumulative"
  | "directorYtd"
  | "bik"
  | "hoursWorked"
  | "spbpNIRE"
  | "coveredRange"
>;

export interface RecentPayroll
  extends
    Pick<
      PayrollPayment,
      | "taxCode"
      | "basisNonCumulative"
      | "taxDeducted"
      | "inPeriod"
      | "niAggregation"
      | "statutoryPaid"
      | "benefitLines"
      | "class1Lines"
    >,
    Partial<
      Pick<
        Payroll,
        "week" | "month" | "year" | "NIlettersAndValues" | "niLetterBlocks" | "workplacePostcode"
      >
    > {
  _id: string;
  /** The same as `_id`. */
  payrollId: string;
  paymentDate: Day;
  createdAt: StoredDate;
  period: PeriodIdentity | null;
  periodsCovered: number;
  /** An extra payment in a period that was paid already. */
  supplementary: boolean;
  figuresToDate: FiguresToDate & { taxablePay: number; totalTax: number };
  /** The extra pay items that it paid. */
  extrasUsed: (keyof PayrollAdditions)[];
  payment: EarlierPayment;
  /** The days for which it paid statutory sick pay. Missing only if the server is of an earlier release. */
  sickDaysPaid?: Day[];
  /** How many sick days it took off the salary. Includes days without sick pay. */
  sickDaysDeducted?: number;

  /** The key of its pay run, and that run's record id. */
  batchId: string;
  batchObjectId: string;
  /** Null for runs created before the status was stored. */
  submissionStatus: SubmissionStatus | null;
}
