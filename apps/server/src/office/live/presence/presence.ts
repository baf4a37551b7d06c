/**
 * Who is online. This process knows its own connections first-hand and those of other processes from Redis,
 * so it can still answer for its own while Redis is down.
 */
import type { PersonType } from "@quorvex/contracts/account";
import type { ConnectionState, PresenceState } from "@quorvex/contracts/live";
import { type Identity, ROLES } from "../../../core/realtime/rooms.ts";
import { usesRedis } from "../../../core/realtime/toRooms.ts";
import { chunksOf } from "../../../platform/chunks.ts";
import { isoOrNull } from "../../../platform/isoTime.ts";
import { logFor, logged } from "../../../platform/log.ts";
import { Teams } from "../../../records/accounts/teams.ts";
import { Users } from "../../../records/accounts/users.ts";
import { combine, type Entry, freshEntries } from "./entries.ts";
import { readPresence, recentPeople, type StoredPresence, writeEntry } from "./presenceStore.ts";

const DB_EVERY_MS = 300_000;
const SNAPSHOT_CHUNK = 200;
const ERROR_LOG_GAP_MS = 60_000;
/** The per-person maps of this process are emptied when they grow past this. */
export const MAX_TRACKED_PEOPLE = 20_000;

const local = new Map<string, { role: PersonType; entries: Map<string, Entry> }>();
const lastSeenSavedAt = new Map<string, number>();
let errorLoggedAt = -Infinity;

export interface PersonPresence {
  state: PresenceState;
  lastSeenAt: string | null;
}

export interface PresenceChange extends PersonPresence {
  changed: boolean;
}

function localEntries(userId: string): Entry[] {
  return [...(local.get(userId)?.entries.values() ?? [])];
}

async function saveLastSeen({ userId, role }: Identity, now: number): Promise<void> {
  if (lastSeenSavedAt.size > MAX_TRACKED_PEOPLE) lastSeenSavedAt.clear();
  lastSeenSavedAt.set(userId, now);
  const args = [{ _id: userId }, { lastSeenAt: new Date(now) }, { timestamps: false }] as const;
  await (role === "team" ? Teams.updateOne(...args) : Users.updateOne(...args)).catch(
    logged("presence", "last activity not stored:"),
  );
}

/** Never rejects. `lastSeenAt` is the time of the last write to Redis. */
export async function statesOf(
  ids: readonly string[],
  now = Date.now(),
): Promise<Map<string, PersonPresence>> {
  const stored = await readPresence(ids).catch((error: unknown) => {
    if (Date.now() - errorLoggedAt >= ERROR_LOG_GAP_MS) {
      errorLoggedAt = Date.now();
      logFor("presence").error("only this process's connections are known:", error);
    }
    return new Map<string, StoredPresence>();
  });
  return new Map(
    ids.map((id) => {
      const { entries = [], seenAtMs } = stored.get(id) ?? {};
      const state = combine([...localEntries(id), ...entries], now);
      return [id, { state, lastSeenAt: isoOrNull(seenAtMs) }];
    }),
  );
}

export async function stateOf(userId: string, now = Date.now()): Promise<PresenceState> {
  return (await statesOf([userId], now)).get(userId)?.state ?? "offline";
}

/** Records a connection's state: at its connect, at a ping and at every sweep. */
export async function touch(
  ident: Identity,
  socketId: string,
  state: ConnectionState,
  now = Date.now(),
): Promise<PresenceChange> {
  const { userId, role } = ident;
  const before = combine(localEntries(userId), now);
  const entry = { state, at: now };
  // Before the first await, so that a `leave` that arrives meanwhile removes the entry for good.
  const entries = local.get(userId)?.entries ?? new Map<string, Entry>();
  local.set(userId, { role, entries: entries.set(socketId, entry) });
  await writeEntry(ident, socketId, entry, now);
  if (now - (lastSeenSavedAt.get(userId) ?? -Infinity) >= DB_EVERY_MS) {
    void saveLastSeen(ident, now);
  }
  const after = await stateOf(userId, now);
  return { changed: after !== before, state: after, lastSeenAt: null };
}

export async function leave(
  ident: Identity,
  socketId: string,
  now = Date.now(),
): Promise<PresenceChange> {
  const { userId } = ident;
  const before = combine(localEntries(userId), now);
  const entries = local.get(userId)?.entries;
  entries?.delete(socketId);
  if (entries?.size === 0) local.delete(userId);
  await writeEntry(ident, socketId, null, now);
  const after = await stateOf(userId, now);
  if (after === "offline") await saveLastSeen(ident, now);
  return { changed: after !== before, state: after, lastSeenAt: isoOrNull(now) };
}

export interface ConnectedPerson {
  id: string;
  role: PersonType;
  state: ConnectionState;
  sockets: number;
}

function ifConnected(id: string, role: PersonType, entries: Entry[], now: number) {
  const state = combine(entries, now);
  const sockets = freshEntries(entries, now).length;
  return state === "offline" ? [] : [{ id, role, state, sockets }];
}

/** Everyone connected to any process. Rejects when Redis is down: an empty list would be a wrong sample. */
export async function snapshot(now = Date.now()): Promise<ConnectedPerson[]> {
  if (!usesRedis()) {
    return [...local].flatMap(([id, { role }]) => ifConnected(id, role, localEntries(id), now));
  }
  const people: ConnectedPerson[] = [];
  for (const role of ROLES) {
    for (const ids of chunksOf(await recentPeople(role, now), SNAPSHOT_CHUNK)) {
      for (const [id, { entries }] of await readPresence(ids)) {
        people.push(...ifConnected(id, role, entries, now));
      }
    }
  }
  return people;
}
