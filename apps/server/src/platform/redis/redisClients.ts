/** Redis clients for work that must continue, without flooding the log, while Redis is down. */
import { once } from "node:events";
import { Redis, type RedisOptions } from "ioredis";
import { logFor } from "../log.ts";
import { settings } from "../settings.ts";

const ERROR_LOG_GAP_MS = 60_000;
const PUB_SUB = ["publish", "subscribe", "psubscribe", "unsubscribe", "punsubscribe"] as const;

/** Logs at most one connection error a minute: the client reports every reconnect attempt. */
export function quietRedis(logTag: string, options: RedisOptions): Redis {
  const client = new Redis(settings().REDIS_URL, options);
  let loggedAt = -Infinity;
  client.on("error", (error) => {
    if (Date.now() - loggedAt < ERROR_LOG_GAP_MS) return;
    loggedAt = Date.now();
    logFor(logTag).error("error:", error);
  });
  return client;
}

/**
 * A client whose publish and subscribe commands never reject. The socket adapter and emitter don't await
 * them, so a rejection would end the process. A subscriber waits for the server however long it takes.
 */
export function safeRedis(label: string, { subscriber = false } = {}): Redis {
  const client = quietRedis(`redis:${label}`, { maxRetriesPerRequest: subscriber ? null : 2 });
  for (const method of PUB_SUB) {
    const command = client[method].bind(client) as (...args: unknown[]) => Promise<unknown>;
    const safeCommand = async (...args: unknown[]) => {
      try {
        return await command(...args);
      } catch (error) {
        if (client.status !== "end") logFor(`realtime:${label}`).error(`${method} failed:`, error);
        return 0;
      }
    };
    Object.assign(client, { [method]: safeCommand });
  }
  return client;
}

const connecting = new WeakMap<Redis, Promise<unknown>>();

/**
 * Waits for a connection attempt that is under way. A client without an offline queue would otherwise fail
 * its very first command. Rejects when the attempt fails; the caller sets the time limit.
 */
export async function connected(client: Redis): Promise<Redis> {
  if (client.status !== "connecting" && client.status !== "connect") return client;
  const ready =
    connecting.get(client) ?? once(client, "ready").finally(() => connecting.delete(client));
  connecting.set(client, ready);
  await ready;
  return client;
}
