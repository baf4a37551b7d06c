/** Runs the main API as a child process. */
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { type Caller, callerAt } from "./httpCaller.ts";
import { type ServerProcess, spawnServer } from "./serverProcess.ts";

export const LISTENING = /listening on port (\d+)/u;
const START_TIMEOUT_MS = 120_000;
/** As in production, see ecosystem.config.cjs. */
const NODE_FLAGS = ["--max-old-space-size=300", "--max-semi-space-size=16", "--expose-gc"];

export interface ApiProcess {
  url: string;
  pid: number | undefined;
  call: Caller;
  /** The process's output so far. */
  printed: () => string;
  /** Peak resident memory in bytes; null on a system without /proc. */
  peakMemory(): number | null;
  /** Sends SIGKILL and waits for the exit. */
  kill(): Promise<void>;
}

export function peakMemoryOf(pid: number | undefined): number | null {
  try {
    const status = readFileSync(`/proc/${pid}/status`, "utf8");
    return Number(/^VmHWM:\s*(\d+) kB$/mu.exec(status)?.[1]) * 1024;
  } catch {
    return null;
  }
}

/** Resolves with the port once the API listens and its database is connected. */
async function listeningPort({ child, printed }: ServerProcess): Promise<number> {
  const startedAt = Date.now();
  while (Date.now() - startedAt < START_TIMEOUT_MS && child.exitCode === null) {
    const port = Number(LISTENING.exec(printed())?.[1]);
    if (port && (await isOpen(`http://127.0.0.1:${port}`))) return port;
    await new Promise((resolve) => {
      setTimeout(resolve, 20);
    });
  }
  child.kill("SIGKILL");
  throw new Error(`the API did not start: ${printed()}`);
}

/** True if the API responds and its database is connected. */
export async function isOpen(url: string): Promise<boolean> {
  try {
    const { status } = await callerAt(url)("GET", "/companies", { timeoutMs: 5_000 });
    return status !== 503;
  } catch {
    return false;
  }
}

export async function startApiProcess(
  databaseUri: string,
  settings: Readonly<Record<string, string>> = {},
): Promise<ApiProcess> {
  const server = spawnServer("api", { MONGODB_URI: databaseUri, ...settings }, NODE_FLAGS);
  const { child, printed } = server;
  const url = `http://127.0.0.1:${await listeningPort(server)}`;
  return {
    url,
    pid: child.pid,
    call: callerAt(url),
    printed,
    peakMemory: () => peakMemoryOf(child.pid),
    async kill() {
      if (child.exitCode !== null || child.signalCode !== null) return;
      const ended = once(child, "exit");
      child.kill("SIGKILL");
      await ended;
    },
  };
}
