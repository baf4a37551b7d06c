/*
 * Tests the schedule against a Redis server started for this file. The tests share that server and
 * its queue, so what one leaves behind is there for the next, and the second test empties it
 * first. They cover installing, repairing changed schedulers, and running a job by name.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { startTestRedis, type TestRedis } from "../../../test/redis.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { closeLocks, tryRedis } from "../../platform/redis/lock.ts";
import { closeQueues, connectionOf } from "../../platform/redis/queues.ts";
import {
  install,
  JOBS,
  scheduleProcessor,
  scheduleQueue,
  stop,
  writeSchedulers,
} from "./schedule.ts";

let redis: TestRedis;
beforeAll(async () => {
  redis = await startTestRedis();
  loadTestSettings({ REDIS_URL: redis.url });
});
afterAll(async () => {
  // The refresh timer stops first, so that it can't use a closed queue. Redis goes last, after its
  // clients.
  stop();
  closeLocks();
  await closeQueues();
  await redis.stop();
});

const delayedIds = async () =>
  (await scheduleQueue().getDelayed()).map(({ id }) => String(id)).toSorted();

test("a restart keeps the ticks that fell due meanwhile and adds no second start-up job", async () => {
  await install();
  const before = await delayedIds();
  // One delayed job for each scheduler, plus the start-up jobs of the two entries with a
  // `bootDelayMs`.
  expect(before).toHaveLength(JOBS.length + 2);
  // Two days ahead, even the daily jobs have fallen due. Only `Date` is faked, so the real timers
  // keep running during the calls to Redis.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 2 * 86_400_000 });
  await install().finally(() => vi.useRealTimers());
  expect(await delayedIds()).toEqual(before);
});

test("the refresh restores lost and changed schedulers, in London time", async () => {
  await connectionOf(scheduleQueue()).flushall();
  // Covers both kinds of damage: this scheduler exists with the wrong zone, the others are gone.
  await scheduleQueue().upsertJobScheduler("unverified-cleanup", {
    pattern: "30 3 * * *",
    tz: "Asia/Tokyo",
  });
  await writeSchedulers();
  expect(await scheduleQueue().getJobSchedulersCount()).toBe(JOBS.length);
  const { next = 0 } = (await scheduleQueue().getJobScheduler("unverified-cleanup")) ?? {};
  expect(new Date(next).toLocaleTimeString("en-GB", { timeZone: "Europe/London" })).toBe(
    "03:30:00",
  );
});

test("a job runs under its lock, and an unknown job is answered, not failed", async () => {
  const process = scheduleProcessor({ "transfers-sweep": async () => ({ swept: 1 }) });
  expect(await process({ name: "transfers-sweep" })).toEqual({ swept: 1 });
  await tryRedis((connection) => connection.set("notif:lock:transfers-sweep", "another worker"));
  expect(await process({ name: "transfers-sweep" })).toEqual({ skipped: "locked" });
  // Every plain object inherits `constructor`, so looking the name up in `work` directly would
  // find a function. The search through `JOBS` doesn't.
  expect(await process({ name: "constructor" })).toEqual({ unknown: "constructor" });
});
