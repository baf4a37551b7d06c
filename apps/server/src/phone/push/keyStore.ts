/** One Redis connection for single keys. While Redis is down its commands fail instead of waiting. */
import type { Redis } from "ioredis";
import { connected, quietRedis } from "../../platform/redis/redisClients.ts";
import { within } from "../../platform/limits/timeLimit.ts";

let client: Redis | undefined;

/** Call at start: the first request would otherwise wait for the connection. */
export function openKeyStore(): Redis {
  client ??= quietRedis("redis:mobile", { enableOfflineQueue: false, maxRetriesPerRequest: 1 });
  return client;
}

export function withKeyStore<T>(
  limitMs: number,
  command: (redis: Redis) => Promise<T>,
): Promise<T> {
  return within(limitMs, "redis", connected(openKeyStore()).then(command));
}

export function closeKeyStore(): void {
  client?.disconnect();
  client = undefined;
}
