/** A server process that is started again whenever it ends, as a process manager does it. */
import { once } from "node:events";
import { setTimeout as delay } from "node:timers/promises";
import type { ServerProcess } from "../serverProcess.ts";

const RESTART_MS = 100;
/** What a process prints that can't start without its database, and leaves the rest to whoever starts it. */
const DATABASE_AWAY = "başlatma hatası";

export interface KeptProcess {
  end(signal: "SIGKILL" | "SIGTERM"): void;
  /** Of the process that runs now. */
  printed(): string;
  /** The last words of those that ended by themselves. */
  crashes: readonly string[];
  stop(): Promise<void>;
}

export function keepRunning(start: () => ServerProcess): KeptProcess {
  const crashes: string[] = [];
  let current = start();
  let isAskedToEnd = false;
  let isStopped = false;

  async function keep(): Promise<void> {
    while (!isStopped) {
      // eslint-disable-next-line no-await-in-loop
      await once(current.child, "exit");
      const printed = current.printed();
      if (!isAskedToEnd && !printed.includes(DATABASE_AWAY)) crashes.push(printed.slice(-2_000));
      isAskedToEnd = false;
      // eslint-disable-next-line no-await-in-loop
      await delay(RESTART_MS);
      if (!isStopped) current = start();
    }
  }

  const kept = keep();
  const end = (signal: "SIGKILL" | "SIGTERM"): void => {
    isAskedToEnd = true;
    current.child.kill(signal);
  };
  return {
    end,
    printed: () => current.printed(),
    crashes,
    async stop() {
      isStopped = true;
      end("SIGKILL");
      await kept;
    },
  };
}
