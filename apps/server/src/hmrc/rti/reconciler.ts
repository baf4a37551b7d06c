/**
 * Reconciles the queues with the records, which are the source of truth for a submission's state. Requests to send that no
 * worker has taken are queued again. A submission that HMRC may or may not have is left for a user to resolve.
 */
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { submitOverdueCorrections } from "../fps/corrections/closedYearCorrection.ts";
import { type Log, logFor } from "../../platform/log.ts";
import { pick, type Picked } from "../../platform/database/pick.ts";
import { takeDeadJobs } from "../../platform/redis/queues.ts";
import { settings } from "../../platform/settings.ts";
import {
  addEpsPollJob,
  addEpsSubmitJob,
  addPollJob,
  addSubmitJob,
  epsSubmitQueue,
  fpsSubmitQueue,
} from "../submissionQueues/submissionQueues.ts";
import { queueLostRequests } from "../submissionQueues/sendRequests.ts";
import { EPS } from "./epsSubmission.ts";
import { FPS } from "./fpsSubmission.ts";
import { hmrcOutcome, type Notified } from "./hmrcNotify.ts";
import { putBack } from "./lifecycle/claimAndSubmit.ts";
import { leftToSettle, settle } from "./lifecycle/settleAnswer.ts";
import type { SubmissionKind } from "./lifecycle/submissionKind.ts";
import { recordsOf, type Submission } from "./lifecycle/submissionRecords.ts";
import { flag, promote } from "./lifecycle/transitions.ts";

export interface Reconciled {
  polls: number;
  promoted: number;
  flagged: number;
}

const POLL_DELAY_MS = 2_000;
/** At startup, work that began before this time belongs to an earlier process. */
const PROCESS_START = performance.timeOrigin;

const OPEN_FIELDS = ["company", "submissionStatus", "hmrc", "createdBy", "agentId"] as const;
type OpenSubmission = Picked<Submission, (typeof OPEN_FIELDS)[number]>;

interface Reconciling<R extends Notified> {
  kind: SubmissionKind<R>;
  log: Log;
  addPoll: (record: OpenSubmission) => Promise<void>;
  /**
   * Removes a killed worker's jobs from the queue. Returns their record ids, each with a function to requeue
   * it.
   */
  deadJobs: () => Promise<{ id: string; askAgain: () => Promise<void> }[]>;
  /** The messages shown for a record whose state is uncertain. */
  texts: { unacknowledged: string; uncertain: string };
}

type Step = "poll" | "promote" | "putBack" | "unacknowledged" | "uncertain" | "leave";

function stepFor(
  { submissionStatus, hmrc = {} }: OpenSubmission,
  { cold, isQueueFree }: { cold: boolean; isQueueFree: boolean },
): Step {
  const { correlationId, unsent, submittedAt } = hmrc;
  const isPending = submissionStatus === "pending";
  if (correlationId) return isPending ? "poll" : "promote";
  if (isPending) return "unacknowledged";
  const claimedAt = submittedAt ? new Date(submittedAt).getTime() : 0;
  const ageMs = Date.now() - claimedAt;
  const isOfEarlierProcess = cold && claimedAt < PROCESS_START;
  const { SENDING_MS } = settings();
  if (unsent) {
    // A sender gives up if preparation takes more than half of SENDING_MS.
    return (isOfEarlierProcess && isQueueFree) || ageMs > SENDING_MS / 2 ? "putBack" : "leave";
  }
  return isOfEarlierProcess || ageMs > SENDING_MS ? "uncertain" : "leave";
}

/**
 * After one failure to enqueue, skips the rest until the next reconciliation, so that each doesn't time out.
 */
function untilItFails<R>(add: (record: R) => Promise<void>, log: Log) {
  let isAway = false;
  return async (record: R): Promise<boolean> => {
    if (isAway) return false;
    try {
      await add(record);
      return true;
    } catch (error) {
      isAway = true;
      log.error("polls can't be queued:", error);
      return false;
    }
  };
}

async function flagUncertain<R extends Notified>(
  { type }: SubmissionKind<R>,
  record: OpenSubmission,
  text: string,
): Promise<void> {
  const flagged = await flag(type, record, text);
  if (flagged) await hmrcOutcome(type, flagged, "uncertain");
}

/** A failure on one record is logged and doesn't stop the others. */
async function forEach<R extends { _id: Types.ObjectId }>(
  records: readonly R[],
  log: Log,
  work: (record: R) => Promise<void>,
): Promise<void> {
  for (const record of records) {
    try {
      await work(record);
    } catch (error) {
      log.error(`${String(record._id)}:`, error);
    }
  }
}

/**
 * A killed worker's job keeps its job id and would block the record's next job. A record that is still ready
 * was never claimed, so it is queued again. Returns false if the queue is unavailable.
 */
