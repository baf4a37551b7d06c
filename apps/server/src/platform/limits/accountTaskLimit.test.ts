import { expect, test } from "vitest";
import { AccountTaskLimit } from "./accountTaskLimit.ts";

/** Starts tasks named by their account and a number, and ends them on demand. */
function startLimit(limits: ConstructorParameters<typeof AccountTaskLimit>[0]) {
  const limit = new AccountTaskLimit(limits);
  const started: string[] = [];
  const turnedAway: string[] = [];
  const ends = new Map<string, () => void>();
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
        limit.run(name.slice(0, 1), task).catch((error: { code: string }) => {
          turnedAway.push(`${name} ${error.code}`);
        });
      }
      await settled();
    },
    end: async (...names: string[]) => {
      for (const name of names) {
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
  await end("b1", "c1", "a2", "a1");
  expect(started.slice(5)).toEqual(["b3", "a3", "a4"]);
});

test("a full queue turns away the newest task of the account that has the most", async () => {
  const { ask, end, started, turnedAway } = startLimit({ atOnce: 1, maxWaiting: 4 });
  await ask("a1", "a2", "a3", "a4", "a5", "a6");
  expect(turnedAway).toEqual(["a6 TOO_MANY_TASKS"]);
  await ask("b1", "b2", "b3", "c1", "a7");
  expect(turnedAway.slice(1).map((one) => one.slice(0, 2))).toEqual(["a5", "a4", "b3", "a3", "a7"]);
  await end("a1", "b1", "a2", "c1", "b2");
  expect(started).toEqual(["a1", "b1", "a2", "c1", "b2"]);
});
