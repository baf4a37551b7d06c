/** The real API as a process of its own, which a test can kill and a measurement can weigh. */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { type Caller, callerAt } from "./httpCaller.ts";
import { TEST_VALUES } from "./settings.ts";

const PROGRAM = fileURLToPath(new URL("../processes/api.ts", import.meta.url));
const LISTENING = /listening on port (\d+)/u;
const START_MS = 30_000;
/** As on a server: see ecosystem.config.cjs. */
const NODE_FLAGS = ["--max-old-space-size=300"];

export interface ApiProcess {
  url: string;
  call: Caller;
  /** What it has printed so far. */
  printed(): string;
  /** The most memory that it has held, in bytes; null where the system doesn't tell. */
  peakMemory(): number | null;
  /** At once, without a chance to finish anything. */
  kill(): Promise<void>;
}

/** Resolves with the port, as soon as the database is open too. */
async function listeningPort(child: ChildProcess, printed: () => string): Promise<number> {
  const startedAt = Date.now();
  while (Date.now() - startedAt < START_MS && child.exitCode === null) {
    const port = Number(LISTENING.exec(printed())?.[1]);
    // eslint-disable-next-line no-await-in-loop
    if (port && (await isOpen(port))) return port;
    // eslint-disable-next-line no-await-in-loop
    await new Promise((resolve) => {
      setTimeout(resolve, 20);
    });
  }
  child.kill("SIGKILL");
  throw new Error(`the API did not start: ${printed()}`);
}

async function isOpen(port: number): Promise<boolean> {
  const response = await fetch(`http://127.0.0.1:${port}/companies`);
  await response.arrayBuffer();
  return response.status !== 503;
}

export async function startApiProcess(
  databaseUri: string,
  settings: Readonly<Record<string, string>> = {},
): Promise<ApiProcess> {
  const env = {
    ...TEST_VALUES,
    PATH: process.env["PATH"],
    TZ: "Europe/London",
    MONGODB_URI: databaseUri,
    ...settings,
  };
  const program = ["node", ...NODE_FLAGS, "--conditions=quorvex", "--import", "tsx", PROGRAM];
  // The kernel ends it when this process dies, however it dies.
  const child = spawn("setpriv", ["--pdeathsig", "KILL", ...program], { env });
  let text = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream.on("data", (chunk: Buffer) => {
      text += chunk.toString();
    });
  }
  const printed = () => text;
  const url = `http://127.0.0.1:${await listeningPort(child, printed)}`;
  return {
    url,
    call: callerAt(url),
    printed,
    peakMemory() {
      try {
        const status = readFileSync(`/proc/${child.pid}/status`, "utf8");
        return Number(/^VmHWM:\s*(\d+) kB$/mu.exec(status)?.[1]) * 1024;
      } catch {
        return null;
      }
    },
    async kill() {
      if (child.exitCode !== null || child.signalCode !== null) return;
      const ended = once(child, "exit");
      child.kill("SIGKILL");
      await ended;
    },
  };
}
