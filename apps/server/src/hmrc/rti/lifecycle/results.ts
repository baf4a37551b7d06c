/** What the exchange with HMRC came to, for the queues and the log. */
import type { HmrcError, SubmissionStatus } from "@quorvex/contracts/payRun";
import type { Acknowledgement } from "@quorvex/contracts/queueJobs";

export type SubmitResult =
  /**
   * Nothing was sent: there is no such record, it wasn't ready, it waits for another one, it became a draft, or this
   * process ends.
   */
  | { state: "not_found" | "noop" | "waiting" | "changed" | "interrupted" }
  | {
      state: "pending";
      /** Seconds. */
      pollInterval: number | null;
      correlationId: string;
      acknowledgement: Acknowledgement;
    }
  | { state: "accepted" }
  | { state: "rejected"; hmrcErrors: HmrcError[] }
  /** HMRC hasn't got it, or nobody knows. */
  | { state: "submit_error" | "submit_unknown"; message: string };

export type PollResult =
  | { state: "not_found" | "submitting" | "accepted" }
  | { state: Exclude<SubmissionStatus, "submitting" | "pending">; terminal: true }
  | { state: "rejected"; hmrcErrors: HmrcError[] }
  | { state: "pending"; noCorrelation: true }
  | { state: "pending"; pollInterval: number | null; transient: boolean; attempts: number };
