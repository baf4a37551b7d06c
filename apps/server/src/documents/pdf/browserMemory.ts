/** A page of 30 KB can make the browser take 4 GB to print it, which the whole machine may not have. */
import { readFile } from "node:fs/promises";
import { setTimeout as delay } from "node:timers/promises";
import type { Browser } from "playwright-core";
import { logFor } from "../../platform/log.ts";

const CHECK_EVERY_MS = 200;

/** 0 where the system has no such file. */
async function memoryMb(processId: number): Promise<number> {
  const status = await readFile(`/proc/${processId}/status`, "utf8").catch(() => "");
  return Number(/^VmRSS:\s*(\d+) kB$/mu.exec(status)?.[1] ?? 0) / 1024;
}

/** Ends the processes that take more than `maxMb`, until the browser is closed. `onEnd` is called before each. */
export async function limitMemory(
  browser: Browser,
  maxMb: number,
  onEnd: () => void,
): Promise<void> {
  const session = await browser.newBrowserCDPSession();
  while (browser.isConnected()) {
    const { processInfo } = await session.send("SystemInfo.getProcessInfo");
    for (const { id, type } of processInfo) {
      if (type === "browser" || (await memoryMb(id)) <= maxMb) continue;
      logFor("pdf").warn(`a page took more than ${maxMb} MB`);
      onEnd();
      process.kill(id, "SIGKILL");
    }
    await delay(CHECK_EVERY_MS, undefined, { ref: false });
  }
}
