/*
 * Tests `WorkerProcess` and `askChild` against real child processes. Most tests get a small script
 * from `startWorker`, whose answers carry the process id, so that a reused child can be told from
 * a new one. The last two run a child from the test folder, for the memory limit and the parent's
 * death, which the small script doesn't watch.
 */
import { once } from "node:events";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { expect, onTestFinished, test, vi } from "vitest";
import { spawnProgram } from "../../../test/serverProcess.ts";
import { askChild, WorkerProcess } from "./workerProcess.ts";

const BLOCKED = "../../../test/blockedChild";

interface Question {
  text?: string;
  action?: "wait" | "exit";
}

/** As in a build, the child runs from JavaScript. It answers with its process id. */
async function startWorker(): Promise<WorkerProcess<Question, { size: number; pid: number }>> {
  const folder = await mkdtemp(join(tmpdir(), "worker-"));
  await writeFile(
    join(folder, "size.js"),
    `process.on("message", ({ id, question: { text = "", action } }) => {
      if (action === "exit") process.exit(3);
      if (action !== "wait") process.send({ id, answer: { size: text.length, pid: process.pid } });
    });
    process.send({ isReady: true });`,
  );
  // `caller.js` is never written: only its folder and its ending count, which turn "./size" into
  // `size.js`.
  const worker = new WorkerProcess<Question, { size: number; pid: number }>(
    "./size",
    pathToFileURL(join(folder, "caller.js")).href,
    { heapMb: 32 },
  );
  // The child goes first, since the folder is its working directory.
  onTestFinished(async () => {
    await worker.end();
    await rm(folder, { recursive: true });
  });
  return worker;
}

test("one child answers several questions at once, also while another waits", async () => {
  const worker = await startWorker();
  // Caught at once, because `end` below makes it reject before the test awaits it.
  const waiting = worker.ask({ action: "wait" }, 60_000).catch((error: unknown) => error);
  const answers = await Promise.all(
    [1_000_000, 0, 5].map((size) => worker.ask({ text: "ş".repeat(size) }, 60_000)),
  );
  expect(answers.map(({ size }) => size)).toEqual([1_000_000, 0, 5]);
  expect(new Set(answers.map(({ pid }) => pid)).size).toBe(1);
  await worker.end();
  expect(await waiting).toMatchObject({ reason: "exit" });
});

// A timeout kills the child by a signal, which the question beside it sees as "memory"; only the
// slow one itself gets "timeout".
test.each([
  ["is too slow", { action: "wait" }, 1, { reason: "timeout" }, { reason: "memory" }],
  [
    "ends its child",
    { action: "exit" },
    60_000,
    { reason: "exit", exitCode: 3 },
    { reason: "exit" },
  ],
] as const)("after a question that %s, the next one gets a new child", async (...row) => {
  const [, question, timeoutMs, failure, failureOfOthers] = row;
  const worker = await startWorker();
  // This answer proves the child ready. Before that, a timeout of 1 ms would last 60,001 ms.
  const { pid } = await worker.ask({}, 60_000);
  const outcomes = await Promise.allSettled([
    worker.ask({ action: "wait" }, 60_000),
    worker.ask(question, timeoutMs),
  ]);
  expect(outcomes).toMatchObject([{ reason: failureOfOthers }, { reason: failure }]);
  expect(() => process.kill(pid, 0)).toThrow("ESRCH");
  expect((await worker.ask({ text: "next" }, 60_000)).size).toBe(4);
});

test("a question's timeout begins when its child has started", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const worker = await startWorker();
  const waiting = worker.ask({ action: "wait" }, 1_000);
  const answered = worker.ask({ text: "first" }, 1_000);
  // Before the child is ready, each timer runs for 61,000 ms, so 30,000 end neither. Its ready
  // message starts them anew with 1,000, which the second advance uses up.
  vi.advanceTimersByTime(30_000);
  expect((await answered).size).toBe(5);
  vi.advanceTimersByTime(1_000);
  await expect(waiting).rejects.toMatchObject({ reason: "timeout" });
});

test("a child that fills the memory with buffers, which are no heap, is ended", async () => {
  // The heap's 64 MB and the 1,024 for buffers allow the whole process 1,088 MB.
  const limits = { heapMb: 64, timeoutMs: 60_000 };
  const answer = askChild(BLOCKED, import.meta.url, { mbAtOnce: 16 }, limits);
  await expect(answer).rejects.toMatchObject({ reason: "memory" });
});

test("a blocked child ends when its parent is killed", async () => {
  const { child, printed } = spawnProgram(["blockedChild.ts"], {});
  await expect.poll(printed, { timeout: 60_000 }).toContain("blocked");
  child.kill("SIGKILL");
  // The child shares its parent's output, which closes when both have ended.
  await once(child, "close");
});
