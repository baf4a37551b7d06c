/*
 * Checks with real processes that a child started through `childTask.ts` ends when it takes too
 * much memory, and when its parent is killed while it is blocked.
 */
import { once } from "node:events";
import { expect, test } from "vitest";
import { spawnProgram } from "../../test/serverProcess.ts";
import { askChild } from "./childTask.ts";

const BLOCKED = "../../test/blockedChild";

test("a child that fills the memory with buffers, which are no heap, is ended", async () => {
  const limits = { heapMb: 64, timeoutMs: 60_000 };
  const answer = askChild(BLOCKED, import.meta.url, { mbAtOnce: 16 }, limits);
  await expect(answer).rejects.toMatchObject({ reason: "memory" });
});

test("a blocked child ends when its parent is killed", async () => {
  const { child, printed } = spawnProgram(["blockedChild.ts"], {});
  // The kill waits for this text, so that it meets a child already blocked.
  await expect.poll(printed, { timeout: 60_000 }).toContain("blocked");
  child.kill("SIGKILL");
  // The child shares its parent's output, which closes when both have ended.
  await once(child, "close");
});
