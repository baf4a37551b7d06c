/** The real queue worker as a process of its own, which a test can kill. */
import { type ChildProcess, spawn } from "node:child_process";
import { fileURLToPath } from "node:url";
import { vi } from "vitest";
import { TEST_VALUES } from "./settings.ts";

const PROGRAM = fileURLToPath(new URL("../processes/worker.ts", import.meta.url));
const READY = "hazır";

export interface WorkerProcess {
  process: ChildProcess;
  /** What it has printed so far. */
  printed: () => string;
  /** Resolves once it waits for jobs. */
  ready(): Promise<void>;
}

/** `settings` say where its database and its Redis are. */
export function spawnWorker(settings: Readonly<Record<string, string>>): WorkerProcess {
  const env = { ...TEST_VALUES, PATH: process.env["PATH"], TZ: "Europe/London", ...settings };
  const child = spawn("node", ["--conditions=quorvex", "--import", "tsx", PROGRAM], { env });
  let text = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream.on("data", (chunk: Buffer) => {
      text += chunk.toString();
    });
  }
  process.once("exit", () => child.kill("SIGKILL"));
  return {
    process: child,
    printed: () => text,
    ready: () =>
      vi.waitFor(
        () => {
          if (!text.includes(READY)) throw new Error(`the worker did not start: ${text}`);
        },
        { timeout: 30_000, interval: 20 },
      ),
  };
}
