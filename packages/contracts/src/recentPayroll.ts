/**
 * An employee's earlier payroll, with the fields that later payments need. The wizard and the server read the
 * same rows, so both continue from the same figures.
 */
import type { StoredDate } from "./employee.ts";
import type { PaymentHoliday } from "./holiday.ts";
import type { Day, PeriodIdentity } from "./payPeriod.ts";
import type {
  FiguresToDate,
  Payroll,
  PayrollAdditions,
  PayrollPayment,
  PayTerms,
  RecordInputs,
  SettledHours,
} from "./payroll.ts";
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
      | "overpaidLeave"
      | "benefitLines"
      | "class1Lines"
      | "adjustments"
      | "sickDays"
      | "sickDaysWait"
      | "dayPay"
      | "weekdays"
      | "typedPay"
      | "hoursBeforeReduce"
      | "sickHoursLeft"
      | "hoursPeriod"
      | "timesheetImportId"
      | "paidHours"
    >,
    Partial<
      Pick<
        Payroll,
        | "week"
        | "month"
        | "year"
        | "NIlettersAndValues"
        | "niLetterBlocks"
        | "workplacePostcode"
        | "workingHours"
        | "hourlyPrice"
        | "additions"
      >
    > {
  _id: string;
  /** The same as `_id`. */
  payrollId: string;
  paymentDate: Day;
  createdAt: StoredDate;
  period: PeriodIdentity | null;
  periodsCovered: number;
  /** Only older desktops read it, in place of `paidHours`. */
  settledHours?: Pick<SettledHours, "periodStart" | "hours">[] | undefined;
  /** An extra payment in a period that was paid already. */
  supplementary: boolean;
  figuresToDate: FiguresToDate & { taxablePay: number; totalTax: number };
  /** Pounds, without the days of a leave. Missing for hourly pay that a leave hasn't changed. */
  basicPay?: number;
  /**
   * In pounds, how much the net pay rose when the run was made again after the payday; negative if it fell. People can have the
   * earlier sum.
   */
  netChange?: number;
  /** The extra pay items that it paid. */
  extrasUsed: (keyof PayrollAdditions)[];
  payment: EarlierPayment;
  /** The dates of the holiday that it paid. */
  holiday?: Pick<PaymentHoliday, "from" | "to">;
  /** What the record said then. Only of the last payroll that is no extra payment: the review compares it with today's. */
  record?: { inputs?: RecordInputs; terms?: PayTerms };
  /**
   * What a payroll of an earlier release tells of sickness, in place of `sickDays` and `dayPay`. The paid days aren't
   * called `sickDaysPaid`, because desktops of revision 59 pay earlier days by a rule of their own if they get that.
   */
  olderSickPay?: {
    paidDays: Day[];
    /** The salary in pounds, before sick days were taken off. Missing for hourly pay. */
    salary?: number;
  };

  /** The key of its pay run, and that run's record id. */
  batchId: string;
  batchObjectId: string;
  /** Null for runs created before the status was stored. */
  submissionStatus: SubmissionStatus | null;
}
