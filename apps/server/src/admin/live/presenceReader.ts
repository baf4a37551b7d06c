/** Reads the presence keys and process records that the main API writes. It never writes to Redis. */
import type { PersonType } from "@quorvex/contracts/account";
import type { LiveProcess } from "@quorvex/contracts/api/admin/live";
import type { PresenceState } from "@quorvex/contracts/live";
import type { Redis } from "ioredis";
import { ROLES } from "../../core/realtime/rooms.ts";
import {
  combine,
  freshEntries,
  parseEntries,
  STALE_MS,
} from "../../office/live/presence/entries.ts";
import { PRESENCE_KEYS, PROCESS_KEY_PREFIX } from "../../office/live/presence/presenceStore.ts";
import { chunksOf } from "../../platform/chunks.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { requireDatabase } from "../pipeline/database.ts";

/**
 * Limits how many hash reads are sent at once: 450 ids go out as 200, 200 and 50.
 */
const IDS_PER_READ = 200;
/**
 * For Redis this is a hint about the work per step, not a limit on the keys returned.
 */
const KEYS_PER_SCAN = 100;
const MAX_PROCESS_KEYS = 1_000;

export interface Presence {
  state: PresenceState;
  sockets: number;
}

export const OFFLINE: Presence = { state: "offline", sockets: 0 };

interface SeenPerson {
  id: string;
  role: PersonType;
  lastActivityMs: number;
}

export type ActivePerson = SeenPerson & Presence;

async function seenSince(redis: Redis, sinceMs: number): Promise<SeenPerson[]> {
  // Keyed by id, so a person found under two roles is returned once, with the later role in the
  // order of `ROLES`.
  const people = new Map<string, SeenPerson>();
  for (const role of ROLES) {
    const key = PRESENCE_KEYS.role(role);
    const reply = await redis.zrangebyscore(key, sinceMs, "+inf", "WITHSCORES");
    // The reply is a flat list of id, score, id, score, with the scores as strings.
    for (const [id = "", score] of chunksOf(reply, 2)) {
      people.set(id, { id, role, lastActivityMs: Number(score) });
    }
  }
  return [...people.values()];
}

/** In the order of `ids`. */
export async function statesOf(redis: Redis, ids: string[], now: number): Promise<Presence[]> {
  const states: Presence[] = [];
  for (const group of chunksOf(ids, IDS_PER_READ)) {
    const hashes = await Promise.all(
      group.map((id) => redis.hgetall(PRESENCE_KEYS.connections(id))),
    );
    // `Promise.all` keeps the order and the groups run one after another, so position n belongs to
    // `ids[n]`. `activePeople` joins the two lists by that position.
    for (const entries of hashes.map(parseEntries)) {
      states.push({ state: combine(entries, now), sockets: freshEntries(entries, now).length });
    }
  }
  return states;
}

/** Everybody who was active within `windowMs`, connected or not. */
export async function activePeople(
  redis: Redis,
  windowMs: number,
  now: number,
): Promise<ActivePerson[]> {
  const people = await seenSince(redis, now - windowMs);
  const ids = people.map(({ id }) => id);
  const states = await statesOf(redis, ids, now);
  return people.map((person, index) => ({ ...person, ...(states[index] ?? OFFLINE) }));
}

/** The owner's id of each team member that is not removed. */
async function teamsOf(memberIds: string[]): Promise<Map<string, string>> {
  // One malformed id would make Mongoose reject the whole query.
  const ids = memberIds.filter(isRecordId);
  // Comes before the database check, so that a list without team members needs no database.
  if (ids.length === 0) return new Map();
  requireDatabase();
  const members = await Teams.find({ _id: { $in: ids }, status: { $ne: "removed" } })
    .select("agentId")
    .lean();
  return new Map(
    members.flatMap(({ _id, agentId }) => (agentId ? [[String(_id), String(agentId)]] : [])),
  );
}

/** Adds each person's account, and leaves out team members who no longer have one. */
export async function withAccounts(people: ActivePerson[]) {
  const owners = await teamsOf(people.filter(({ role }) => role === "team").map(({ id }) => id));
  return people.flatMap((person) => {
    // Agents and employers are their own tenant; a team member belongs to the owner. Without an
    // owner, as for a removed member, the person is dropped.
    const tenantId = person.role === "team" ? owners.get(person.id) : person.id;
    return tenantId ? [{ ...person, tenantId }] : [];
  });
}

async function processKeys(redis: Redis): Promise<string[]> {
  // A scan can return a key twice.
  const keys = new Set<string>();
  const pattern = `${PROCESS_KEY_PREFIX}*`;
  let cursor = "0";
  do {
    const [next, found] = await redis.scan(cursor, "MATCH", pattern, "COUNT", KEYS_PER_SCAN);
    for (const key of found) keys.add(key);
    // Redis ends a scan with the cursor "0", which is also the starting value, so the test must
    // follow the first call. The limit is checked between replies, and the last one may exceed it.
    cursor = next;
  } while (cursor !== "0" && keys.size < MAX_PROCESS_KEYS);
  // Scans have no fixed order; sorting keeps the processes in place from one answer to the next.
  return [...keys].toSorted();
}

function parseRecord(json: string | null | undefined): { sockets?: unknown; at?: unknown } {
  try {
    // A key that expired after the scan has a null value, read here as "", which does not parse
    // and so gives an empty record.
    return { ...(JSON.parse(json ?? "") as object) };
  } catch {
    return {};
  }
}

/** The main API's processes that have reported recently. */
export async function procs(redis: Redis, now: number): Promise<LiveProcess[]> {
  const keys = await processKeys(redis);
  // Redis rejects MGET without keys.
  const values = keys.length > 0 ? await redis.mget(keys) : [];
  return keys.flatMap((key, index) => {
    const { sockets, at } = parseRecord(values[index]);
    // A record without a numeric time is dropped like a stale one, and an age of exactly
    // `STALE_MS` is stale.
    if (typeof at !== "number" || now - at >= STALE_MS) return [];
    const id = key.slice(PROCESS_KEY_PREFIX.length);
    // A socket count that is not a number becomes 0, so it cannot spoil the sum.
    return [{ id, sockets: Number(sockets) || 0, at: new Date(at).toISOString() }];
  });
}

export function socketsOf(holders: readonly { sockets: number }[]): number {
  return holders.reduce((sum, { sockets }) => sum + sockets, 0);
}
