/** A pay run: one company, one payment date, one Full Payment Submission. */
import type { RecordId, StoredDate } from "./employee.ts";
import type { FinalChoice } from "./finalSubmission.ts";
import type { FpsJson } from "./fps.ts";
import type { FpsValidation } from "./fpsValidation.ts";
import type { Day, TaxYearLabel } from "./payPeriod.ts";
import type { WorkingStatus } from "./payroll.ts";

/** The state of a submission at HMRC, of pay runs and of employer summaries alike. */
export type SubmissionStatus =
  | "draft"
  | "ready"
  | "submitting"
  | "pending"
  | "accepted"
  | "rejected";

/** One of the errors in HMRC's answer; what it doesn't say is null. */
export interface HmrcError {
  raisedBy: string | null;
  /** The number of HMRC's rule. */
  number: string | null;
  type: string | null;
  text: string | null;
  location: string | null;
}

/** What is known of the exchange with HMRC. */
export interface HmrcExchange {
  correlationId?: string | null;
  pollUrl?: string | null;
  submittedAt?: StoredDate | null;
  respondedAt?: StoredDate | null;
  attempts?: number;
  lastError?: string | null;
  /** What HMRC objected to when it rejected the submission. */
  hmrcErrors?: HmrcError[];
  /** A stuck sending was given up while HMRC may hold it. */
  abandonedUncertain?: boolean;
  /** Claimed for sending, and nothing has left yet: whatever happens meanwhile, HMRC hasn't got it. */
  unsent?: boolean;
  /** Accepted, with what follows from that still to be written. */
  settling?: boolean;
}

/** An unsent run that moved here with its company: the new agent looks at it before it may be sent. */
export interface CarriedOver {
  transferId?: RecordId;
  at?: StoredDate;
  reviewedBy?: RecordId;
  reviewedAt?: StoredDate;
}

/** Marks the run that reports arrears for a tax year that is over. */
export interface ClosedYearCorrection {
  /** The key of the run that paid the arrears. */
  sourceBatchId: string;
  sourcePayrollIds?: string[];
  taxYear: TaxYearLabel;
}

/**
 * A run that is being made or taken back: some of its payrolls may be missing, so that nothing may check or send it. It
 * belongs to whoever holds the run lock of these employees under the token.
 */
export interface UnfinishedRun {
  token: string;
  employeeIds: RecordId[];
}

export interface PayrollBatch {
  /** The run's key, a text; payrolls name it in `multiPayrollId`. */
  batchId: string;
  company: RecordId;
  month: number;
  year: number;
  taxYear?: TaxYearLabel;
  payDate?: Day;
  taxYearStart?: number;
  totalEmployees: number;
  totalGrossAmount: number;
  totalNetAmount: number;
  totalEmployerNIC: number;
  totalEmployerPension: number;
  totalEmployerCost: number;
  status: WorkingStatus;
  submissionStatus?: SubmissionStatus;
  unfinished?: UnfinishedRun;
  createdBy: RecordId;
  completedAt?: StoredDate;
  notes?: string;
  finalSubmissionChoice: FinalChoice;
  carriedOver?: CarriedOver;
  closedYearCorrection?: ClosedYearCorrection;
  /** Made for several employees at once. */
  multi: boolean;
  requestXML?: null;
  responseXML?: string | null;
  /** The FPS as last built. */
  fpsJSON?: FpsJson | null;
  /** What came of that build. */
  fpsValidation?: FpsValidation | null;
  hmrc?: HmrcExchange;
  createdAt: StoredDate;
  updatedAt: StoredDate;
}
