/**
 * All state transitions of a submission. Each is one compare-and-set write. The claim's timestamp identifies
 * the attempt.
 */
import { setTimeout as delay } from "node:timers/promises";
import type { Acknowledgement } from "@quorvex/contracts/queueJobs";
import type { QueryFilter } from "mongoose";
import { isStopping } from "../stopping.ts";
import {
  recordsOf,
  type Submission,
  type SubmissionRef,
  type SubmissionType,
  WITHOUT_MESSAGE,
} from "./submissionRecords.ts";

export type Fields = Readonly<Record<string, unknown>>;

/**
 * How long to retry in a database outage when little is at risk: before sending, or if HMRC can be polled
 * again.
 */
export const SHORT_PATIENCE_MS = 5_000;
/** How long to retry storing HMRC's response to the POST, which can't be fetched again. */
export const LONG_PATIENCE_MS = 5 * 60_000;
/** The retry limit during shutdown. */
const LAST_PATIENCE_MS = 15_000;
const RETRY_MS = 250;

interface Change {
  from: QueryFilter<Submission>;
  /**
   * Matches only the result of this change. A retry uses it to recognise a write whose confirmation was lost,
   * so that the follow-up steps still run.
   */
  to: QueryFilter<Submission>;
  set?: Fields;
  unset?: readonly string[];
  patienceMs?: number;
}

/** Returns the updated record, or null if it didn't match `from`. */
async function change<R extends Submission>(
  type: SubmissionType,
  { _id, company }: SubmissionRef,
  { from, to, set = {}, unset = [], patienceMs = SHORT_PATIENCE_MS }: Change,
): Promise<R | null> {
  const update = { $set: set, $unset: Object.fromEntries(unset.map((field) => [field, 1])) };
  const startedAt = Date.now();
  const limitMs = () => (isStopping() ? Math.min(patienceMs, LAST_PATIENCE_MS) : patienceMs);
  for (let expected = from; ; expected = { $or: [from, to] }) {
    try {
      // Retries are sequential.
      return await recordsOf(type)
        .findOneAndUpdate({ $and: [{ _id, company }, expected] }, update, {
          returnDocument: "after",
          projection: WITHOUT_MESSAGE,
        })
        .lean<R>()
        .exec();
    } catch (error) {
      if (Date.now() - startedAt > limitMs()) throw error;
      await delay(RETRY_MS);
    }
  }
}

/** A filter for the record's current attempt, until HMRC answers. */
export function attemptOf({ hmrc }: Submission): QueryFilter<Submission> {
  return {
    submissionStatus: "submitting",
    "hmrc.submittedAt": hmrc?.submittedAt ?? null,
    "hmrc.correlationId": null,
  };
}

const NOTHING_OF_EARLIER_ATTEMPTS: Fields = {
  responseXML: null,
  "hmrc.correlationId": null,
  "hmrc.pollUrl": null,
  "hmrc.respondedAt": null,
  "hmrc.attempts": 0,
  "hmrc.lastError": null,
};
const ONLY_OF_EARLIER_ATTEMPTS = [
  "hmrc.lastErrorCode",
  "hmrc.detail",
  "hmrc.hmrcErrors",
  "hmrc.abandonedUncertain",
  "hmrc.settling",
];

/** The only transition to `submitting`. The caller that gets the record may send it, once. */
export function claim<R extends Submission>(
  type: SubmissionType,
  ref: SubmissionRef,
  claimable: Fields,
): Promise<R | null> {
  const attempt = { submissionStatus: "submitting", "hmrc.submittedAt": new Date() } as const;
  return change<R>(type, ref, {
    from: { submissionStatus: "ready", ...claimable },
    to: attempt,
    set: { ...NOTHING_OF_EARLIER_ATTEMPTS, ...attempt, "hmrc.unsent": true },
    unset: ONLY_OF_EARLIER_ATTEMPTS,
    // An outage can hide that the record is claimed.
    patienceMs: LONG_PATIENCE_MS,
  });
}

