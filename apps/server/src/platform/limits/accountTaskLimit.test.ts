/*
 * Checks in which order the limits start tasks and which ones they turn away. `startLimit` records
 * both and lets a test end chosen tasks, so each expectation follows from a known set of running
 * and waiting tasks. A mocked `performance.now` stands in for running time where an account's
 * recent use matters.
 */
import { afterEach, expect, test, vi } from "vitest";
import { AccountTaskLimit, TaskLimit } from "./accountTaskLimit.ts";

afterEach(() => {
  vi.restoreAllMocks();
});

/** Starts tasks named by their account and a number, and ends them on demand. */
function startLimit(limits: ConstructorParameters<typeof AccountTaskLimit>[0]) {
  const limit = new AccountTaskLimit(limits);
  const started: string[] = [];
  const turnedAway: string[] = [];
  const ends = new Map<string, () => void>();
  // `setImmediate` fires after the pending promise callbacks, so by then the limit has started
  // whatever it can.
  const settled = () => new Promise((resolve) => setImmediate(resolve));
  return {
    started,
    turnedAway,
    ask: async (...names: string[]) => {
      for (const name of names) {
        const task = () =>
          new Promise<void>((resolve) => {
            started.push(name);
            ends.set(name, resolve);
          });
        // The account is the name's first character: "a1" and "a2" belong to "a".
        limit.run(name.slice(0, 1), task).catch((error: { code: string }) => {
          turnedAway.push(`${name} ${error.code}`);
        });
      }
      await settled();
    },
    end: async (...names: string[]) => {
      for (const name of names) {
        // A task that hasn't started has no entry and is skipped. Waiting after each end matters,
        // because the next task is chosen from what runs at that moment.
        ends.get(name)?.();
        await settled();
      }
    },
  };
}

test("an account leaves one place free, and waiting accounts take turns", async () => {
  const { ask, end, started } = startLimit({ atOnce: 3, maxWaiting: 20 });
  await ask("a1", "a2", "a3", "a4", "a5");
  expect(started).toEqual(["a1", "a2"]);
  await ask("b1", "b2", "b3", "c1");
  expect(started).toEqual(["a1", "a2", "b1"]);
  // The account that runs the fewest comes first, then the one that waited longest for a turn.
  await end("a1", "a2", "b1", "c1");
  // When a1 ends, a and b run one task each and c none, so c1 starts. a3 and b2 follow for the
  // same reason. After c1, a and b are level again, and a's last turn is longer ago, so a4 starts.
  expect(started.slice(3)).toEqual(["c1", "a3", "b2", "a4"]);
  await end("a3", "b2", "a4", "b3", "a5");
  expect(started.slice(7)).toEqual(["b3", "a5"]);
  await ask("d1", "d2");
  expect(started.slice(9)).toEqual(["d1", "d2"]);
});

test("with a limit for each account only, nobody waits for another account", async () => {
  const { ask, end, started } = startLimit({ perAccount: 2, maxWaiting: 20 });
  await ask("a1", "a2", "a3", "a4", "b1", "b2", "b3", "c1");
  expect(started).toEqual(["a1", "a2", "b1", "b2", "c1"]);
  // The end of c1 starts nothing: c has no more tasks, and a is still at its own limit of two.
  await end("b1", "c1", "a2", "a1");
  expect(started.slice(5)).toEqual(["b3", "a3", "a4"]);
});

test("a full queue turns away the newest task of the account that has the most", async () => {
  const { ask, end, started, turnedAway } = startLimit({ atOnce: 1, maxWaiting: 4 });
  await ask("a1", "a2", "a3", "a4", "a5", "a6");
  expect(turnedAway).toEqual(["a6 TOO_MANY_TASKS"]);
  await ask("b1", "b2", "b3", "c1", "a7");
  // b1 pushes out a5 and b2 pushes out a4. Then b has three waiting against two of a, so b3 itself
  // goes. c1 costs a its a3, and a7 is refused on arrival.
  expect(turnedAway.slice(1).map((one) => one.slice(0, 2))).toEqual(["a5", "a4", "b3", "a3", "a7"]);
  await end("a1", "b1", "a2", "c1", "b2");
  expect(started).toEqual(["a1", "b1", "a2", "c1", "b2"]);
});

test("accounts that used more than a minute in the last ten leave one place to the others, and come last", async () => {
  const clock = vi.spyOn(performance, "now").mockReturnValue(0);
  const { ask, end, started } = startLimit({ atOnce: 3, maxWaiting: 20 });
  await ask("a1", "b1", "c1");
  clock.mockReturnValue(61_000);
  // Each of the three tasks has now run for 61 seconds, which puts a, b and c over the minute.
  await end("a1", "b1", "c1");
  await ask("a2", "b2", "c2", "d1");
  expect(started.slice(3)).toEqual(["a2", "b2", "d1"]);
  await ask("d2");
  // d2 goes ahead of c2, although d already runs a task and c runs none: heavy recent use counts
  // for more.
  await end("a2");
  expect(started.slice(6)).toEqual(["d2"]);
  await end("d1", "d2");
  expect(started.slice(7)).toEqual(["c2"]);

  // Ten minutes and 1 ms after those tasks ended, their time no longer counts. a3 can take the
  // last place while b2 and c2 still run.
  clock.mockReturnValue(661_001);
  await ask("a3");
  expect(started.slice(8)).toEqual(["a3"]);
});

test("without accounts, tasks run in their order, and a failed one frees its place", async () => {
  const clock = vi.spyOn(performance, "now").mockReturnValue(0);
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

  clock.mockReturnValue(61_000);
  ends[0]?.(true);
  await expect(first).rejects.toThrow("failed");
  expect(started).toEqual([1, 2, 3]);
  ends[1]?.();
  await second;
  // Here nobody else needs a place, however long the tasks take.
  expect(started).toEqual([1, 2, 3, 4]);
  // This also calls the ends of the first two tasks again, which does nothing, as a settled
  // promise keeps its outcome.
  ends.forEach((end) => end());
  await expect(Promise.all([third, fourth])).resolves.toEqual([3, 4]);
});
