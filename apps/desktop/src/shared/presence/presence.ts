/** Who of the office is online, and this person's own state. */
import type { PresencePerson } from "@quorvex/contracts/api/presence";
import type { ConnectionState, LiveEvents } from "@quorvex/contracts/live";
import { useEffect } from "react";
import { presenceAPI } from "../api/services/inbox.ts";
import {
  combine,
  createObservable,
  every,
  listen,
  type Unsubscribe,
  useObservable,
} from "../observable.ts";
import { realtime } from "../realtime/realtime.ts";
import { useActiveUserId } from "../session/useSession.ts";

export interface PresenceSnapshot {
  canSeeTeam: boolean;
  me: string;
  /** By person id. */
  people: Readonly<Record<string, PresencePerson>>;
}

const NOBODY: PresenceSnapshot = { canSeeTeam: false, me: "", people: {} };
const INPUT_EVENTS = ["mousemove", "mousedown", "keydown", "wheel", "touchstart"];
const AWAY_AFTER_MS = 5 * 60_000;
const CHECK_INTERVAL_MS = 30_000;
const RELOAD_INTERVAL_MS = 2 * 60_000;

const snapshot = createObservable(NOBODY);
let stopRun: Unsubscribe | undefined;
/** Raised by each load and by `stop`, so only the newest load of the current run is published. */
let sequence = 0;

async function load(): Promise<void> {
  const own = ++sequence;
  const answer = await presenceAPI.team().catch(() => null);
  if (!answer || own !== sequence) return;
  const { canSeeTeam, me, people } = answer.data;
  snapshot.set({
    canSeeTeam,
    me,
    people: Object.fromEntries(people.map((person) => [person.id, person])),
  });
}

function applyUpdate({ id, state, lastSeenAt }: LiveEvents["presence:update"]): void {
  const current = snapshot.get();
  const person = current.people[id];
  if (!person) {
    // A new colleague, whose name only the list has.
    void load();
    return;
  }
  const changed = { ...person, state, lastSeenAt: lastSeenAt ?? person.lastSeenAt };
  snapshot.set({ ...current, people: { ...current.people, [id]: changed } });
}

/** Away means a hidden window, or five minutes without input. Pings only when that changes. */
function reportOwnState(): Unsubscribe {
  let lastInputAt = Date.now();
  let sent: ConnectionState | undefined;
  function check(force = false): void {
    if (realtime.status() !== "connected") return;
    const state = document.hidden || Date.now() - lastInputAt >= AWAY_AFTER_MS ? "away" : "online";
    if (force || state !== sent) realtime.sendPresence(state);
    sent = state;
  }
  function onInput(): void {
    lastInputAt = Date.now();
    check();
  }
  check(true);
  return combine(
    ...[...INPUT_EVENTS, "focus"].map((event) => listen(window, event, onInput)),
    listen(window, "blur", () => check()),
    listen(document, "visibilitychange", () => check()),
    realtime.onConnected(() => check(true)),
    every(CHECK_INTERVAL_MS, () => check()),
  );
}

function start(): void {
  if (stopRun) return;
  const reload = () => void load();
  stopRun = combine(
    reportOwnState(),
    realtime.onPresence(applyUpdate),
    realtime.onConnected(reload),
    every(RELOAD_INTERVAL_MS, reload),
  );
  reload();
}

function stop(): void {
  stopRun?.();
  stopRun = undefined;
  sequence += 1;
  snapshot.set(NOBODY);
}

export const presence = { start, stop, get: snapshot.get };

export function usePresence(): PresenceSnapshot {
  return useObservable(snapshot);
}

/** Runs the store while somebody is signed in. For the layout. */
export function usePresenceBridge(): void {
  const userId = useActiveUserId();
  useEffect(() => {
    if (userId) start();
    return stop;
  }, [userId]);
}
