/** A server process that is started again whenever it ends, as a process manager does it. */
import { once } from "node:events";
import type { ServerProcess } from "../serverProcess.ts";

const RESTART_MS = 100;
/** What a process prints that can't start without its database, and leaves the rest to whoever starts it. */
const DATABASE_AWAY = "başlatma hatası";

export interface KeptProcess {
  end(signal: "SIGKILL" | "SIGTERM"): void;
  /** Kills the process, and resolves once it has ended. */
  kill(): Promise<void>;
  /** Of the process that runs now; empty while one is ending. */
  printed(): string;
  /** Everything that it has printed, across restarts. */
  log(): string;
  /** The last words of those that ended by themselves. */
  crashes: readonly string[];
  stop(): Promise<void>;
}

export function keepRunning(start: () => ServerProcess): KeptProcess {
  const crashes: string[] = [];
  const launched: ServerProcess[] = [];
  let isAskedToEnd = false;
  let restart: NodeJS.Timeout | undefined;

  function launch(): ServerProcess {
    const server = start();
    launched.push(server);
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
  const isRunning = () => current.child.exitCode === null && current.child.signalCode === null;
  const end = (signal: "SIGKILL" | "SIGTERM"): boolean => {
    isAskedToEnd ||= isRunning();
    return isRunning() && current.child.kill(signal);
  };
  const kill = async (): Promise<void> => {
    if (end("SIGKILL")) await once(current.child, "exit");
  };
  return {
    end: (signal) => void end(signal),
    kill,
    printed: () => (isRunning() && !isAskedToEnd ? current.printed() : ""),
    log: () => launched.map(({ printed }) => printed()).join("\n"),
    crashes,
    async stop() {
      await kill();
      clearTimeout(restart);
    },
  };
}