/** Stores the message being sent. From here on HMRC may have it, even if this process crashes. */
export function openForSending(
  type: SubmissionType,
  record: Submission,
  fields: Fields,
): Promise<Submission | null> {
  return change(type, record, {
    from: { ...attemptOf(record), "hmrc.unsent": true },
    to: { ...attemptOf(record), "hmrc.unsent": null },
    set: fields,
    unset: ["hmrc.unsent"],
  });
}

/**
 * Resets a submission that HMRC did not receive. Callers other than the sender must pass a filter that proves
 * this in `proof`.
 */
export function takeBack<R extends Submission>(
  type: SubmissionType,
  record: Submission,
  submissionStatus: "ready" | "draft",
  { fields = {}, proof = {} }: { fields?: Fields; proof?: Fields },
): Promise<R | null> {
  return change<R>(type, record, {
    from: { ...attemptOf(record), ...proof },
    to: { ...attemptOf(record), submissionStatus },
    set: { ...fields, submissionStatus },
    unset: ["hmrc.unsent"],
    patienceMs: LONG_PATIENCE_MS,
  });
}

/** Stores HMRC's acknowledgement and sets the status to `pending`. */
export function acknowledge(
  type: SubmissionType,
  ref: SubmissionRef,
  { correlationId, pollUrl, submittedAt }: Acknowledgement,
  patienceMs?: number,
): Promise<Submission | null> {
  const pending = { submissionStatus: "pending", "hmrc.correlationId": correlationId } as const;
  return change(type, ref, {
    from: {
      submissionStatus: "submitting",
      "hmrc.submittedAt": new Date(submittedAt),
      "hmrc.correlationId": null,
    },
    to: pending,
    set: { ...pending, "hmrc.pollUrl": pollUrl, "hmrc.lastError": null },
    patienceMs,
  });
}

/** Sets `pending` on a record that has an acknowledgement but is still `submitting`. */
export function promote(type: SubmissionType, record: Submission): Promise<Submission | null> {
  const pending = { submissionStatus: "pending" } as const;
  return change(type, record, {
    from: { submissionStatus: "submitting", "hmrc.correlationId": record.hmrc?.correlationId },
    to: pending,
    set: { ...pending, "hmrc.lastError": null },
  });
}

/** Stores HMRC's final answer to the attempt that `from` matches. The record must still be settled. */
export function finish<R extends Submission>(
  type: SubmissionType,
  ref: SubmissionRef,
  { from, set, patienceMs }: { from: QueryFilter<Submission>; set: Fields; patienceMs: number },
): Promise<R | null> {
  const respondedAt = new Date();
  return change<R>(type, ref, {
    from,
    to: { "hmrc.respondedAt": respondedAt },
    set: { ...set, "hmrc.respondedAt": respondedAt, "hmrc.settling": true },
    patienceMs,
  });
}

/** Records that all side effects of HMRC's answer are applied. */
export function settled(type: SubmissionType, record: Submission): Promise<Submission | null> {
  const { submissionStatus, hmrc } = record;
  const same = { submissionStatus, "hmrc.respondedAt": hmrc?.respondedAt };
  return change(type, record, { from: same, to: same, unset: ["hmrc.settling"] });
}

/** Sets `lastError` on a record that needs a user's attention. Null if it is already set. */
export function flag<R extends Submission>(
  type: SubmissionType,
  record: Submission,
  lastError: string,
): Promise<R | null> {
  const { submissionStatus } = record;
  return change<R>(type, record, {
    from: { ...attemptOf(record), submissionStatus, "hmrc.lastError": { $ne: lastError } },
    to: { ...attemptOf(record), submissionStatus, "hmrc.lastError": lastError },
    set: { "hmrc.lastError": lastError },
  });
}

/** Counts a poll without a final answer: HMRC is still processing, or was unreachable. */
export async function countPoll(
  type: SubmissionType,
  { _id, company }: SubmissionRef,
  from: QueryFilter<Submission>,
  pollUrl: string | null,
): Promise<void> {
  await recordsOf(type).updateOne(
    { $and: [{ _id, company }, from] },
    {
      $set: { submissionStatus: "pending", ...(pollUrl && { "hmrc.pollUrl": pollUrl }) },
      $inc: { "hmrc.attempts": 1 },
    },
  );
}
