/*
 * Checks the live endpoints in two settings: with a test Redis server, and with an API started
 * without a Redis address. Presence is written through the main API's own store functions, so the
 * reader is tested against the real key format. Raw Redis commands are kept for records that those
 * functions would not produce, such as broken JSON. Both blocks assign the shared `viewer`, which
 * the request helpers use, so a helper speaks to the API of the block that is running.
 */
import assert from "node:assert/strict";
import { Queue } from "bullmq";
import { Redis } from "ioredis";
import { Types } from "mongoose";
import { beforeAll, beforeEach, describe, expect, test } from "vitest";
import { outcomeOf, startTestAdminApi, type TestAdmin } from "../../../test/adminApi.ts";
import { eventually } from "../../../test/eventually.ts";
import { makeCompany, makeTeamMember, makeUser } from "../../../test/people.ts";
import { startTestRedis, type TestRedis } from "../../../test/redis.ts";
import type { Identity } from "../../core/realtime/rooms.ts";
import { REMINDER_QUEUE } from "../../office/inbox/reminders/reminderQueue.ts";
import { STALE_MS } from "../../office/live/presence/entries.ts";
import {
  closePresenceStore,
  PRESENCE_KEYS,
  procStat,
  writeEntry,
} from "../../office/live/presence/presenceStore.ts";
import { AdminPresenceStats } from "../../records/office/presenceStats.ts";
import { Employees } from "../../records/workforce/employees.ts";

const HOUR_MS = 3_600_000;

let viewer: TestAdmin;
const get = (path: string) => viewer.call("GET", `/live${path}`);
const read = async (path: string) => (await get(path)).body.data;

/** Written by the main API's own code, `agoMs` ago. Without a state, the person has left. */
function seen(role: Identity["role"], id: unknown, state?: "online" | "away", agoMs = 0) {
  const identity = { userId: String(id), tenantId: "unused", role, ownerType: null };
  const at = Date.now() - agoMs;
  // The socket's name contains the state, so "online" and "away" for one person make two
  // connections instead of replacing each other.
  return writeEntry(identity, `socket-${state}`, state ? { state, at } : null, at);
}

describe("with Redis", () => {
  let server: TestRedis;
  let redis: Redis;
  beforeAll(async () => {
    server = await startTestRedis();
    redis = new Redis(server.url, { maxRetriesPerRequest: null });
    const api = await startTestAdminApi({ REDIS_URL: server.url });
    viewer = await api.addAdmin("viewer");
    // The API's Redis connection may not be ready at once; without this wait the first test could
    // read `ok: false`.
    await eventually(async () => assert((await read("/summary")).ok));
    return async () => {
      closePresenceStore();
      redis.disconnect();
      await api.stop();
      await server.stop();
    };
  });
  // Presence, process records and queues all live in the same Redis, and any leftovers would
  // change the counts.
  beforeEach(() => redis.flushall());

  test("counts and lists who is connected, but no removed member and no stale connection", async () => {
    const [agent, employer, stale] = await Promise.all([
      makeUser({ firstName: "Grace", lastName: "Hill", lastSeenAt: new Date(5_000) }),
      makeUser({ type: "employer", firstName: "Omar", lastName: "Dale" }),
      makeUser(),
    ]);
    await makeCompany({ agentId: agent._id, owner: true, companyName: "Hill Bureau" });
    // Goes past the Mongoose schema, so the two names are enough for a document. They must turn up
    // as the member's name, "Ivy Lo".
    const { insertedId } = await Employees.collection.insertOne({
      firstName: "Ivy",
      lastName: "Lo",
    });
    const member = (fields: object) => makeTeamMember({ agentId: agent._id, ...fields });
    const inactive = await member({ status: "inactive", employeeId: insertedId });
    const removed = await member({ status: "removed" });
    // The member's own record says one hour ago and Redis, further down, says two. The later time
    // has to win.
    const later = new Date(Date.now() - HOUR_MS);
    const gone = await member({ lastSeenAt: later });

    // Two connections of one person: "online" prevails over "away" for the state, and both count
    // as sockets.
    await seen("employer", employer._id, "online");
    await seen("employer", employer._id, "away");
    await seen("team", inactive._id, "away", 60_000);
    await seen("team", removed._id, "online");
    await seen("team", gone._id, undefined, 2 * HOUR_MS);
    // An entry exactly `STALE_MS` old is already stale. The account is still listed, but as not
    // connected.
    await seen("agent", stale._id, "online", STALE_MS);
    // No account has this id, so it must not appear among the tenants.
    await seen("agent", new Types.ObjectId(), undefined);
    await seen("agent", agent._id, undefined, 25 * HOUR_MS);

    // There are no process records here, so the sockets are summed over people: two for the
    // employer and one for the inactive member. The removed member's connection is left out.
    expect(await read("/summary")).toMatchObject({
      agents: 0,
      employers: 1,
      managers: 1,
      sockets: 3,
    });
    // Hill Bureau is connected through its away manager although its owner is offline. Its total
    // of 2 managers covers the inactive and the departed one, not the removed one.
    expect(await read("/tenants")).toMatchObject([
      { name: "Omar Dale", type: "employer", ownerState: "online", connected: true },
      {
        name: "Hill Bureau",
        ownerName: "Grace Hill",
        ownerState: "offline",
        managersOnline: 0,
        managersAway: 1,
        managersTotal: 2,
        connected: true,
      },
      { tenantId: stale.id, connected: false },
    ]);
    const { people } = await read(`/tenants/${agent.id}`);
    expect(people).toMatchObject([
      { role: "agent", name: "Grace Hill", state: "offline", sockets: 0 },
      { role: "team", name: "Ivy Lo", status: "inactive", state: "away", sockets: 1 },
      { name: gone.email, lastSeenAt: later.toISOString() },
    ]);
    // The account was last seen 5 seconds after the epoch, so a larger value proves that the time
    // came from Redis.
    expect(Date.parse(people[0].lastSeenAt)).toBeGreaterThan(5_000);
  });

  test("the system state has the fresh processes and the depths of real queues", async () => {
    await procStat(7);
    const old = JSON.stringify({ sockets: 5, at: Date.now() - STALE_MS });
    // One record has just become stale and the other is not valid JSON; both must be skipped
    // without failing the request.
    await redis.mset(PRESENCE_KEYS.process("old", 1), old, PRESENCE_KEYS.process("bad", 2), "{");
    const queue = new Queue(REMINDER_QUEUE, { connection: redis });
    // BullMQ keeps delayed, plain and prioritised jobs under separate keys. The last two kinds add
    // up to `waiting: 2`.
    await queue.add("later", {}, { delay: HOUR_MS });
    await queue.add("plain", {});
    await queue.add("first", {}, { priority: 1 });

    const system = await read("/system");
    expect(system).toMatchObject({
      redis: { configured: true, ok: true, usedMemory: expect.stringMatching(/^[\d.]+[KM]$/u) },
      processes: [{ id: expect.stringMatching(`^[^:]+:${process.pid}$`), sockets: 7 }],
      sockets: 7,
    });
    expect(system.queues).toHaveLength(6);
    expect(system.queues[4]).toEqual({
      name: "reminders",
      waiting: 2,
      active: 0,
      delayed: 1,
      failed: 0,
    });
    // With a fresh process record the summary takes its socket count from there, not from the
    // people, of whom there are none.
    expect((await read("/summary")).sockets).toBe(7);
  });

  test("a failure halfway keeps what was read", async () => {
    // A string where a list is expected makes LLEN fail with WRONGTYPE. The two queues read before
    // this one stay in the answer, and `ok` stays true because the ping had succeeded.
    await redis.set("bull:eps-submit:wait", "not a list");
    const system = await read("/system");
    expect(system.redis).toMatchObject({ ok: true, error: expect.stringContaining("WRONGTYPE") });
    expect(system.queues).toMatchObject([{ name: "fps-submit" }, { name: "fps-poll" }]);
  });

  test("while Redis is down nothing hangs", async () => {
    // The server that this block shares is stopped here, so this test has to remain the last one
    // of the block.
    redis.disconnect();
    await server.stop();
    // The API's client needs a moment to notice the lost connection.
    await eventually(async () =>
      expect(outcomeOf(await get("/tenants"))).toBe("503 LIVE_UNAVAILABLE"),
    );
    // The summary and the system state report the outage inside a normal answer, and a single
    // tenant falls back to "offline"; only the tenant list is refused.
    expect(await read("/summary")).toMatchObject({ configured: true, ok: false, agents: 0 });
    expect(await read("/system")).toMatchObject({ redis: { ok: false }, queues: [] });
    const { id } = await makeUser();
    expect(await read(`/tenants/${id}`)).toMatchObject({ people: [{ state: "offline" }] });
  });
});

