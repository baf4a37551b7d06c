/** How many people are connected now. */
import type { PersonType } from "@quorvex/contracts/account";
import type { LiveSummary } from "@quorvex/contracts/api/admin/live";
import type { Redis } from "ioredis";
import { STALE_MS } from "../../office/live/presence/entries.ts";
import { messageOf } from "../../platform/log.ts";
import { assertConnected, ready } from "../pipeline/redis.ts";
import { activePeople, procs, socketsOf, withAccounts } from "./presenceReader.ts";

const NOBODY = { agents: 0, employers: 0, managers: 0, sockets: 0 };

async function connectedPeople(redis: Redis, now: number) {
  const people = await activePeople(redis, STALE_MS, now);
  // The window also holds people who have just left, so the state decides who is connected.
  // Accounts are looked up only for those who remain.
  return withAccounts(people.filter(({ state }) => state !== "offline"));
}

/** Never rejects: a failure is part of the answer. */
export async function summary(): Promise<LiveSummary> {
  const redis = await ready();
  const now = Date.now();
  const at = new Date(now).toISOString();
  if (!redis) return { configured: false, ok: false, ...NOBODY, at };
  try {
    // Stands inside the `try` so that a lost connection becomes `ok: false` and not a rejection.
    assertConnected(redis);
    // Both reads share one `now`, so staleness is judged at the same moment, the one reported as
    // `at`.
    const [people, processes] = await Promise.all([connectedPeople(redis, now), procs(redis, now)]);
    const count = (wanted: PersonType) => people.filter(({ role }) => role === wanted).length;
    // Fresh process records take precedence for the sockets; without any, the connections of the
    // counted people are summed.
    return {
      configured: true,
      ok: true,
      agents: count("agent"),
      employers: count("employer"),
      managers: count("team"),
      sockets: socketsOf(processes.length > 0 ? processes : people),
      at,
    };
  } catch (error) {
    return { configured: true, ok: false, error: messageOf(error), ...NOBODY, at };
  }
}
