/** A connection's presence entry, and how a person's entries combine into one state. */
import type { ConnectionState, PresenceState } from "@quorvex/contracts/live";

/** An entry this old was left by a process that died: the minute sweep refreshes all others. */
export const STALE_MS = 150_000;

export interface Entry {
  state: ConnectionState;
  /** The last refresh, in epoch milliseconds. */
  at: number;
}

export function isConnectionState(value: unknown): value is ConnectionState {
  return value === "online" || value === "away";
}

export function formatEntry({ state, at }: Entry): string {
  return `${state}|${at}`;
}

/** The entries in a person's Redis hash. Malformed values are left out. */
export function parseEntries(hash: Readonly<Record<string, string>>): Entry[] {
  return Object.values(hash).flatMap((value) => {
    const [state, at] = value.split("|");
    return isConnectionState(state) ? [{ state, at: Number(at) }] : [];
  });
}

export function freshEntries(entries: readonly Entry[], now: number): Entry[] {
  return entries.filter(({ at }) => now - at < STALE_MS);
}

export function combine(entries: readonly Entry[], now: number): PresenceState {
  const fresh = freshEntries(entries, now);
  if (fresh.length === 0) return "offline";
  return fresh.some(({ state }) => state === "online") ? "online" : "away";
}
