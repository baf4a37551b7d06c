/**
 * An employee's earlier payroll, as the payments after it see it. The pay-run wizard is given these rows and
 * the server reads the same ones, so that both go on from the same figures.
 */
import type { StoredDate } from "./employee.ts";
import type { Day, PeriodIdentity } from "./payPeriod.ts";
import type { FiguresToDate, Payroll, PayrollAdditions, PayrollPayment } from "./payroll.ts";
import type { SubmissionStatus } from "./payRun.ts";

/** What a later payment reads of an earlier one beside its figures. */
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

  /** The key of its pay run, and that run's record id. */
  batchId: string;
  batchObjectId: string;
  /** Null for a run from before the status was kept. */
  submissionStatus: SubmissionStatus | null;
}
