/** What differs between a pay run's FPS and an EPS on their way to HMRC. All else is the same for both. */
import type { HmrcError } from "@quorvex/contracts/payRun";
import type { AuditContext } from "@quorvex/contracts/queueJobs";
import type { HmrcTransport } from "../transport/hmrcTransport.ts";
import type { Submission, SubmissionType } from "./submissionRecords.ts";
import type { Fields } from "./transitions.ts";

export type Preparation =
  /** `fields` are kept with the record: the message is stored as it is sent. */
  | { build: () => string; fields: Fields }
  /** It is no longer valid, or not what its people saw, and becomes a draft with these fields. */
  | { refused: Fields };

export interface SubmissionKind<R extends Submission> {
  type: SubmissionType;
  transport: HmrcTransport;
  /** What a ready record needs besides to be claimed, as a filter. */
  claimable: Fields;
  /** Something else has to go before it. */
  mustWait(record: R): Promise<boolean>;
  /** Builds the message again from the data of this moment, and sends nothing. */
  prepare(record: R): Promise<Preparation>;
  /** HMRC hasn't got it, or refused it. */
  release(record: R): Promise<void>;
  /** What the record says of HMRC's errors, and of a message that did not leave. */
  rejected(errors: readonly HmrcError[]): Fields;
  notSent(reason: string): Fields;
  /** What an acceptance changes elsewhere. It may run again, and then changes nothing. */
  onAccepted(record: R, auditContext: AuditContext): Promise<void>;
}
