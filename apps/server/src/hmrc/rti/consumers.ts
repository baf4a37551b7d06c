/** Takes the jobs of the four submission queues, for as long as the worker process runs. */
import { setTimeout as delay } from "node:timers/promises";
import { type Job, type Processor, Worker, type WorkerOptions } from "bullmq";
import { logFor } from "../../platform/log.ts";
import { makeWorkerConnection } from "../../platform/queues.ts";
import { settings } from "../../platform/settings.ts";
import {
  EPS_POLL_QUEUE,
  EPS_SUBMIT_QUEUE,
  POLL_QUEUE,
  SUBMIT_QUEUE,
} from "../submissionQueues/submissionQueues.ts";
import {
  epsPollProcessor,
  epsSubmitProcessor,
  pollProcessor,
  submitProcessor,
} from "./processors.ts";
import { stopSending } from "./stopping.ts";

const REBUILD_MS = 30_000;

/**
 * One submission of each kind at a time. The lock outlasts a rebuild with the token's and the submission's own limits;
 * a job whose worker died is failed and never run again, because HMRC may have what it sent.
 */
function submitOptions(): Partial<WorkerOptions> {
  const { HMRC_TOKEN_TIMEOUT_MS, HMRC_SUBMIT_TIMEOUT_MS } = settings();
  return {
    concurrency: 1,
    limiter: { max: 1, duration: 1_000 },
    lockDuration: REBUILD_MS + HMRC_TOKEN_TIMEOUT_MS + HMRC_SUBMIT_TIMEOUT_MS,
    maxStalledCount: 0,
  };
}

/** The lock outlasts a slow poll, which would otherwise be taken for a dead one and run twice. */
function pollOptions(): Partial<WorkerOptions> {
  const { HMRC_TOKEN_TIMEOUT_MS, HMRC_POLL_TIMEOUT_MS } = settings();
  const lockDuration = HMRC_TOKEN_TIMEOUT_MS + HMRC_POLL_TIMEOUT_MS;
  return {
    concurrency: 5,
    limiter: { max: 10, duration: 1_000 },
    lockDuration,
    stalledInterval: lockDuration / 2,
  };
}

/** Every result says at least how far the submission is. */
interface Outcome {
  state: string;
}

interface Consumer {
  name: string;
  queue: string;
  processor: Processor<never, Outcome>;
  options: () => Partial<WorkerOptions>;
}

const CONSUMERS: readonly Consumer[] = [
  { name: "submit", queue: SUBMIT_QUEUE, processor: submitProcessor, options: submitOptions },
  { name: "poll", queue: POLL_QUEUE, processor: pollProcessor, options: pollOptions },
  {
    name: "eps-submit",
    queue: EPS_SUBMIT_QUEUE,
    processor: epsSubmitProcessor,
    options: submitOptions,
  },
  { name: "eps-poll", queue: EPS_POLL_QUEUE, processor: epsPollProcessor, options: pollOptions },
];

/** For the key-value server to hear of the end of the last jobs; if it is away, it never will. */
const CLOSING_MS = 2_000;

export interface RunningConsumers {
  /** Takes no more jobs and waits for the running ones, however long HMRC lets them. */
  close(): Promise<void>;
}

type Running = Set<Promise<unknown>>;

function start({ name, queue, processor, options }: Consumer, running: Running) {
  const log = logFor(`fps-worker:${name}`);
  const connection = makeWorkerConnection();
  const process = async (job: Job<never, Outcome>, token?: string): Promise<Outcome> => {
    const work = processor(job, token);
    running.add(work);
    try {
      return await work;
    } finally {
      running.delete(work);
    }
  };
  const worker = new Worker<never, Outcome>(queue, process, { ...options(), connection });
  worker.on("error", (error) => log.error("error:", error));
  worker.on("failed", (job, error) => log.error(`job ${job?.id} FAILED:`, error));
  worker.on("completed", (job, { state }) => log.info(`job ${job.id} ok → ${state}`));
  return { worker, connection };
}

export function startConsumers(): RunningConsumers {
  const running: Running = new Set();
  const consumers = CONSUMERS.map((consumer) => start(consumer, running));
  return {
    async close() {
      stopSending();
      const closed = Promise.allSettled(consumers.map(({ worker }) => worker.close()));
      // eslint-disable-next-line no-await-in-loop
      while (running.size > 0) await Promise.allSettled(running);
      await Promise.race([closed, delay(CLOSING_MS, undefined, { ref: false })]);
      for (const { connection } of consumers) connection.disconnect();
    },
  };
}
