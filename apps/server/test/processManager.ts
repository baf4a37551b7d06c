/**
 * The process manager of a real installation. Its licence keeps it out of our dependencies, so the first test that
 * needs it installs the documented version into the user's cache.
 */
import { execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { mkdir, mkdtemp, readFile, rename, rm } from "node:fs/promises";
import { homedir, tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { promisify } from "node:util";

const runFile = promisify(execFile);
const DOCUMENT = new URL("../../../docs/operations.md", import.meta.url);

export interface ProcessManager {
  /** Runs shell commands, in which `pm2` is this process manager. Returns what they print. */
  run(commands: string, env?: Readonly<Record<string, string>>): Promise<string>;
  /** What its processes have printed. */
  logs(): Promise<string>;
  /** Ends the process manager with all its processes. That also happens when the test's process dies. */
  stop(): Promise<void>;
}

/** Returns the folder of its programs. */
async function install(): Promise<string> {
  const [pm2] = /pm2@[\d.]+/u.exec(await readFile(DOCUMENT, "utf8")) ?? [];
  if (!pm2) throw new Error("docs/operations.md doesn't install a process manager");
  const cache = join(process.env["XDG_CACHE_HOME"] || join(homedir(), ".cache"), "quorvex");
  const folder = join(cache, pm2);
  if (!existsSync(folder)) {
    await mkdir(cache, { recursive: true });
    const unfinished = await mkdtemp(`${folder}-`);
    const options = ["--prefix", unfinished, "--ignore-scripts", "--no-audit", "--no-fund"];
    await runFile("npm", ["install", ...options, pm2], { cwd: unfinished });
    // Another test may have been faster.
    await rename(unfinished, folder).catch(() => rm(unfinished, { recursive: true }));
  }
  return join(folder, "node_modules/.bin");
}

export async function startProcessManager(): Promise<ProcessManager> {
  const programs = await install();
  const home = await mkdtemp(join(tmpdir(), "quorvex-pm2-"));
  const ownEnv = {
    HOME: home,
    PATH: [programs, process.env["PATH"]].join(delimiter),
    PM2_HOME: home,
    // It neither greets nor looks for a newer version.
    PM2_DISCRETE_MODE: "true",
    TZ: "Europe/London",
  };
  const guard = spawn("sh", ["-c", "cat; pm2 kill"], {
    detached: true,
    env: ownEnv,
    stdio: ["pipe", "ignore", "ignore"],
  });
  const run: ProcessManager["run"] = async (commands, env = {}) => {
    const { stdout } = await runFile("bash", ["-euc", commands], { env: { ...env, ...ownEnv } });
    return stdout;
  };
  return {
    run,
    logs: () => run('cat "$PM2_HOME"/logs/*'),
    async stop() {
      guard.stdin.end();
      await once(guard, "exit");
      await rm(home, { recursive: true });
    },
  };
}
