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
  const added = (queue as Queue).add(name, data, options) as Promise<Job<Data>>;
  return within(timeoutMs, "queue add", added);
}

/**
 * Removes the jobs that a process was at when it was killed, and gives what they were about. Their locks would outlive
 * it by minutes, and keep every job with the same id out meanwhile.
 */
export async function takeDeadJobs<Data>(
  queue: Queue<Data>,
  { takenBefore }: { takenBefore: number },
): Promise<Data[]> {
  const active = await within(ADD_TIMEOUT_MS, "queue read", queue.getActive());
  const dead = active.filter(({ processedOn = 0 }) => processedOn < takenBefore);
  await Promise.all(
    dead.map(async (job) => {
      await open.get(queue.name)?.connection.del(`${queue.toKey(job.id ?? "")}:lock`);
      await job.remove();
    }),
  );
  return dead.map(({ data }) => data as Data);
}

/** For a process that ends. */
export async function closeQueues(): Promise<void> {
  for (const { connection } of open.values()) connection.disconnect();
  open.clear();
}
