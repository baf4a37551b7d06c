/** Runs the main API as a child process. */
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { type Caller, callerAt } from "./httpCaller.ts";
import { spawnServer, untilReady } from "./serverProcess.ts";

export const LISTENING = /listening on port (\d+)/u;
/** As in production, see ecosystem.config.cjs. */
const NODE_FLAGS = ["--max-old-space-size=300", "--max-semi-space-size=16"];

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
  const url = await untilReady(server, async () => {
    const [, port] = LISTENING.exec(printed()) ?? [];
    const address = `http://127.0.0.1:${port}`;
    return port && (await isOpen(address)) ? address : null;
  });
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
