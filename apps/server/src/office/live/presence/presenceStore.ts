/** Presence in Redis, where every process can read it. The admin panel reads the same keys. */
import { hostname } from "node:os";
import type { PersonType } from "@quorvex/contracts/account";
import type { Redis } from "ioredis";
import type { Identity } from "../../../core/realtime/rooms.ts";
import { usesRedis } from "../../../core/realtime/toRooms.ts";
import { connected, quietRedis } from "../../../platform/redis/redisClients.ts";
import { within } from "../../../platform/limits/timeLimit.ts";
import { type Entry, formatEntry, parseEntries, STALE_MS } from "./entries.ts";

const COMMAND_TIMEOUT_MS = 2_000;
const SEEN_TTL_S = 30 * 86_400;
/** The admin panel lists the tenants that were active in the last 24 hours. */
const ROLE_KEEP_MS = 2 * 86_400_000;

export const PROCESS_KEY_PREFIX = "rt:proc:";

export const PRESENCE_KEYS = {
  /** Hash: connection id to entry. */
  connections: (userId: string) => `pr:s:${userId}`,
  /** Sorted sets of people, scored by their last write. */
  tenant: (tenantId: string) => `pr:t:${tenantId}`,
  role: (role: PersonType) => `pr:r:${role}`,
  seen: (userId: string) => `pr:seen:${userId}`,
  process: (host: string, pid: number) => `${PROCESS_KEY_PREFIX}${host}:${pid}`,
};

let client: Redis | undefined;

/** Null when the live channel runs without Redis. */
export function openPresenceStore(): Redis | null {
  if (!usesRedis()) return null;
  client ??= quietRedis("presence:redis", { enableOfflineQueue: false, maxRetriesPerRequest: 1 });
  return client;
}

export function closePresenceStore(): void {
  client?.disconnect();
  client = undefined;
}

/** Commands leave in the order of the calls, so a connection's removal never overtakes its write. */
async function send<T>(commands: (redis: Redis) => Promise<T>): Promise<T | null> {
  const redis = openPresenceStore();
  return redis && within(COMMAND_TIMEOUT_MS, "presence", connected(redis).then(commands));
}

/** Sets a connection's entry, or removes it with null. A failure is ignored: the next sweep writes again. */
export async function writeEntry(
  { userId, tenantId, role }: Identity,
  socketId: string,
  entry: Entry | null,
  now: number,
): Promise<void> {
  const key = PRESENCE_KEYS.connections(userId);
  await send((redis) =>
    Promise.all([
      entry ? redis.hset(key, socketId, formatEntry(entry)) : redis.hdel(key, socketId),
      redis.pexpire(key, STALE_MS),
      redis.zadd(PRESENCE_KEYS.tenant(tenantId), now, userId),
      redis.zadd(PRESENCE_KEYS.role(role), now, userId),
      redis.set(PRESENCE_KEYS.seen(userId), now, "EX", SEEN_TTL_S),
    ]),
  ).catch(() => {});
}

export interface StoredPresence {
  entries: Entry[];
  seenAtMs: number | null;
}

/** By person id; empty without Redis. Rejects when Redis is down. */
export async function readPresence(ids: readonly string[]): Promise<Map<string, StoredPresence>> {
  if (ids.length === 0) return new Map();
  const found = await send((redis) =>
    Promise.all([
      Promise.all(ids.map((id) => redis.hgetall(PRESENCE_KEYS.connections(id)))),
      redis.mget(ids.map(PRESENCE_KEYS.seen)),
    ]),
  );
  const [hashes = [], seen = []] = found ?? [];
  return new Map(
    ids.map((id, index) => [
      id,
      { entries: parseEntries(hashes[index] ?? {}), seenAtMs: Number(seen[index]) || null },
    ]),
  );
}

/** The people of a role who may still be connected. Also prunes those who have been away for long. */
export async function recentPeople(role: PersonType, now: number): Promise<string[]> {
  const key = PRESENCE_KEYS.role(role);
  await send((redis) => redis.zremrangebyscore(key, "-inf", now - ROLE_KEEP_MS)).catch(() => {});
  return (await send((redis) => redis.zrangebyscore(key, now - STALE_MS, "+inf"))) ?? [];
}

/** Records this process's number of open transports, for the admin panel. */
export async function procStat(sockets: number): Promise<void> {
  const key = PRESENCE_KEYS.process(hostname(), process.pid);
  const value = JSON.stringify({ sockets, at: Date.now() });
  await send((redis) => redis.set(key, value, "PX", STALE_MS)).catch(() => {});
}
