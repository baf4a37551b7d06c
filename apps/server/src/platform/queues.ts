/** The queues on the key-value server, on the side of those who only add jobs. */
import { type JobsOptions, Queue } from "bullmq";
import { Redis } from "ioredis";
import { logFor } from "./log.ts";
import { settings } from "./settings.ts";

/** A request can't wait any longer for a queue. */
const ADD_TIMEOUT_MS = 5_000;

/** While the server is away, its commands fail at once and don't pile up. */
export function makeQueueConnection(): Redis {
  const log = logFor("redis:queue");
  const connection = new Redis(settings().REDIS_URL, { enableOfflineQueue: false });
  connection.on("error", (error) => log.error("error:", error));
  return connection;
}

const open = new Map<string, Queue>();

/** The process's one handle of a queue, connected when it is first asked for. */
export function producerQueue<Job>(name: string, defaultJobOptions: JobsOptions): Queue<Job> {
  const known = open.get(name);
  if (known) return known as Queue<Job>;
  const log = logFor(`queue:${name}`);
  const queue = new Queue(name, { connection: makeQueueConnection(), defaultJobOptions });
  queue.on("error", (error) => log.error("error:", error));
  open.set(name, queue);
  return queue as Queue<Job>;
}
