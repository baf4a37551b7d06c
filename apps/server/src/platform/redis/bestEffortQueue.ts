/** A queue for jobs that may be lost: adding one never fails the caller and hardly delays it. */
import type { JobsOptions } from "bullmq";
import type { Log } from "../log.ts";
import { addWithTimeout, producerQueue } from "./queues.ts";
import { settings } from "../settings.ts";

/** After a failed or slow add the queue is skipped for this long, so that a Redis outage costs one wait. */
export const QUEUE_PAUSE_MS = 30_000;

interface QueueSpec {
  queue: string;
  jobName: string;
  options?: JobsOptions;
  log: Log;
  /** The start of the log line for a failed add. */
  failure: string;
}

type AddJob<Data> = (data: Data, jobOptions: JobsOptions) => Promise<void>;

export function bestEffortQueue<Data>({
  queue,
  jobName,
  options,
  log,
  failure,
}: QueueSpec): AddJob<Data> {
  const defaults = { removeOnComplete: 1_000, removeOnFail: 2_000, ...options };
  let pausedUntil = 0;
  return async (data, jobOptions) => {
    if (Date.now() < pausedUntil) return;
    try {
      const timeoutMs = settings().MOBILE_QUEUE_ADD_TIMEOUT_MS;
      await addWithTimeout(
        producerQueue<Data>(queue, defaults),
        jobName,
        data,
        jobOptions,
        timeoutMs,
      );
    } catch (error) {
      pausedUntil = Date.now() + QUEUE_PAUSE_MS;
      log.error(failure, error);
    }
  };
}
