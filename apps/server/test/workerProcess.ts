/** Runs the queue worker as a child process. */
import { type ServerProcess, spawnServer, untilReady } from "./serverProcess.ts";

export const READY = "hazır";

export interface WorkerProcess extends ServerProcess {
  /** Resolves once the worker is ready for jobs. */
  ready(): Promise<void>;
}

export function spawnWorker(settings: Readonly<Record<string, string>>): WorkerProcess {
  const worker = spawnServer("worker", settings);
  return {
    ...worker,
    async ready() {
      await untilReady(worker, () => worker.printed().includes(READY));
    },
  };
}
