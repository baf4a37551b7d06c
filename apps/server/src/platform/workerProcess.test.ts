/*
 * Runs a real child process on a small module written to a temporary folder, asks it twice, and
 * checks that it refuses questions once it has ended.
 */
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { expect, test } from "vitest";
import { WorkerProcess } from "./workerProcess.ts";

test("a built worker runs from its JavaScript, and answers until it is ended", async () => {
  const folder = await mkdtemp(join(tmpdir(), "worker-"));
  await writeFile(
    join(folder, "size.js"),
    `process.on("message", ({ text }) => process.send({ size: text.length }));`,
  );
  // No caller.js is written; its URL only tells where "./size" is.
  const caller = pathToFileURL(join(folder, "caller.js")).href;
  const worker = new WorkerProcess<{ text: string }, { size: number }>("./size", caller, {
    heapMb: 32,
  });
  // Each "ş" is one UTF-16 unit but two UTF-8 bytes, so the expected size counts characters, not
  // bytes.
  const question = { text: "ş".repeat(1_000_000) };
  expect(await worker.ask(question, 60_000)).toEqual({ size: 1_000_000 });
  expect(await worker.ask({ text: "" }, 60_000)).toEqual({ size: 0 });

  await worker.end();
  await expect(worker.ask(question, 60_000)).rejects.toMatchObject({ code: "WORKER_DIED" });
  await rm(folder, { recursive: true });
});
