/**
 * Listeners for HMRC acceptances, which a process registers at start for later folders. The submission is settled once their
 * promises are, so after a crash they are called again. A listener with long work doesn't return its promise.
 */
import { logFor } from "../../platform/log.ts";
import type { Submission, SubmissionType } from "./lifecycle/submissionRecords.ts";

export type AcceptanceListener = (type: SubmissionType, record: Submission) => unknown;

let listeners: readonly AcceptanceListener[] = [];

async function call(listener: AcceptanceListener, type: SubmissionType, record: Submission) {
  try {
    await listener(type, record);
  } catch (error) {
    logFor("hmrcNotify").error(`${listener.name} after ${type} ${String(record._id)}:`, error);
  }
}

export const acceptanceListeners = {
  set(all: readonly AcceptanceListener[]): void {
    listeners = all;
  },
  async tell(type: SubmissionType, record: Submission): Promise<void> {
    await Promise.all(listeners.map((listener) => call(listener, type, record)));
  },
};
