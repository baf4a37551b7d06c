/**
 * Every change that the exchange with HMRC makes to a submission. Each is one conditional write: it finds the record as
 * it is expected, or does nothing. The time of a claim tells one attempt from every other.
 */
import { setTimeout as delay } from "node:timers/promises";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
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

/** While the database is away. Before a message has left, and where HMRC can be asked again, little is lost. */
export const SHORT_PATIENCE_MS = 5_000;
/** What HMRC said to the one POST nobody else can find out. */
export const LONG_PATIENCE_MS = 5 * 60_000;
/** A process that ends has no more time. */
const LAST_PATIENCE_MS = 15_000;
const RETRY_MS = 250;

interface Change {
  from: QueryFilter<Submission>;
  /**
   * What only this very change makes of the record. One whose confirmation got lost is known by it when it is tried
   * again, so that what has to follow does follow.
   */
  to: QueryFilter<Submission>;
  set?: Fields;
  unset?: readonly string[];
  patienceMs?: number;
}

/** Gives the record as it is afterwards, or null when it wasn't as expected. */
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
      // Each try needs to know how the one before it ended.
      // eslint-disable-next-line no-await-in-loop
      return await recordsOf(type)
        .findOneAndUpdate({ $and: [{ _id, company }, expected] }, update, {
          returnDocument: "after",
          projection: WITHOUT_MESSAGE,
        })
        .lean<R>()
        .exec();
    } catch (error) {
      if (Date.now() - startedAt > limitMs()) throw error;
      // eslint-disable-next-line no-await-in-loop
      await delay(RETRY_MS);
    }
  }
}

/** The attempt that began with the record's claim, as long as HMRC has not answered. */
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
  "hmrc.detail",
  "hmrc.hmrcErrors",
  "hmrc.abandonedUncertain",
  "hmrc.settling",
];

/** The only way to `submitting`: who gets the record back may send it, once. */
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
  });
}

/** Stores the message as it goes out. From here on HMRC may have it, whatever happens to this process. */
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

/** HMRC hasn't got it. Who doesn't send it himself has to name what proves that, in `proof`. */
export function takeBack<R extends Submission>(
  type: SubmissionType,
  record: R,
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

/** HMRC has it. */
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

/** Its acknowledgement is stored, only its status isn't. */
export function promote(type: SubmissionType, record: Submission): Promise<Submission | null> {
  const pending = { submissionStatus: "pending" } as const;
  return change(type, record, {
    from: { submissionStatus: "submitting", "hmrc.correlationId": record.hmrc?.correlationId },
    to: pending,
    set: { ...pending, "hmrc.lastError": null },
  });
}

/** HMRC's final answer, to the attempt that `from` describes. What follows from it is still to be done. */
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

/** All that followed from HMRC's answer is done. */
export function settled(type: SubmissionType, record: Submission): Promise<Submission | null> {
  const { submissionStatus, hmrc } = record;
  const same = { submissionStatus, "hmrc.respondedAt": hmrc?.respondedAt };
  return change(type, record, { from: same, to: same, unset: ["hmrc.settling"] });
}

/** What a person has to know of a record that nobody can help by itself. Null when it says so already. */
export function flag<R extends Submission>(
  type: SubmissionType,
  record: R,
  lastError: string,
): Promise<R | null> {
  const { submissionStatus } = record as { submissionStatus: SubmissionStatus };
  return change<R>(type, record, {
    from: { ...attemptOf(record), submissionStatus, "hmrc.lastError": { $ne: lastError } },
    to: { ...attemptOf(record), submissionStatus, "hmrc.lastError": lastError },
    set: { "hmrc.lastError": lastError },
  });
}

/** HMRC is still working on it, or could not be asked. */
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
