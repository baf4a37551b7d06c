/** What came of the last build of a pay run's FPS. Whether the run may be sent follows from it. */
import type { DataProblem } from "./dataProblem.ts";
import type { FinalSubmissionIssue } from "./finalSubmission.ts";
import type { RecordInputs } from "./payroll.ts";
import type { FpsCheck } from "./rtiCheck.ts";

/** An employee whose record is no longer what the payroll was worked out with. */
export interface ChangedEmployee {
  employeeId: string;
  name: string;
  fields: (keyof RecordInputs)[];
}

/** The earlier employment of a rehired employee, whose end HMRC doesn't know yet. */
export interface RehireWarning {
  code: "REHIRE_LEAVER_PENDING";
  payrollId: string;
  previousPayrollId: string;
  tr: string;
  en: string;
  message: string;
}

/** Of the run's final submission. */
export interface FinalWarning extends FinalSubmissionIssue {
  tr: string;
  en: string;
}

/** Employees with the same payroll ID, all of them known to HMRC. */
export interface SharedPayId {
  code: "PAY_ID_SHARED";
  employee: string;
  payrollId: string;
  /** The others' names. */
  with: string;
}

type Verdict = Extract<FpsCheck, { validated: true }>;

/**
 * Three things can have happened: the schema check gave its verdict, the run was stopped before it (`error`), or the
 * employer's references make an FPS impossible (`errors`). A refused final submission adds to any of them.
 */
export interface FpsValidation extends Partial<Omit<Verdict, "validated">> {
  /** The FPS was judged. */
  validated: boolean;
  /** Something stopped the run before its FPS could be judged. */
  error?: boolean;
  /** Only for what clients act on. */
  code?: string;
  /** Turkish; English alone where the schema check gave no verdict. */
  reason?: string;
  reasonEn?: string;
  /** The code of what stopped the run, or the records that did. */
  detail?: string;
  field?: string;
  /** With `PAYROLL_EMPLOYEE_CHANGED`. */
  employees?: ChangedEmployee[];
  errors?: (DataProblem | FinalSubmissionIssue)[];
  /** They never hold a run back. */
  warnings?: (DataProblem | FinalWarning | RehireWarning)[];
  payIdWarnings?: SharedPayId[];
}
