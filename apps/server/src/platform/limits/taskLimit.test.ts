/*
 * Drives the queue by hand: each task stays pending until its function in `ends` is called, so the
 * test decides when a place becomes free.
 */
import { expect, test } from "vitest";
import { TaskLimit } from "./taskLimit.ts";

test("so many run at once, the others in turn, and a full line turns the next away", async () => {
  const limit = new TaskLimit({ atOnce: 2, maxWaiting: 2 });
  const started: number[] = [];
  const ends: ((failed?: boolean) => void)[] = [];
  const start = (number: number) =>
    limit.run(
      () =>
        new Promise<number>((resolve, reject) => {
          started.push(number);
          ends.push((failed) => (failed ? reject(new Error("failed")) : resolve(number)));
        }),
    );
  const [first, second, third, fourth] = [1, 2, 3, 4].map(start);
  await expect(start(5)).rejects.toMatchObject({ code: "TOO_MANY_TASKS" });
  expect(started).toEqual([1, 2]);

  // A failed task must give up its place too: 3 starts though 1 rejected.
  ends[0]?.(true);
  await expect(first).rejects.toThrow("failed");
  expect(started).toEqual([1, 2, 3]);
  ends[1]?.();
  await second;
  ends[2]?.();
  await third;
  ends[3]?.();
  await expect(fourth).resolves.toBe(4);

  const again = [start(6), start(7)];
  // No await is needed: with a place free, `run` calls the task synchronously.
  expect(started).toEqual([1, 2, 3, 4, 6, 7]);
  // The first four promises are settled already, so calling their ends again changes nothing.
  ends.forEach((end) => end());
  await Promise.all(again);
});
