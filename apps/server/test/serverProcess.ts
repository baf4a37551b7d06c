/** Spawns the real server processes, for tests that kill them and benchmarks that measure their memory. */
import { type ChildProcessWithoutNullStreams, spawn } from "node:child_process";
import { fileURLToPath } from "node:url";
import { testEnvironment } from "./settings.ts";
import { tiedToParent } from "./tiedToParent.ts";

export interface ServerProcess {
  child: ChildProcessWithoutNullStreams;
  /** The process's output so far. */
  printed: () => string;
}

/** Starts `src/processes/<name>.ts`. `settings` must include the database and Redis addresses. */
export function spawnServer(
  name: string,
  settings: Readonly<Record<string, string>>,
  nodeFlags: readonly string[] = [],
): ServerProcess {
  const file = fileURLToPath(new URL(`../src/processes/${name}.ts`, import.meta.url));
  const program = ["node", ...nodeFlags, "--conditions=quorvex", "--import", "tsx", file];
  const env = { PATH: process.env["PATH"], TZ: "Europe/London", ...testEnvironment(settings) };
  const [command = "", ...args] = tiedToParent(program, "KILL");
  const child = spawn(command, args, { env: { NODE_ENV: "test", ...env } });
  let text = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream.on("data", (chunk: Buffer) => {
      text += chunk.toString();
    });
  }
  return { child, printed: () => text };
}
