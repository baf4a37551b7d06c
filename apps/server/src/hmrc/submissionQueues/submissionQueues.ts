/**
 * The four queues between those who want something sent to HMRC and the worker that sends it. A job is only a trigger:
 * whether a submission is sent, its record decides, so a job can't do it twice.
 */
import {
  QUEUES,
  type EpsPollJob,
  type EpsSubmitJob,
  type FpsPollJob,
  type FpsSubmitJob,
} from "@quorvex/contracts/queueJobs";
import type { JobsOptions, Queue } from "bullmq";
import { addWithTimeout, producerQueue } from "../../platform/queues.ts";

export const SUBMIT_QUEUE = QUEUES.fpsSubmit;
export const POLL_QUEUE = QUEUES.fpsPoll;
export const EPS_SUBMIT_QUEUE = QUEUES.epsSubmit;
export const EPS_POLL_QUEUE = QUEUES.epsPoll;

/** A finished job that stayed would keep the record's next one out. */
const NOTHING_STAYS = { removeOnComplete: true, removeOnFail: true };
/** HMRC may have got what a failed job sent, so nothing is tried again by itself. */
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

// Each of these does nothing while the record has such a job already, and fails when the queue is away.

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
