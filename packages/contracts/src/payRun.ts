/** A pay run: one company, one payment date, one Full Payment Submission. */
import type { RecordId, StoredDate } from "./employee.ts";
import type { FinalChoice } from "./finalSubmission.ts";
import type { FpsJson } from "./fps.ts";
import type { FpsValidation } from "./fpsValidation.ts";
import type { Day, PeriodIdentity, TaxYearLabel } from "./payPeriod.ts";
import type { AuditContext } from "./queueJobs.ts";
import type { WorkingStatus } from "./payroll.ts";

/** The state of a submission at HMRC, of pay runs and of employer summaries alike. */
export type SubmissionStatus =
  | "draft"
  | "ready"
  | "submitting"
  | "pending"
  | "accepted"
  | "rejected";

/** A run of "Create leaver FPS" pays nobody. Its `batchId` begins with this. */
export const LEAVER_RUN = "leaver_";

/** One error in HMRC's response. Fields that the response lacks are null. */
export interface HmrcError {
  raisedBy: string | null;
  /** The number of HMRC's rule. */
  number: string | null;
  type: string | null;
  text: string | null;
  location: string | null;
  /** The employee whom the location is in, by the name that tells people of the run apart. */
  employeeName?: string;
  employeeId?: string;
}

/** A user's request to send a pay run or an EPS. Unlike its queue job, it can't get lost. */
export interface SendRequest {
  at: StoredDate;
  /** The record's `submittedAt` at that time. A later one shows that a worker has taken the record since. */
  lastAttempt?: StoredDate | null;
  auditContext: AuditContext;
}

/** What is known of the exchange with HMRC. */
export interface HmrcExchange {
  /** Null once the submission was sent, or has changed. */
  sendRequest?: SendRequest | null;
  correlationId?: string | null;
  pollUrl?: string | null;
  submittedAt?: StoredDate | null;
  respondedAt?: StoredDate | null;
  attempts?: number;
  lastError?: string | null;
  /** Why a run is `ready` again, beside the sentence in `lastError`. */
  lastErrorCode?: "FPS_SEND_FAILED" | null;
  /** The technical reason for `lastErrorCode`. An EPS keeps its code in `lastError`. */
  detail?: string | null;
  /** What HMRC objected to when it rejected the submission. */
  hmrcErrors?: HmrcError[];
  /** True if a stuck submission was abandoned although HMRC may have received it. */
  abandonedUncertain?: boolean;
  /** True from the claim until the request starts. While it is true, HMRC has certainly not received the message. */
  unsent?: boolean;
  /** True after acceptance until all its side effects are written. */
  settling?: boolean;
}

/** Marks an unsent run that moved here in a company transfer. It is sent only once `reviewedAt` is set. */
export interface CarriedOver {
  transferId?: RecordId;
  at?: StoredDate;
  /** The agent that got the run. Marks of earlier releases don't name it. */
  agentId?: RecordId;
  reviewedBy?: RecordId;
  /** When this agent reviewed the run. If it had made or reviewed the run before, when it gave the run up. */
  reviewedAt?: StoredDate;
  /** The agents that had made or reviewed the run when they gave it up, and when that was. */
  knownTo?: { agentId: RecordId; at: StoredDate }[];
}

/** Marks the run that reports arrears for a tax year that is over. */
export interface ClosedYearCorrection {
  /** The key of the run that paid the arrears. */
  sourceBatchId: string;
  sourcePayrollIds?: string[];
  taxYear: TaxYearLabel;
}

/**
 * Marks a run that is being created or removed. Payrolls may be missing, so the run must not be validated or
 * sent. The process that holds these employees' run lock under this token owns the run.
 */
export interface UnfinishedRun {
  token: string;
  employeeIds: RecordId[];
  /** The kept run that a new one replaces, until its creation has ended. */
  madeAgainFrom?: string;
}

export type RunPeriod = Partial<
  Pick<PeriodIdentity, "basis" | "number" | "start" | "end" | "taxYearStart">
>;

/** What the list of runs shows beside the totals. It is stored, so that listing runs reads no payroll. */
export interface RunOverview {
  /** Pounds owed to HMRC: tax, all NICs and loans. */
  hmrc: number;
  /** True if a payroll lacks its employer figures, so that `hmrc` and the employer cost are too low. */
  employerMissing: boolean;
  periods: RunPeriod[];
  /** The first few employees only. */
  employeeIds: string[];
}

export interface PayrollBatch {
  /** The run's string key, not its record id. Payrolls refer to it in `multiPayrollId`. */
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
  /** Older runs and runs without a payment get it when they are first listed. */
  overview?: RunOverview;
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
  /** The validation result of that build. */
  fpsValidation?: FpsValidation | null;
  hmrc?: HmrcExchange;
  createdAt: StoredDate;
  updatedAt: StoredDate;
}
