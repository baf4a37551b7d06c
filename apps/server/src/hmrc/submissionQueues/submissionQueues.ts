/**
 * The four queues for HMRC submissions and polls. A job is only a trigger: the record's state decides whether
 * to send, so a duplicate job can't send twice.
 */
import {
  QUEUES,
  type EpsPollJob,
  type EpsSubmitJob,
  type FpsPollJob,
  type FpsSubmitJob,
} from "@quorvex/contracts/queueJobs";
import type { JobsOptions, Queue } from "bullmq";
import { addWithTimeout, producerQueue } from "../../platform/redis/queues.ts";

export const SUBMIT_QUEUE = QUEUES.fpsSubmit;
export const POLL_QUEUE = QUEUES.fpsPoll;
export const EPS_SUBMIT_QUEUE = QUEUES.epsSubmit;
export const EPS_POLL_QUEUE = QUEUES.epsPoll;

/** A retained job's id would block the record's next job. */
const NOTHING_STAYS = { removeOnComplete: true, removeOnFail: true };
/** No automatic retries: HMRC may have received a failed job's message. */
const SUBMIT: JobsOptions = { ...NOTHING_STAYS, attempts: 1 };
const POLL: JobsOptions = {
  ...NOTHING_STAYS,
  attempts: 5,
  backoff: { type: "exponential", delay: 10_000 },
};

export const fpsSubmitQueue = (): Queue<FpsSubmitJob> => producerQueue(SUBMIT_QUEUE, SUBMIT);
export const fpsPollQueue = (): Queue<FpsPollJob> => producerQueue(POLL_QUEUE, POLL);
export const epsSubmitQueue = (): Queue<EpsSubmitJob> => producerQueue(EPS_SUBMIT_QUEUE, SUBMIT);
export const epsPollQueue = (): Queue<EpsPollJob> => producerQueue(EPS_POLL_QUEUE, POLL);

// These functions do nothing if the record already has such a job, and throw if the queue is unavailable.

export async function addSubmitJob(job: FpsSubmitJob): Promise<void> {
  await addWithTimeout(fpsSubmitQueue(), "submit", job, { jobId: `submit-${job.batchId}` });
}

export async function addPollJob(job: FpsPollJob, delay: number): Promise<void> {
  await addWithTimeout(fpsPollQueue(), "poll", job, { jobId: `poll-${job.batchId}`, delay });
}

export async function addEpsSubmitJob(job: EpsSubmitJob): Promise<void> {
  await addWithTimeout(epsSubmitQueue(), "submit", job, { jobId: `eps-submit-${job.epsId}` });
}

export async function addEpsPollJob(job: EpsPollJob, delay: number): Promise<void> {
  await addWithTimeout(epsPollQueue(), "poll", job, { jobId: `eps-poll-${job.epsId}`, delay });
}
