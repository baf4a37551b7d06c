/** Queue consumers of a worker process, and their graceful stop. */
import { setTimeout as delay } from "node:timers/promises";
import { type Job, type Processor, Worker, type WorkerOptions } from "bullmq";
import { logFor } from "../log.ts";
import { logWhileConnected, makeWorkerConnection } from "./queues.ts";

/** How long a shutdown waits for Redis to record the last jobs' results. If Redis is down, it never does. */
const CLOSING_MS = 2_000;

export interface Consumer<Result = unknown> {
  logTag: string;
  queue: string;
  processor: Processor<never, Result>;
  options: Partial<WorkerOptions>;
  /** The end of a completed job's log line. Without it, only failures are logged. */
  describe?: (result: Result) => string;
}

export interface RunningConsumers {
  /** Takes no more jobs and waits for the running ones, however long they take. */
  close(): Promise<void>;
}

function start<Result>(consumer: Consumer<Result>, running: Set<Promise<unknown>>) {
  const { logTag, queue, processor, options, describe } = consumer;
  const log = logFor(logTag);
  const connection = makeWorkerConnection();
  const process = async (job: Job<never, Result>, token?: string): Promise<Result> => {
    const work = processor(job, token);
    running.add(work);
    try {
      return await work;
    } finally {
      running.delete(work);
    }
  };
  const worker = new Worker<never, Result>(queue, process, { ...options, connection });
  worker.on("error", logWhileConnected(logTag, connection));
  worker.on("failed", (job, error) => log.error(`job ${job?.id} FAILED:`, error));
  if (describe) {
    worker.on("completed", (job, result) => log.info(`job ${job.id} ok → ${describe(result)}`));
  }
  return { worker, connection };
}

export function consume<Result>(consumers: readonly Consumer<Result>[]): RunningConsumers {
  const running = new Set<Promise<unknown>>();
  const started = consumers.map((consumer) => start(consumer, running));
  return {
    async close() {
      const closed = Promise.allSettled(started.map(({ worker }) => worker.close()));
      while (running.size > 0) await Promise.allSettled(running);
      await Promise.race([closed, delay(CLOSING_MS, undefined, { ref: false })]);
      for (const { connection } of started) connection.disconnect();
    },
  };
}
