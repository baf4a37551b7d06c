/** The result of the last build and validation of a pay run's FPS. It decides whether the run may be sent. */
import type { DataProblem } from "./dataProblem.ts";
import type { FinalSubmissionIssue } from "./finalSubmission.ts";
import type { TaxYearLabel } from "./payPeriod.ts";
import type { RecordInputs } from "./payroll.ts";
import type { FpsCheck } from "./rtiCheck.ts";

/** An employee whose record has changed since the payroll was calculated. */
export interface ChangedEmployee {
  employeeId: string;
  name: string;
  fields: (keyof RecordInputs)[];
}

/** A rehired employee's earlier employment, whose leaving date hasn't reached HMRC yet. */
export interface RehireWarning {
  code: "REHIRE_LEAVER_PENDING";
  payrollId: string;
  previousPayrollId: string;
  tr: string;
  en: string;
  message: string;
}

/** A warning about the run's final submission. */
export interface FinalWarning extends FinalSubmissionIssue {
  tr: string;
  en: string;
}

/** Employees with the same payroll ID, all of them known to HMRC. */
export interface SharedPayId {
  code: "PAY_ID_SHARED";
  employee: string;
  payrollId: string;
  /** The names of the other employees with that ID. */
  with: string;
}

type Verdict = Extract<FpsCheck, { validated: true }>;

/**
 * One of three outcomes: the schema check ran and gave a verdict; a pre-check stopped the run (`error`); or
 * invalid employer references prevented building an FPS (`errors`). Final-submission problems can accompany
 * any of them.
 */
export interface FpsValidation extends Partial<Omit<Verdict, "validated">> {
  /** True if the schema check ran. */
  validated: boolean;
  /** True if a pre-check stopped the run before the schema check. */
  error?: boolean;
  /** Set only for problems that clients handle specially. */
  code?: string;
  /** In Turkish, except when the schema check itself failed to run: then in English. */
  reason?: string;
  reasonEn?: string;
  /** The code of the problem that stopped the run, or the records that caused it. */
  detail?: string;
  field?: string;
  /** With `PAYROLL_EMPLOYEE_CHANGED`. */
  employees?: ChangedEmployee[];
  /** With `PAYROLL_EMPLOYEE_CHANGED`, if no employee but the figures of this tax year have changed. */
  changedYear?: TaxYearLabel;
  errors?: (DataProblem | FinalSubmissionIssue)[];
  /** Warnings never prevent sending. */
  warnings?: (DataProblem | FinalWarning | RehireWarning)[];
  payIdWarnings?: SharedPayId[];
}
