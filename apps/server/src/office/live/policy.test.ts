/*
 * These cases pin down the pure rules of the live channel: which origins may connect, how token
 * buckets refill and reset, when presence entries go stale, and how a sample is totalled. Clocks,
 * limits and origin settings are passed in as arguments, so no case waits for real time.
 */
import { expect, test } from "vitest";
import { EVENT_LIMIT, originAllowed } from "./policy.ts";
import { combine } from "./presence/entries.ts";
import { summarise } from "./presence/presenceSamples.ts";
import { bucket, keyedBuckets } from "./tokenBuckets.ts";

// An origin is compared whole and case-sensitively, so a trailing path, a longer host or an
// upper-case letter fails. A missing origin passes only in lax mode.
test.each([
  ["file://", true, true],
  [undefined, false, true],
  ["http://localhost:5173", false, true],
  ["http://localhost:5173/page", false, false],
  ["http://localhost.example.com", false, false],
  ["https://app.example.com", true, true],
  ["https://APP.example.com", false, false],
])("the origin %s: strict %s, lax %s", (origin, strict, lax) => {
  // The blank entry and the spaces around the extra origin show that the list is split at commas
  // and trimmed.
  const allowed = (nodeEnv: string, dev: string) =>
    originAllowed(origin, { nodeEnv, dev, extra: ", https://app.example.com " });
  expect([allowed("", ""), allowed("", "1"), allowed("development", "")]).toEqual([
    strict,
    lax,
    lax,
  ]);
});

test("a bucket refills continuously, and a clock that goes back takes nothing away", () => {
  let now = 10_000_000;
  const events = bucket(EVENT_LIMIT, () => now);
  const takeAll = () => Array.from({ length: 30 }, () => events.take()).filter(Boolean).length;
  events.take();
  // One token is already spent, so 19 must remain even though the clock now reads an hour earlier.
  now -= 3_600_000;
  expect(takeAll()).toBe(19);
  // At 20 tokens per 10,000 ms, 500 ms earn exactly one.
  now += 500;
  expect(takeAll()).toBe(1);
  // An hour would earn 7,200 tokens, but the bucket holds no more than 20.
  now += 3_600_000;
  expect(takeAll()).toBe(20);
});

test("keyed buckets are separate, and all start again when one key too many arrives", () => {
  // The clock stands still, so nothing refills: the last "a" succeeds only because "c", the third
  // key, emptied a store capped at two.
  const buckets = keyedBuckets({ max: 1, per: 1_000 }, { cap: 2, now: () => 0 });
  expect(["a", "b", "a", "c", "a"].map((key) => buckets.take(key))).toEqual([
    true,
    true,
    false,
    true,
    true,
  ]);
});

test("a presence entry counts until it is 150 seconds old", () => {
  const entries = [
    { state: "online", at: 0 },
    { state: "away", at: 1 },
  ] as const;
  // At 150,000 the online entry has just expired while the away entry is 149,999 ms old, so the
  // state passes through "away" before "offline".
  expect([149_999, 150_000, 150_001].map((now) => combine(entries, now))).toEqual([
    "online",
    "away",
    "offline",
  ]);
});

test("a presence sample counts members under their agent, except removed and unknown ones", () => {
  // Both ids have the form of a record id, because rows with any other tenant id are left out of
  // `byTenant`.
  const [owner, absentOwner] = ["a".repeat(24), "b".repeat(24)];
  const members = new Map([
    ["inactive", { agentId: owner, status: "inactive" }],
    ["removed", { agentId: owner, status: "removed" }],
    ["alone", { agentId: absentOwner, status: "active" }],
  ]);
  const people = [owner, ...members.keys(), "unknown"].map(
    (id) => ({ id, role: id === owner ? "agent" : "team", state: "online", sockets: 2 }) as const,
  );
  // Three of the five people count, with two sockets each, which gives 6. The second agent is not
  // connected, so that row exists only through a member and has `owner: false`.
  expect(summarise(people, members)).toEqual({
    agents: 1,
    employers: 0,
    managers: 2,
    sockets: 6,
    byTenant: [
      { tenantId: owner, owner: true, managers: 1 },
      { tenantId: absentOwner, owner: false, managers: 1 },
    ],
  });
});
