/** The real server processes, each one on its own, for tests that kill them and measurements that weigh them. */
import { type ChildProcessWithoutNullStreams, spawn } from "node:child_process";
import { fileURLToPath } from "node:url";
import { TEST_VALUES } from "./settings.ts";

export interface ServerProcess {
  child: ChildProcessWithoutNullStreams;
  /** What it has printed so far. */
  printed: () => string;
}

/** `settings` say where its database and its Redis are. */
export function spawnServer(
  name: "api" | "worker",
  settings: Readonly<Record<string, string>>,
  nodeFlags: readonly string[] = [],
): ServerProcess {
  const file = fileURLToPath(new URL(`../src/processes/${name}.ts`, import.meta.url));
  const program = ["node", ...nodeFlags, "--conditions=quorvex", "--import", "tsx", file];
  const env = { ...TEST_VALUES, PATH: process.env["PATH"], TZ: "Europe/London", ...settings };
  // The kernel ends it when this process dies, however it dies.
  const child = spawn("setpriv", ["--pdeathsig", "KILL", ...program], { env });
  let text = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream.on("data", (chunk: Buffer) => {
      text += chunk.toString();
    });
  }
  return { child, printed: () => text };
}
