/** Runs the queue worker as a child process. */
import { setTimeout as delay } from "node:timers/promises";
import { type ServerProcess, spawnServer } from "./serverProcess.ts";

export const READY = "hazır";
const START_TIMEOUT_MS = 120_000;
const POLL_MS = 20;

export interface WorkerProcess extends ServerProcess {
  /** Resolves once the worker is ready for jobs. */
  ready(): Promise<void>;
}

export function spawnWorker(settings: Readonly<Record<string, string>>): WorkerProcess {
  const worker = spawnServer("worker", settings);
  // Not `vi.waitFor`: benchmarks start workers too, and it only works inside a test run.
  async function ready(): Promise<void> {
    const deadline = Date.now() + START_TIMEOUT_MS;
    while (!worker.printed().includes(READY)) {
      if (Date.now() > deadline) throw new Error(`the worker did not start: ${worker.printed()}`);
      await delay(POLL_MS);
    }
  }
  return { ...worker, ready };
}
