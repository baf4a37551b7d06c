/** The results of submitting and polling, for the queues and the log. */
import type { HmrcError, SubmissionStatus } from "@quorvex/contracts/payRun";
import type { Acknowledgement } from "@quorvex/contracts/queueJobs";

export type SubmitResult =
  /**
   * Nothing was sent: the record is missing, wasn't ready, waits for another, or became a draft. `interrupted`: by a
   * shutdown or an outage of the database, and it has to be tried again.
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
  /** `submit_error`: HMRC did not receive the message. `submit_unknown`: it may have. */
  | { state: "submit_error" | "submit_unknown"; message: string };

export type PollResult =
  | { state: "not_found" | "submitting" | "accepted" }
  | { state: Exclude<SubmissionStatus, "submitting" | "pending">; terminal: true }
  | { state: "rejected"; hmrcErrors: HmrcError[] }
  | { state: "pending"; noCorrelation: true }
  | { state: "pending"; pollInterval: number | null; transient: boolean; attempts: number };
