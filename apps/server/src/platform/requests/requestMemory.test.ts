import { EventEmitter } from "node:events";
import { setImmediate as nextTurn } from "node:timers/promises";
import type { Response } from "express";
import { beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { loadTestSettings } from "../../../test/settings.ts";
import { RequestMemory, reserveStored } from "./requestMemory.ts";
import { type Reservation, SharedBudget } from "./sharedBudget.ts";

const ANN = { account: "ann", address: "203.0.113.1" };

describe("a shared budget", () => {
  function budgetOf(total: number) {
    const budget = new SharedBudget({ total, mostWaitingOfOne: 3 });
    const started: string[] = [];
    const reserve = (name: string, amount: number, signal = new AbortController().signal) => {
      const reserved = budget.reserve(name.charAt(0), amount, signal);
      reserved.then(
        (reservation) => started.push(reservation ? name : `${name} gone`),
        () => {},
      );
      return reserved;
    };
    return { reserve, started };
  }

  test("accounts take turns, and none has more than half", async () => {
    const { reserve, started } = budgetOf(100);
    const first = await reserve("a1", 50);
    const rest = [reserve("a2", 50), reserve("a3", 50), reserve("b1", 40), reserve("b2", 40)];
    await nextTurn();
    expect(started).toEqual(["a1", "b1"]);
    first?.release();
    await nextTurn();
    expect(started).toEqual(["a1", "b1", "a2"]);
    (await rest[2])?.release();
    (await rest[0])?.release();
    await nextTurn();
    expect(started).toEqual(["a1", "b1", "a2", "b2", "a3"]);
  });

  test.each([
    ["when others need less than they have", ["c1", "d1"], (a1: Reservation) => a1.shrinkTo(5)],
    [
      "when its client goes away",
      ["c1 gone", "d1"],
      (_a1: Reservation, leaving: AbortController) => leaving.abort(),
    ],
  ])("small requests wait behind a large one, and go on %s", async (_title, next, goOn) => {
    const { reserve, started } = budgetOf(100);
    const [a1] = await Promise.all([reserve("a1", 45), reserve("b1", 40)]);
    const leaving = new AbortController();
    void reserve("c1", 50, leaving.signal);
    void reserve("d1", 5);
    await nextTurn();
    expect(started).toEqual(["a1", "b1"]);
    if (a1) goOn(a1, leaving);
    await nextTurn();
    expect(started).toEqual(["a1", "b1", ...next]);
  });

  test("a client that goes away leaves the queue, and a full queue refuses only its own account", async () => {
    const { reserve, started } = budgetOf(100);
    const held = await reserve("a1", 500);
    const leaving = new AbortController();
    void reserve("a2", 10, leaving.signal);
    void reserve("a3", 10);
    void reserve("a4", 10);
    await expect(reserve("a5", 10)).rejects.toMatchObject({ status: 503 });
    await reserve("b1", 10);
    leaving.abort();
    held?.release();
    await nextTurn();
    expect(started).toEqual(["a1", "b1", "a2 gone", "a3", "a4"]);
  });
});

/** An answer that its client takes at once. */
class FakeResponse extends EventEmitter {
  destroyed = false;
  writableEnded = false;
  writableLength = 0;
  json = () => {};
  write = () => true;
  end = () => {
    this.writableEnded = true;
  };

  /** The client goes away, or has what it wanted. */
  close(): void {
    this.destroyed = true;
    this.emit("close");
  }
}

const fakeResponse = () => new FakeResponse() as FakeResponse & Response;

test("after large requests garbage is collected, and thoroughly only now and then", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  const collect = vi.fn();
  vi.stubGlobal("gc", collect);
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  // Any process has more memory than this.
  const memory = new RequestMemory(1);
  const finish = async (bytes: number) => {
    const res = fakeResponse();
    await memory.reserve(res, ANN, { bytes, values: 0 });
    res.end();
    res.close();
    await nextTurn();
  };
  await finish(9_000_000);
  await finish(1_000);
  await finish(9_000_000);
  vi.advanceTimersByTime(10_000);
  await finish(9_000_000);
  const flavors = collect.mock.calls.map(([options]) => options.flavor as string);
  expect(flavors).toEqual(["last-resort", "regular", "last-resort"]);
});

test("garbage is collected in a process that was started without the flag for it", async () => {
  expect(globalThis.gc).toBeUndefined();
  const garbage = new WeakRef({});
  const res = fakeResponse();
  await new RequestMemory(1).reserve(res, ANN, { bytes: 9_000_000, values: 0 });
  res.end();
  res.close();
  await nextTurn();
  expect(garbage.deref()).toBeUndefined();
});

const MB = 1024 * 1024;

test.each([
  [
    "the body",
    60_000,
    (memory: RequestMemory, res: Response) =>
      memory.reserve(res, ANN, { bytes: 9 * MB, values: 0 }),
  ],
  [
    "what was read",
    5_000,
    (memory: RequestMemory, res: Response) =>
      new Promise((resolve) => {
        memory.serve(res, "ann", () => void reserveStored(9 * MB).then(resolve));
      }),
  ],
])("of a request that is never answered, %s counts for %i ms more", async (_title, ms, use) => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  loadTestSettings();
  // Enough for one of them.
  const memory = new RequestMemory(300 * MB);
  const abandoned = fakeResponse();
  await use(memory, abandoned);
  let isNextDone = false;
  const next = use(memory, fakeResponse()).then(() => (isNextDone = true));
  abandoned.close();
  vi.advanceTimersByTime(ms - 1);
  await nextTurn();
  expect(isNextDone).toBe(false);
  vi.advanceTimersByTime(1);
  await next;
});

describe("records that a request reads", () => {
  /** Half of its memory for large requests is enough for one record of 9 MB. */
  let memory: RequestMemory;
  beforeEach(() => {
    loadTestSettings();
    memory = new RequestMemory(300 * MB);
  });

  /** Starts a request that reads records of these sizes one after the other, and returns what ends it. */
  function read(account: string, sizes: readonly number[], done: string[], name = account) {
    const res = fakeResponse();
    const readAll = async () => {
      for (const size of sizes) await reserveStored(size * MB);
      done.push(name);
    };
    memory.serve(res, account, () => void readAll());
    return () => {
      res.end();
      res.close();
    };
  }

  test("wait for other large ones, by account, but small ones don't", async () => {
    const done: string[] = [];
    const endFirst = read("a", [9], done, "a1");
    const ends = [read("a", [9], done, "a2"), read("b", [9], done), read("c", [9], done)];
    ends.push(read("d", [0.1, 0.1], done), read("e", [0.01], done));
    await expect.poll(() => done.toSorted()).toEqual(["a1", "b", "d", "e"]);
    endFirst();
    await expect.poll(() => done).toHaveLength(5);
    for (const end of ends) end();
    await expect.poll(() => done).toHaveLength(6);
  });

  test("never make a request wait for itself", async () => {
    const done: string[] = [];
    const ends = ["a", "b", "c"].map((account) => read(account, [9, 9, 9], done));
    for (let finished = 1; finished <= ends.length; finished += 1) {
      await expect.poll(() => done.length).toBeGreaterThanOrEqual(finished);
      for (const account of done) ends["abc".indexOf(account)]?.();
    }
  });
});
