/** Redis connections, and the producer side of the job queues. */
import type { Job, JobsOptions, Queue } from "bullmq";
import type { Redis } from "ioredis";
import { bullmq } from "../laterPackages.ts";
import { logFor } from "../log.ts";
import { connected, quietRedis } from "./redisClients.ts";
import { within } from "../limits/timeLimit.ts";

/** The longest that a request waits for a job to be added. */
const ADD_TIMEOUT_MS = 5_000;

/** For producers: while Redis is unavailable, commands fail at once instead of queueing. */
export function makeQueueConnection(): Redis {
  return quietRedis("redis:queue", { enableOfflineQueue: false });
}

/** For workers and subscribers: while Redis is unavailable, commands wait for it. */
export function makeWorkerConnection(): Redis {
  return quietRedis("redis:worker", { maxRetriesPerRequest: null });
}

/**
 * Handles the errors of a queue or a worker. They repeat every failed reconnection of the connection, which
 * logs those itself.
 */
export function logWhileConnected(tag: string, connection: Redis): (error: Error) => void {
  return (error) => {
    if (connection.status === "ready") logFor(tag).error("error:", error);
  };
}

const open = new Map<string, { queue: Queue; connection: Redis }>();

/** The process's single handle for a queue. It connects on first use. */
export function producerQueue<Data>(name: string, defaultJobOptions: JobsOptions): Queue<Data> {
  const known = open.get(name);
  if (known) return known.queue as Queue<Data>;
  const connection = makeQueueConnection();
  const { Queue } = bullmq();
  const queue = new Queue(name, { connection, defaultJobOptions });
  queue.on("error", logWhileConnected(`queue:${name}`, connection));
  open.set(name, { queue, connection });
  return queue as Queue<Data>;
}

/** The connection of a `producerQueue`, for plain keys that belong with its jobs. */
export function connectionOf({ name }: Pick<Queue, "name">): Redis {
  const known = open.get(name);
  if (!known) throw new Error(`the queue ${name} is closed`);
  return known.connection;
}

/**
 * Throws at once while Redis is away, and nothing is added later. Throws too when Redis doesn't answer in time: then
 * the job may still be added, and its id prevents a duplicate.
 */
export async function addWithTimeout<Data>(
  queue: Queue<Data>,
  name: string,
  data: Data,
  options: JobsOptions,
  timeoutMs = ADD_TIMEOUT_MS,
): Promise<Job<Data>> {
  // A new queue would keep the job until its first connection, and add it long after the refusal.
  const { status } = await within(timeoutMs, "queue add", connected(connectionOf(queue)));
  if (status !== "ready") throw new Error("Redis is away");
  // The cast is needed because BullMQ derives the data type from the job's name.
  const added = (queue as Queue).add(name, data, options) as Promise<Job<Data>>;
  return within(timeoutMs, "queue add", added);
}

/** Whether a process on any machine takes jobs from the queue. Throws while Redis is away. */
export async function hasWorkers(queue: Queue): Promise<boolean> {
  const count = connected(connectionOf(queue)).then(() => queue.getWorkersCount());
  return (await within(ADD_TIMEOUT_MS, "queue read", count)) > 0;
}

/**
 * Removes the jobs that a killed process left active, and returns their data. Their locks would last
 * for minutes, and block every new job with the same id until then.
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

/** Call at shutdown. */
export async function closeQueues(): Promise<void> {
  for (const { connection } of open.values()) connection.disconnect();
  open.clear();
}
