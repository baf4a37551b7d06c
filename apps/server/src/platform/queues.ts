/** Connections to the key-value server, and its queues on the side of those who only add jobs. */
import { type Job, type JobsOptions, Queue } from "bullmq";
import { Redis, type RedisOptions } from "ioredis";
import { logFor } from "./log.ts";
import { settings } from "./settings.ts";
import { within } from "./timeLimit.ts";

/** A request can't wait any longer for a queue. */
const ADD_TIMEOUT_MS = 5_000;

function connect(label: string, options: RedisOptions): Redis {
  const log = logFor(`redis:${label}`);
  const connection = new Redis(settings().REDIS_URL, options);
  connection.on("error", (error) => log.error("error:", error));
  return connection;
}

/** For those who add jobs: while the server is away, its commands fail at once and don't pile up. */
export function makeQueueConnection(): Redis {
  return connect("queue", { enableOfflineQueue: false });
}

/** For those who wait for jobs or messages: while the server is away, its commands wait too. */
export function makeWorkerConnection(): Redis {
  return connect("worker", { maxRetriesPerRequest: null });
}

const open = new Map<string, { queue: Queue; connection: Redis }>();

/** The process's one handle of a queue, which connects when it is first asked for. */
export function producerQueue<Data>(name: string, defaultJobOptions: JobsOptions): Queue<Data> {
  const known = open.get(name);
  if (known) return known.queue as Queue<Data>;
  const log = logFor(`queue:${name}`);
  const connection = makeQueueConnection();
  const queue = new Queue(name, { connection, defaultJobOptions });
  queue.on("error", (error) => log.error("error:", error));
  open.set(name, { queue, connection });
  return queue as Queue<Data>;
}

/** Fails when the queue doesn't answer in time. The job may still land; its id keeps it from being there twice. */
export async function addWithTimeout<Data>(
  queue: Queue<Data>,
  name: string,
  data: Data,
  options: JobsOptions,
  timeoutMs = ADD_TIMEOUT_MS,
): Promise<Job<Data>> {
  // What is added has one type; the library would tell it from the name.
  return within(timeoutMs, "queue add", (queue as Queue).add(name, data, options));
}

/** For a process that ends. */
export async function closeQueues(): Promise<void> {
  for (const { connection } of open.values()) connection.disconnect();
  open.clear();
}
