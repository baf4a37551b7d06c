/** The steps that differ between submitting an FPS and an EPS. The rest of the lifecycle is shared. */
import type { HmrcError } from "@quorvex/contracts/payRun";
import type { AuditContext } from "@quorvex/contracts/queueJobs";
import type { HmrcTransport } from "../transport/hmrcTransport.ts";
import type { Submission, SubmissionType } from "./submissionRecords.ts";
import type { Fields } from "./transitions.ts";

export type Preparation =
  /** `fields` are written to the record, so that the stored message is the one sent. */
  | { build: () => string; fields: Fields }
  /**
   * The record is no longer valid, or differs from what users reviewed. It becomes a draft with these fields.
   */
  | { refused: Fields };

export interface SubmissionKind<R extends Submission> {
  type: SubmissionType;
  transport: HmrcTransport;
  /** An extra filter that a ready record must match to be claimed. */
  claimable: Fields;
  /** True if another submission must be sent first. */
  mustWait(record: R): Promise<boolean>;
  /** Rebuilds the message from current data. Sends nothing. */
  prepare(record: R): Promise<Preparation>;
  /** Called when HMRC did not receive the message, or rejected it. */
  release(record: R): Promise<void>;
  /** The fields to store for a rejection, and for a message that was not sent. */
  rejected(errors: readonly HmrcError[], record: R): Fields | Promise<Fields>;
  notSent(reason: string): Fields;
  /** Applies an acceptance to other records. Must be idempotent. */
  onAccepted(record: R, auditContext: AuditContext): Promise<void>;
}
