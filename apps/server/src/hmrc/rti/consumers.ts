/** Consumes the four submission queues while the worker process runs. */
import type { HmrcError } from "@quorvex/contracts/payRun";
import type { Processor, WorkerOptions } from "bullmq";
import { consume, type RunningConsumers } from "../../platform/redis/consumers.ts";
import { settings } from "../../platform/settings.ts";
import {
  EPS_POLL_QUEUE,
  EPS_SUBMIT_QUEUE,
  POLL_QUEUE,
  SUBMIT_QUEUE,
} from "../submissionQueues/submissionQueues.ts";
import { tellingFirst } from "./hmrcErrors.ts";
import {
  epsPollProcessor,
  epsSubmitProcessor,
  pollProcessor,
  submitProcessor,
} from "./processors.ts";
import { stopSending } from "./stopping.ts";

const REBUILD_MS = 30_000;

/**
 * One submission of each kind at a time. The lock covers a rebuild plus the token and submission timeouts. A
 * stalled job is failed and never retried, because HMRC may have received its message.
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

/** The lock outlasts a slow poll, which would otherwise count as stalled and run twice. */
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

/** What the results of all jobs have in common. */
interface Outcome {
  state: string;
  hmrcErrors?: HmrcError[];
}

/** "rejected 1046": if HMRC refuses every client for the same reason, an operator can see it. */
function describe({ state, hmrcErrors = [] }: Outcome): string {
  const [error] = tellingFirst(hmrcErrors);
  return error?.number ? `${state} ${error.number}` : state;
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

export function startConsumers(): RunningConsumers {
  const consumers = consume<Outcome>(
    CONSUMERS.map(({ name, queue, processor, options }) => ({
      logTag: `fps-worker:${name}`,
      queue,
      processor,
      options: options(),
      describe,
    })),
  );
  return {
    close() {
      stopSending();
      return consumers.close();
    },
  };
}
