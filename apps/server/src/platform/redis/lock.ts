/** Keeps periodic work of one name from running twice at a time, in this process and across processes. */
import { randomUUID } from "node:crypto";
import type { Redis } from "ioredis";
import { makeQueueConnection } from "./queues.ts";
import { connected } from "./redisClients.ts";
import { within } from "../limits/timeLimit.ts";

const REDIS_TIMEOUT_MS = 2_000;
const COMPARE_AND_DELETE =
  'if redis.call("get", KEYS[1]) == ARGV[1] then return redis.call("del", KEYS[1]) else return 0 end';

/** "running": this process is doing the work. "locked": another process is. */
export interface Skipped {
  skipped: "running" | "locked";
}

const running = new Set<string>();
let connection: Redis | undefined;

/** Runs a command on the locks' connection. Undefined when Redis fails or doesn't answer in time. */
export async function tryRedis<T>(command: (redis: Redis) => Promise<T>): Promise<T | undefined> {
  connection ??= makeQueueConnection();
  const result = connected(connection).then(command);
  return within(REDIS_TIMEOUT_MS, "Redis", result).catch(() => undefined);
}

/** When Redis doesn't answer, the work runs anyway, guarded only inside this process. */
export async function withLock<T>(
  name: string,
  ttlMs: number,
  work: () => Promise<T>,
): Promise<T | Skipped> {
  if (running.has(name)) return { skipped: "running" };
  running.add(name);
  const key = `notif:lock:${name}`;
  const token = `${process.pid}:${Date.now()}:${randomUUID()}`;
  try {
    const taken = await tryRedis((redis) => redis.set(key, token, "PX", ttlMs, "NX"));
    if (taken === null) return { skipped: "locked" };
    try {
      return await work();
    } finally {
      // Also after a timeout: the SET may have landed late, and would block the next run until its TTL.
      await tryRedis((redis) => redis.eval(COMPARE_AND_DELETE, 1, key, token));
    }
  } finally {
    running.delete(name);
  }
}

export function isSkipped(result: unknown): result is Skipped {
  return typeof result === "object" && result !== null && "skipped" in result;
}

export function closeLocks(): void {
  connection?.disconnect();
  connection = undefined;
}
