/** The queue worker as a process of its own. */
import { vi } from "vitest";
import { type ServerProcess, spawnServer } from "./serverProcess.ts";

export const READY = "hazır";

export interface WorkerProcess extends ServerProcess {
  /** Resolves once it waits for jobs. */
  ready(): Promise<void>;
}

export function spawnWorker(settings: Readonly<Record<string, string>>): WorkerProcess {
  const worker = spawnServer("worker", settings);
  const isReady = (): void => {
    if (!worker.printed().includes(READY)) {
      throw new Error(`the worker did not start: ${worker.printed()}`);
    }
  };
  return { ...worker, ready: () => vi.waitFor(isReady, { timeout: 120_000, interval: 20 }) };
}
