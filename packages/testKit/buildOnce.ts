/** Expensive things that many test files share (demo data, app builds), built once into `.data/test`. */
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { fileURLToPath } from "node:url";

export const ROOT = fileURLToPath(new URL("../..", import.meta.url));
const CACHE = join(ROOT, ".data/test");
const POLL_MS = 200;
const TEST_FILE = /\.test\.tsx?$/u;

function filesAt(path: string): string[] {
  if (!statSync(path).isDirectory()) return [path];
  return readdirSync(path, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !TEST_FILE.test(entry.name))
    .map((entry) => join(entry.parentPath, entry.name))
    .toSorted();
}

function fingerprint(inputs: readonly string[]): string {
  const hash = createHash("sha256");
  for (const file of inputs.flatMap((input) => filesAt(join(ROOT, input)))) {
    hash.update(file).update(readFileSync(file));
  }
  return hash.digest("hex").slice(0, 12);
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

/** Takes the lock file. A lock left by a process that no longer runs is removed for the next attempt. */
async function tryLock(lock: string): Promise<boolean> {
  try {
    writeFileSync(lock, String(process.pid), { flag: "wx" });
    return true;
  } catch {
    const holder = existsSync(lock) ? Number(readFileSync(lock, "utf8")) : 0;
    if (holder > 0 && !isRunning(holder)) await rm(lock, { force: true });
    return false;
  }
}

/**
 * Returns a folder that `build` has filled. It is built again only when a file under `inputs` (paths from
 * the repository's root) has changed. When several processes ask at once, one builds and the others wait.
 */
export async function buildOnce(
  name: string,
  inputs: readonly string[],
  build: (folder: string) => Promise<void>,
): Promise<string> {
  const folder = join(CACHE, `${name}-${fingerprint(inputs)}`);
  const [done, lock] = [`${folder}.done`, `${folder}.lock`];
  mkdirSync(CACHE, { recursive: true });
  while (!existsSync(done) && !(await tryLock(lock))) await delay(POLL_MS);
  try {
    if (existsSync(done)) return folder;
    await rm(folder, { recursive: true, force: true });
    mkdirSync(folder);
    await build(folder);
    writeFileSync(done, "");
    return folder;
  } finally {
    await rm(lock, { force: true });
  }
}