describe("without REDIS_URL", () => {
  beforeAll(async () => {
    const api = await startTestAdminApi();
    viewer = await api.addAdmin("viewer");
    return () => api.stop();
  });

  test("every route says so or does without", async () => {
    const { id } = await makeUser({ lastSeenAt: new Date(5_000) });
    expect(await read("/summary")).toMatchObject({ configured: false, ok: false });
    expect((await read("/system")).redis).toEqual({ configured: false, ok: false });
    expect(await read(`/tenants/${id}`)).toMatchObject({
      people: [{ state: "offline", lastSeenAt: new Date(5_000).toISOString() }],
    });
    // No id, a malformed id and a well-formed id without an account. Only the list depends on
    // Redis; the other two fail on the id itself.
    const refusals = await Promise.all(
      ["", "/x", `/${"a".repeat(24)}`].map((end) => get(`/tenants${end}`)),
    );
    expect(refusals.map(outcomeOf)).toEqual([
      "400 REDIS_NOT_CONFIGURED",
      "400 INVALID_ID",
      "404 NOT_FOUND",
    ]);
  });

  test("seven days keep each half hour's highest figures; any other range is a day of samples", async () => {
    // The start of the hour two before the current one: at 14:20 this is 12:00. All the offsets
    // below are thus in the past, and minutes 0 and 30 begin a bucket.
    const hour = Math.floor(Date.now() / HOUR_MS - 2) * HOUR_MS;
    const at = (minutes: number) => new Date(hour + minutes * 60_000);
    // Inserted out of order to show the sorting. The sample of two days ago belongs to seven days
    // only, and that of eight days ago to neither range.
    await AdminPresenceStats.collection.insertMany([
      { at: at(30), agents: 1 },
      { at: at(5), agents: 3, sockets: 9 },
      { at: at(10), agents: 7 },
      { at: at(25), agents: 5 },
      { at: at(-48 * 60), agents: 2 },
      { at: at(-8 * 24 * 60), agents: 4 },
    ]);
    expect((await read("/history?range=7d")).points).toMatchObject([
      { agents: 2 },
      { at: at(0).toISOString(), agents: 7, employers: 0, sockets: 9 },
      { at: at(30).toISOString(), agents: 1 },
    ]);
    expect(await read("/history?range=30d")).toMatchObject({
      range: "24h",
      points: [3, 7, 5, 1].map((agents) => ({ agents })),
    });
  });
});
