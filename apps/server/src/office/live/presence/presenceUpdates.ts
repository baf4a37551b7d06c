/** Feeds connections into presence, and sends `presence:update` to the person's office. */
import { canSeeTeam, type Identity, R } from "../../../core/realtime/rooms.ts";
import { toRooms } from "../../../core/realtime/toRooms.ts";
import { within } from "../../../platform/limits/timeLimit.ts";
import type { LiveSocket } from "../liveSocket.ts";
import {
  leave,
  MAX_TRACKED_PEOPLE,
  type PersonPresence,
  type PresenceChange,
  stateOf,
  touch,
} from "./presence.ts";

/** A client that flips between online and away at every ping must not flood its office. */
export const PRESENCE_GAP_MS = 3_000;
const FINISH_TIMEOUT_MS = 2_000;

const lastSends = new Map<string, { at: number; trailing?: NodeJS.Timeout }>();
const leaving = new Set<Promise<void>>();

function send({ userId, tenantId }: Identity, { state, lastSeenAt }: PersonPresence): void {
  if (lastSends.size > MAX_TRACKED_PEOPLE) lastSends.clear();
  lastSends.set(userId, { at: Date.now() });
  void toRooms([R.agent(tenantId)], "presence:update", { id: userId, state, lastSeenAt });
}

async function sendCurrentState(ident: Identity): Promise<void> {
  const state = await stateOf(ident.userId);
  send(ident, { state, lastSeenAt: state === "offline" ? new Date().toISOString() : null });
}

/** A change inside the gap is sent at the gap's end, with the state at that moment. */
export function announceChange(ident: Identity, change: PresenceChange): void {
  if (!change.changed || !canSeeTeam(ident)) return;
  const last = lastSends.get(ident.userId);
  if (last?.trailing) return;
  const waitMs = last ? last.at + PRESENCE_GAP_MS - Date.now() : 0;
  if (last && waitMs > 0) {
    last.trailing = setTimeout(() => void sendCurrentState(ident), waitMs).unref();
  } else {
    send(ident, change);
  }
}

export async function refreshPresence({ id, connected, data }: LiveSocket): Promise<void> {
  const { ident, pstate } = data;
  if (ident && connected) announceChange(ident, await touch(ident, id, pstate));
}

export function leavePresence({ id, data: { ident } }: LiveSocket): void {
  if (!ident) return;
  const done: Promise<void> = leave(ident, id)
    .then((change) => announceChange(ident, change))
    .finally(() => leaving.delete(done));
  leaving.add(done);
}

/** For a process that stops: its closed connections must not look online until their entries go stale. */
export async function finishPresenceUpdates(): Promise<void> {
  await within(FINISH_TIMEOUT_MS, "presence", Promise.all(leaving)).catch(() => {});
  for (const { trailing } of lastSends.values()) clearTimeout(trailing);
  lastSends.clear();
}
