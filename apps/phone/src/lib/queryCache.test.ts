/*
 * Plays out the races between a running fetch and the events, writes and sign-outs that overtake
 * it, and checks what stays cached after a failure. The tests share the cache's module state, so
 * each begins with `clearCache`. Most hold a response back with `startFetch` or reject it, then
 * read the outcome through `peekCached`.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { ApiError } from "../api/apiError";
import {
  clearCache,
  fetchIntoCache,
  invalidate,
  invalidatePrefix,
  joinFetch,
  markAllOutdated,
  peekCached,
  refresh,
  store,
  subscribeToKey,
} from "./queryCache";

beforeEach(clearCache);

/** A fetch whose response the test decides. */
function startFetch(key = "emp:1") {
  // A promise runs its executor at once, so `settle` is filled before the return spreads it.
  let settle!: { respond: (data: unknown) => void; fail: (error: unknown) => void };
  const response = new Promise((respond, fail) => void (settle = { respond, fail }));
  return { ...settle, done: fetchIntoCache(key, () => response) };
}

// `toEqual` ignores an `outdated` that is undefined, so the rows without one expect an unmarked
// result.
test.each([
  ["nothing", () => {}, { data: "slow" }],
  ["another key's event", () => invalidate("emp:2"), { data: "slow" }],
  ["an event", () => invalidate("emp:1"), { data: "slow", outdated: "changed" }],
  ["a gap in the live events", markAllOutdated, { data: "slow", outdated: "unsure" }],
  ["a sign-out", clearCache, undefined],
  ["a later fetch", () => fetchIntoCache("emp:1", async () => "fast"), { data: "fast" }],
  ["an own write", () => store("emp:1", "written"), { data: "written" }],
])("a slow response after %s", async (_, meanwhile, cached) => {
  const slow = startFetch();
  // Awaited so that the later fetch has cached "fast" before the slow response arrives.
  await Promise.resolve(meanwhile());
  slow.respond("slow");
  await slow.done;
  expect(peekCached("emp:1")).toEqual(cached);
});

test.each([
  ["no answer", new ApiError(), "old"],
  ["a server error", new ApiError({ status: 503 }), "old"],
  ["a refusal", new ApiError({ status: 403 }), undefined],
])("after an event and %s, the old result is %s", async (_name, error, data) => {
  store("emp:1", "old");
  invalidatePrefix("emp:");
  const { fail, done } = startFetch();
  fail(error);
  await expect(done).rejects.toBe(error);
  expect(peekCached("emp:1")?.data).toBe(data);
});

test("a refused access marks what the other screens hold, once for each key", async () => {
  const denied = new ApiError({ status: 403, code: "MOBILE_PERMISSION_DENIED" });
  const refuse = (key: string) => fetchIntoCache(key, () => Promise.reject(denied)).catch(() => {});
  store("er:1:emps", "everybody's pay");
  await refuse("er:1:payments");
  expect(peekCached("er:1:emps")?.outdated).toBe("changed");
  // Storing again clears the mark. The second refusal of the same key must then leave this result
  // unmarked.
  store("er:1:emps", "names");
  await refuse("er:1:payments");
  expect(peekCached("er:1:emps")).toEqual({ data: "names" });
});

test("a known change isn't forgotten in a gap of the live events", async () => {
  store("me", "old");
  invalidate("me");
  // "unsure" must not replace the stronger "changed", here or in `refresh`.
  await markAllOutdated();
  refresh("me");
  expect(peekCached("me")).toEqual({ data: "old", outdated: "changed" });
});

test("a result reaches every reader, and readers share a fetch until the record changes", async () => {
  const reader = vi.fn(() => Promise.resolve());
  const leave = subscribeToKey("me", reader);
  const fetcher = vi.fn(async () => 1);
  await Promise.all([joinFetch("me", fetcher), joinFetch("me", fetcher)]);
  expect([fetcher, reader].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  // This second fetch is marked as outdated while it runs, so the next `joinFetch` can't share it
  // and starts a third.
  const early = joinFetch("me", fetcher);
  invalidate("me");
  await Promise.all([early, joinFetch("me", fetcher)]);
  expect(fetcher).toHaveBeenCalledTimes(3);
  leave();
  // Counted after `leave`, because `clearCache` notifies every reader that is still subscribed.
  const before = reader.mock.calls.length;
  clearCache();
  expect(reader).toHaveBeenCalledTimes(before);
});
