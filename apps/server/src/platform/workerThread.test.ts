/*
 * Loads a plain JavaScript module into a real worker thread, gets one answer from it, and checks
 * that questions are rejected after its end.
 */
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { expect, test } from "vitest";
import { WorkerThread } from "./workerThread.ts";

test("a built worker runs from its JavaScript", async () => {
  const folder = await mkdtemp(join(tmpdir(), "worker-"));
  await writeFile(
    join(folder, "size.js"),
    `const { parentPort } = require("node:worker_threads");
     parentPort.on("message", (bytes) => parentPort.postMessage({ answer: bytes.length }));`,
  );
  // Only the URL matters: its ".js" extension is appended to "./size", which gives size.js in this
  // folder.
  const caller = pathToFileURL(join(folder, "caller.js")).href;
  const thread = new WorkerThread<Uint8Array, number>("./size", caller, { heapMb: 32 });
  const bytes = new Uint8Array(1_000);
  expect(await thread.ask(bytes, 5_000)).toBe(1_000);

  await thread.end();
  // `ended` resolves after the exit handler has marked the thread as gone, so the next question is
  // rejected at once.
  await thread.ended;
  await expect(thread.ask(bytes, 5_000)).rejects.toMatchObject({ code: "WORKER_DIED" });
  await rm(folder, { recursive: true });
});
