/**
 * The payloads of queue jobs. A job only identifies a record; the consumer decides what to do from the
 * record's state.
 */
import type { StoredDate } from "./employee.ts";

/** Who caused a submission, for the audit log. */
export interface AuditContext {
  actorId?: string;
  /** The account that owns the record. */
  agentId?: string;
  companyId?: string;
  batchId?: string;
  /** The submission's display name. */
  batchName?: string;
  taxYear?: string;
  taxMonth?: string;
}

/** Identifies the record: the pay run's id, or the EPS's. */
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

interface SendingJob extends SubmissionJob {
  /** The record has the user's `SendRequest`. Once that has ended, the job sends nothing. */
  isRequested?: boolean;
}

/** HMRC's acknowledgement of one attempt. The time of the claim identifies the attempt. */
export interface Acknowledgement {
  correlationId: string;
  pollUrl: string;
  submittedAt: StoredDate;
}

/** The state of a poll job, which is delayed again after each poll until HMRC gives a final answer. */
export interface PollChain {
  pollCount: number;
  /** The number of polls that failed to reach HMRC. */
  transientCount?: number;
  /** Kept in the job until it has been saved on the record. */
  acknowledgement?: Acknowledgement;
}

export type FpsSubmitJob = FpsRecord & SendingJob;
export type FpsPollJob = FpsRecord & SubmissionJob & PollChain;
export type EpsSubmitJob = EpsRecord & SendingJob;
export type EpsPollJob = EpsRecord & SubmissionJob & PollChain;

export type ReminderKind = "note" | "event" | "task";
export type TaskAlertKind = "taskDueTomorrow" | "taskOverdue";

/** The next alert of a note, an event or a task. Times are epoch milliseconds. */
export interface ReminderAlertJob {
  kind: ReminderKind;
  id: string;
  at: number;
  /** Events only: the start of the occurrence. */
  occ?: number;
  /** Tasks only. */
  taskKind?: TaskAlertKind;
  /** Tasks only: the due day in London. */
  due?: string;
}

/** The queues of the main API's worker, in the order in which the admin panel lists them. */
export const QUEUES = {
  fpsSubmit: "fps-submit",
  fpsPoll: "fps-poll",
  epsSubmit: "eps-submit",
  epsPoll: "eps-poll",
  reminders: "reminders",
  schedule: "notif-schedule",
} as const;
