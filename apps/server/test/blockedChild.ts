/** A child process that a hostile file blocks for good. Started by itself, this is the parent of one. */
import { answerParent } from "../src/platform/childProcesses/answerParent.ts";
import { askChild } from "../src/platform/childProcesses/workerProcess.ts";

function block({ mbAtOnce }: { mbAtOnce: number }): never {
  console.error("blocked");
  const taken: Buffer[] = [];
  for (;;) if (mbAtOnce > 0) taken.push(Buffer.alloc(mbAtOnce * 1024 ** 2, 1));
}

if (process.send) answerParent(block);
else {
  const limits = { heapMb: 64, timeoutMs: 600_000 };
  await askChild("./blockedChild", import.meta.url, { mbAtOnce: 0 }, limits);
}
