/** A server process that is started again whenever it ends, as a process manager does it. */
import { once } from "node:events";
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
  let isAskedToEnd = false;
  let restart: NodeJS.Timeout | undefined;

  function launch(): ServerProcess {
    const server = start();
    server.child.once("exit", () => {
      const printed = server.printed();
      if (!isAskedToEnd && !printed.includes(DATABASE_AWAY)) crashes.push(printed.slice(-2_000));
      isAskedToEnd = false;
      restart = setTimeout(() => {
        current = launch();
      }, RESTART_MS);
    });
    return server;
  }

  let current = launch();
  const end = (signal: "SIGKILL" | "SIGTERM"): boolean => {
    const isRunning = current.child.exitCode === null && current.child.signalCode === null;
    isAskedToEnd ||= isRunning;
    return isRunning && current.child.kill(signal);
  };
  return {
    end: (signal) => void end(signal),
    printed: () => current.printed(),
    crashes,
    async stop() {
      const ended = once(current.child, "exit");
      if (end("SIGKILL")) await ended;
      clearTimeout(restart);
    },
  };
}
