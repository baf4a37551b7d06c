/**
 * Node.js keeps what it has compiled in the folder that `./dev` names in NODE_COMPILE_CACHE, so that each server process
 * that a test starts loads in a fraction of the time. A process writes there only when it ends by itself, and tests kill
 * theirs.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";

/** Without settings, a process loads its modules, says what is missing and ends. */
const PROGRAMS = [
  ...["api", "worker", "mobileApi", "mobileWorker", "adminApi"].map(
    (name) => `src/processes/${name}`,
  ),
  "test/everyRoute",
];

async function loadAndEnd(name: string, folder: string): Promise<void> {
  const program = resolve(`apps/server/${name}.ts`);
  const env = { PATH: process.env["PATH"], NODE_COMPILE_CACHE: folder };
  // The folder has no `.env` that would be read.
  const options = { cwd: tmpdir(), env, stdio: "ignore" } as const;
  await once(spawn("node", ["--conditions=quorvex", program], options), "exit");
}

/** `refresh` also takes in what has changed since. */
export async function fillCompileCache({ refresh }: { refresh: boolean }): Promise<void> {
  const folder = process.env["NODE_COMPILE_CACHE"];
  if (!folder) return;
  const filled = join(folder, "filled");
  if (existsSync(filled) && !refresh) return;
  await Promise.all(PROGRAMS.map((name) => loadAndEnd(name, folder)));
  writeFileSync(filled, "");
}
