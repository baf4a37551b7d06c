import { readFileSync, unlinkSync, writeFileSync } from "node:fs";
import { resolve } from "node:path";
import { setTimeout as wait } from "node:timers/promises";

/** The folders locked by this process. */
const held = new Set<string>();

/** How long to wait when taking over a stale lock, in case another process is taking it over too. */
const TAKE_OVER_MS = 50;

/**
 * Locks a folder for one server, using a lock file that contains the process id. A stale lock left by a
 * killed process is taken over. Returns the function that releases the lock.
 */
export async function lockFolder(folder: string): Promise<() => void> {
  const file = resolve(folder, "lock");
  const mark = `${process.pid} ${crypto.randomUUID()}`;
  const refuse = (owner: string) => {
    throw new Error(
      `another server (process ${owner}) is using ${folder}; if there is none, delete ${file}`,
    );
  };
  if (held.has(file)) refuse("of this program");
  held.add(file);
  try {
    if (!createFile(file, mark)) {
      const owner = Number.parseInt(readFile(file), 10);
      if (owner !== process.pid && isAlive(owner)) refuse(String(owner));
      writeFileSync(file, mark);
      await wait(TAKE_OVER_MS);
      if (readFile(file) !== mark) refuse("that was quicker");
    }
  } catch (error) {
    held.delete(file);
    throw error;
  }
  return () => {
    held.delete(file);
    if (readFile(file) === mark) unlinkSync(file);
  };
}

function createFile(file: string, content: string): boolean {
  try {
    writeFileSync(file, content, { flag: "wx" });
    return true;
  } catch (error) {
    if (isSystemError(error, "EEXIST")) return false;
    throw error;
  }
}

function readFile(file: string): string {
  try {
    return readFileSync(file, "utf8");
  } catch (error) {
    if (isSystemError(error, "ENOENT")) return "";
    throw error;
  }
}

function isAlive(processId: number): boolean {
  if (!(processId > 0)) return false;
  try {
    process.kill(processId, 0); // signal 0 only checks that the process exists
    return true;
  } catch (error) {
    return isSystemError(error, "EPERM");
  }
}

function isSystemError(error: unknown, code: string): boolean {
  return error instanceof Error && "code" in error && error.code === code;
}