async function replaceDeadJobs<R extends Notified>({
  kind,
  log,
  deadJobs,
}: Reconciling<R>): Promise<boolean> {
  try {
    for (const { id: _id, askAgain } of await deadJobs()) {
      if (await recordsOf(kind.type).exists({ _id, submissionStatus: "ready" })) await askAgain();
    }
    return true;
  } catch (error) {
    log.error("jobs of an earlier process stay:", error);
    return false;
  }
}

async function reconcile<R extends Notified>(
  how: Reconciling<R>,
  cold: boolean,
): Promise<Reconciled> {
  const { kind, log } = how;
  const isQueueFree = cold && (await replaceDeadJobs(how));
  const open = await pick(recordsOf(kind.type), OPEN_FIELDS).find({
    submissionStatus: { $in: ["submitting", "pending"] },
  });
  const done: Reconciled = { polls: 0, promoted: 0, flagged: 0 };
  const addPoll = untilItFails(how.addPoll, log);
  await forEach(open, log, async (record) => {
    const step = stepFor(record, { cold, isQueueFree });
    switch (step) {
      case "poll":
        if (await addPoll(record)) done.polls += 1;
        break;
      case "promote":
        done.promoted += 1;
        await promote(kind.type, record);
        await addPoll(record);
        break;
      case "putBack": {
        const reason = "the server stopped before it was sent";
        await putBack(kind, record, { reason, proof: { "hmrc.unsent": true } });
        break;
      }
      case "unacknowledged":
      case "uncertain":
        done.flagged += 1;
        await flagUncertain(kind, record, how.texts[step]);
        break;
      case "leave":
    }
  });

  // Skip recent requests and answers: other processes may still be busy with them.
  const busyMs = settings().SENDING_MS / 10;
  const before = new Date(Math.max(cold ? PROCESS_START : 0, Date.now() - busyMs));
  await queueLostRequests(kind.type, before).catch((error: unknown) =>
    log.error("requests can't be queued:", error),
  );
  const unsettled = await leftToSettle(kind, { "hmrc.respondedAt": { $lt: before } });
  await forEach(unsettled, log, (record) =>
    settle(kind, record, { companyId: String(record.company), batchId: String(record._id) }),
  );

  const { polls, promoted, flagged } = done;
  if (polls + promoted + flagged > 0) {
    log.info(`poll=${polls} promoted=${promoted} flagged=${flagged} (cold=${cold})`);
  }
  return done;
}

export async function runReconciler({ cold = true } = {}): Promise<Reconciled> {
  const log = logFor("reconcile");
  const addPoll = ({ _id, company }: OpenSubmission): Promise<void> => {
    const [batchId, companyId] = [String(_id), String(company)];
    const auditContext = { companyId, batchId };
    return addPollJob({ batchId, companyId, auditContext, pollCount: 0 }, POLL_DELAY_MS);
  };
  const texts = {
    unacknowledged: "pending ama correlationId yok (anomali) — kontrol gerekir",
    uncertain:
      "Gönderim belirsiz (submit_unknown/çökme). HMRC teyidi gerekir; otomatik yeniden gönderilmez.",
  };
  const deadJobs = async () => {
    const jobs = await takeDeadJobs(fpsSubmitQueue(), { takenBefore: PROCESS_START });
    return jobs.map((job) => ({ id: job.batchId, askAgain: () => addSubmitJob(job) }));
  };
  const done = await reconcile({ kind: FPS, log, addPoll, deadJobs, texts }, cold);
  await submitOverdueCorrections().catch((error: unknown) => log.error("corrections:", error));
  return done;
}

export async function runEpsReconciler({ cold = true } = {}): Promise<Reconciled> {
  const texts = { unacknowledged: "EPS_PENDING_NO_CORR", uncertain: "EPS_SUBMIT_UNCERTAIN" };
  const log = logFor("eps-reconcile");
  return reconcile(
    {
      kind: EPS,
      log,
      texts,
      deadJobs: async () => {
        const jobs = await takeDeadJobs(epsSubmitQueue(), { takenBefore: PROCESS_START });
        return jobs.map((job) => ({ id: job.epsId, askAgain: () => addEpsSubmitJob(job) }));
      },
      addPoll: ({ _id, company, createdBy, agentId }) => {
        const [epsId, companyId] = [String(_id), String(company)];
        const auditContext = {
          ...(createdBy && { actorId: idText(createdBy) }),
          ...(agentId && { agentId: idText(agentId) }),
          companyId,
          batchId: epsId,
        };
        return addEpsPollJob({ epsId, companyId, auditContext, pollCount: 0 }, POLL_DELAY_MS);
      },
    },
    cold,
  );
}
