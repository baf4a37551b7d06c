/** The state of Redis, of the main API's processes and of the job queues. */
import type { LiveSystem, QueueDepth } from "@quorvex/contracts/api/admin/live";
import { QUEUES } from "@quorvex/contracts/queueJobs";
import type { Redis } from "ioredis";
import { bullmq } from "../../platform/laterPackages.ts";
import { messageOf } from "../../platform/log.ts";
import { assertConnected, ready } from "../pipeline/redis.ts";
import { procs, socketsOf } from "./presenceReader.ts";

/** Reads the queue's keys directly: a `Queue` handle would write to Redis, and wait while it is down. */
async function depthOf(redis: Redis, name: string): Promise<QueueDepth> {
  const { QueueKeys } = bullmq();
  const key = (state: string) => new QueueKeys().toKey(name, state);
  const [plain, prioritized, active, delayed, failed] = await Promise.all([
    redis.llen(key("wait")),
    redis.zcard(key("prioritized")),
    redis.llen(key("active")),
    redis.zcard(key("delayed")),
    redis.zcard(key("failed")),
  ]);
  return { name, waiting: plain + prioritized, active, delayed, failed };
}

async function readInto(state: LiveSystem, redis: Redis): Promise<void> {
  assertConnected(redis);
  const startedAt = performance.now();
  await redis.ping();
  state.redis.pingMs = Math.round(performance.now() - startedAt);
  state.redis.ok = true;
  state.redis.usedMemory = /^used_memory_human:(\S+)/mu.exec(await redis.info("memory"))?.[1];
  state.processes = await procs(redis, Date.now());
  state.sockets = socketsOf(state.processes);
  for (const name of Object.values(QUEUES)) state.queues.push(await depthOf(redis, name));
}

/** Never rejects: after a failure the answer holds its message and what had been read until then. */
export async function system(): Promise<LiveSystem> {
  const redis = await ready();
  const state: LiveSystem = {
    redis: { configured: redis !== null, ok: false },
    processes: [],
    sockets: 0,
    queues: [],
  };
  if (!redis) return state;
  await readInto(state, redis).catch((error: unknown) => {
    state.redis.error = messageOf(error);
  });
  return state;
}
