/** The jobs that processes leave for each other. A job only names a record: what is done is decided from the record. */
import type { StoredDate } from "./employee.ts";

/** Who caused a submission, for the audit log. */
export interface AuditContext {
  actorId?: string;
  /** The account that owns the record. */
  agentId?: string;
  companyId?: string;
  batchId?: string;
  /** How people call the submission. */
  batchName?: string;
  taxYear?: string;
  taxMonth?: string;
}

/** What names the record: the run's record id, or that of the EPS. */
interface FpsRecord {
  batchId: string;
}
interface EpsRecord {
  epsId: string;
}

interface SubmissionJob {
  companyId: string;
  auditContext: AuditContext;
}

/** HMRC's acknowledgement of one attempt, which the claim's time tells from others. */
export interface Acknowledgement {
  correlationId: string;
  pollUrl: string;
  submittedAt: StoredDate;
}

/** A chain of polls: the same job, put off again and again. */
export interface PollChain {
  pollCount: number;
  /** Of the polls that HMRC could not be reached by. */
  transientCount?: number;
  /** Carried along until the record has it. */
  acknowledgement?: Acknowledgement;
}

export type FpsSubmitJob = FpsRecord & SubmissionJob;
export type FpsPollJob = FpsSubmitJob & PollChain;
export type EpsSubmitJob = EpsRecord & SubmissionJob;
export type EpsPollJob = EpsSubmitJob & PollChain;
