/** Whether an account has a socket open in any instance. Best effort: without Redis, everybody is offline. */
import type { AnyId } from "../../platform/database/recordId.ts";
import { withKeyStore } from "./keyStore.ts";

const PRESENCE_TTL_S = 60;
const TIMEOUT_MS = 500;

const keyOf = (accountId: AnyId): string => `mpres:${String(accountId)}`;

export async function markOnline(accountId: AnyId): Promise<void> {
  await withKeyStore(TIMEOUT_MS, (redis) =>
    redis.set(keyOf(accountId), "1", "EX", PRESENCE_TTL_S),
  ).catch(() => {});
}

export async function markOffline(accountId: AnyId): Promise<void> {
  await withKeyStore(TIMEOUT_MS, (redis) => redis.del(keyOf(accountId))).catch(() => {});
}

export async function isOnline(accountId: AnyId): Promise<boolean> {
  return Boolean(
    await withKeyStore(TIMEOUT_MS, (redis) => redis.get(keyOf(accountId))).catch(() => null),
  );
}
