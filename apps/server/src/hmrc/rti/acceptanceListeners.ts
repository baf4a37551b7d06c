/**
 * Listeners for HMRC acceptances, which a process registers at start for later folders. A listener may be
 * called twice for one acceptance, and is never awaited.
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
  tell(type: SubmissionType, record: Submission): void {
    for (const listener of listeners) void call(listener, type, record);
  },
};
