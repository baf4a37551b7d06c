/**
 * A discarded run that is being made again. What was entered in it is kept until the new run is stored, because
 * its pay period is free only once the old run is gone.
 */
import type { RecordId, StoredDate } from "./employee.ts";
import type { FinalChoice } from "./finalSubmission.ts";
import type { FileNotes, ImportIssue } from "./hoursImport.ts";
import type { Day, DayRange } from "./payPeriod.ts";
import type { Payroll, PayrollPayment } from "./payroll.ts";

/** The fields of a stored payroll from which the wizard's row is rebuilt. */
export const KEPT_PAYROLL_FIELDS = [
  "salaryType",
  "salary",
  "workingHours",
  "hourlyPrice",
  "additions",
  "leavingDetails",
] as const satisfies readonly (keyof Payroll)[];
export const KEPT_PAYMENT_FIELDS = [
  "paymentDate",
  "periodsCovered",
  "supplementary",
  "palType",
  "lateReason",
  "onStrike",
  "earningsPeriod",
  "closedYearArrears",
  "adjustments",
  "hourLines",
  "hoursByWeek",
  "overtimeHours",
  "holiday",
  "statutoryPaid",
  "typedPay",
  "hoursBeforeReduce",
  "advice",
] as const satisfies readonly (keyof PayrollPayment)[];

export interface KeptPayment extends Pick<Payroll, (typeof KEPT_PAYROLL_FIELDS)[number]> {
  employeeId: string;
  name: string;
  payment: Pick<PayrollPayment, (typeof KEPT_PAYMENT_FIELDS)[number]>;
  /** The hours import that `hourLines` came from. */
  timesheetImportId?: string;
  /** Missing in runs kept by an earlier release. */
  netSalary?: number;
  /** The discarded payroll, and those that it replaced itself. Missing in runs kept by an earlier release. */
  replaces?: RecordId[];
}

export interface KeptImport {
  importId: string;
  fileName: string;
  isFromPhone: boolean;
  /** The next four are read from the import whenever the kept run is opened: the days on which the hours were worked, */
  period?: DayRange;
  /** what the file has for people and the run left out, */
  leftOut?: (ImportIssue & { employeeId: string; name: string })[];
  /** the people of the file without an employee's record, */
  withoutRecord?: string[];
  /** and its notes. */
  notes?: FileNotes[];
}

export interface KeptPayRun {
  /** The id of the discarded run. */
  _id: string;
  payDate: Day;
  finalSubmissionChoice: FinalChoice;
  createdAt: StoredDate;
  payments: KeptPayment[];
  imports: KeptImport[];
}

export type KeptPayRunSummary = Pick<KeptPayRun, "_id" | "payDate" | "createdAt"> & {
  count: number;
  /** Of the first few employees. */
  names: string[];
};
