import { beforeEach, expect, test, vi } from "vitest";
import {
  clearCache,
  fetchIntoCache,
  invalidate,
  invalidatePrefix,
  markAllOutdated,
  peekCached,
  refresh,
  subscribeToKey,
} from "./queryCache";

beforeEach(clearCache);

test.each([
  ["nothing", () => {}, "slow"],
  ["another key's invalidation", () => invalidate("emp:2"), "slow"],
  ["an invalidation", () => invalidate("emp:1"), undefined],
  ["an invalidation by prefix", () => invalidatePrefix("emp:"), undefined],
  ["a sign-out", clearCache, undefined],
  ["a gap in the live events", markAllOutdated, undefined],
  ["a later fetch", () => fetchIntoCache("emp:1", async () => "fast"), "fast"],
])("a slow response after %s", async (_, meanwhile, cached) => {
  let respond!: (data: string) => void;
  const slow = fetchIntoCache(
    "emp:1",
    () => new Promise<string>((resolve) => void (respond = resolve)),
  );
  await Promise.resolve(meanwhile());
  respond("slow");
  expect([await slow, peekCached("emp:1")?.data]).toEqual(["slow", cached]);
});

test("a reader is told once of a key that is both cached and read, and not after it has left", async () => {
  const reader = vi.fn();
  const leave = subscribeToKey("me", reader);
  await fetchIntoCache("me", async () => 1);
  invalidatePrefix("me");
  leave();
  clearCache();
  expect(reader).toHaveBeenCalledOnce();
});

test("after a gap in the live events a result stays until it has been fetched again", async () => {
  const reader = vi.fn();
  subscribeToKey("me", reader);
  await fetchIntoCache("me", async () => "old");
  markAllOutdated();
  expect([reader.mock.calls.length, peekCached("me")]).toEqual([
    1,
    { data: "old", isOutdated: true },
  ]);
  await fetchIntoCache("me", async () => "new");
  expect(peekCached("me")).toEqual({ data: "new", isOutdated: false });
  refresh("me");
  expect([reader.mock.calls.length, peekCached("me")?.data]).toEqual([2, "new"]);
});
