/** The admin API's one Redis client. Commands fail at once while Redis is down, so no screen hangs. */
import { Redis } from "ioredis";
import type { Publisher } from "../../core/realtime/toRooms.ts";
import { messageOf } from "../../platform/log.ts";
import { connected } from "../../platform/redis/redisClients.ts";
import { settings } from "../../platform/settings.ts";
import { within } from "../../platform/limits/timeLimit.ts";
import { logger } from "./logger.ts";

const READY_TIMEOUT_MS = 2_000;
const ERROR_LOG_GAP_MS = 60_000;

let shared: Redis | null = null;

function connect(url: string): Redis {
  const client = new Redis(url, {
    enableOfflineQueue: false,
    maxRetriesPerRequest: 1,
    connectTimeout: 3_000,
    commandTimeout: 2_000,
  });
  let loggedAt = -Infinity;
  client.on("error", (error) => {
    if (Date.now() - loggedAt <= ERROR_LOG_GAP_MS) return;
    loggedAt = Date.now();
    logger.warn(`[redis] ${error.message}`);
  });
  return client;
}

/** Null without `REDIS_URL`. */
export function get(): Redis | null {
  const url = settings().REDIS_URL;
  if (url) shared ??= connect(url);
  return shared;
}

/** Waits briefly for a connection that is being made, then gives the client, connected or not. */
export async function ready(client = get()): Promise<Redis | null> {
  if (client) await within(READY_TIMEOUT_MS, "redis", connected(client)).catch(() => {});
  return client;
}

/** The client as the live channel's emitter uses it: a failed publish is only logged. */
export function livePublisher(): Publisher | null {
  const client = get();
  const warn = (error: unknown) => logger.warn(`[redis] live send failed: ${messageOf(error)}`);
  return client && { publish: (channel, message) => client.publish(channel, message).catch(warn) };
}

/** A command's own error says only that a stream isn't writeable, which tells an operator little. */
export function assertConnected(client: Redis): void {
  if (client.status !== "ready") throw new Error("Redis is not reachable");
}

export async function close(): Promise<void> {
  const client = shared;
  shared = null;
  // QUIT can't be sent while the server is down, and the client would keep reconnecting.
  await client?.quit().catch(() => client.disconnect());
}
