/** Private temporary folders for files that hold personal data, so they must always be removed. */
import { mkdtemp, readdir, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { logFor } from "./log.ts";

const log = logFor("privateFolder");
const DEFAULT_PREFIX = "quorvex-private-";
const SWEEP_MS = 60 * 60_000;
/** Releases before this one didn't put the process's id into the name. Their folders lived shorter than this. */
const WITHOUT_ID_MS = 10 * 60_000;
/** No request takes as long. After a restart of the machine, another process can have the same id. */
const WITH_ID_MS = 24 * 60 * 60_000;

async function remove(folder: string): Promise<void> {
  await rm(folder, { recursive: true, force: true }).catch((error: unknown) =>
    log.error("a folder was not removed:", error),
  );
}

/** Only this user may read what is written there. The folder is removed when `work` settles. */
export async function inPrivateFolder<T>(
  work: (folder: string) => Promise<T>,
  prefix = DEFAULT_PREFIX,
): Promise<T> {
  const folder = await mkdtemp(join(tmpdir(), `${prefix}${process.pid}-`));
  try {
    return await work(folder);
  } finally {
    await remove(folder);
  }
}

/** `content` may be a stream. Returns the file's path. */
export async function writePrivate(
  folder: string,
  name: string,
  content: Parameters<typeof writeFile>[1],
): Promise<string> {
  const file = join(folder, name);
  await writeFile(file, content, { mode: 0o600 });
  return file;
}

/** A failure of the disk, such as a full one, and not of what was being stored. */
export function isDiskError(error: unknown): error is NodeJS.ErrnoException {
  return error instanceof Error && "syscall" in error;
}

function isRunning(processId: number): boolean {
  try {
    return process.kill(processId, 0);
  } catch (error) {
    // Running, as another user.
    return (error as NodeJS.ErrnoException).code === "EPERM";
  }
}

async function isLeftBehind(folder: string, processId: string | undefined): Promise<boolean> {
  if (processId !== undefined && !isRunning(Number(processId))) return true;
  const limitMs = processId === undefined ? WITHOUT_ID_MS : WITH_ID_MS;
  // Another process may have removed it meanwhile.
  const about = await stat(folder).catch(() => null);
  return about !== null && Date.now() - about.mtimeMs > limitMs;
}

async function sweep(prefixes: readonly string[]): Promise<void> {
  const names = await readdir(tmpdir()).catch(() => []);
  const ours = names.filter((name) => prefixes.some((prefix) => name.startsWith(prefix)));
  await Promise.all(
    ours.map(async (name) => {
      const folder = join(tmpdir(), name);
      if (await isLeftBehind(folder, /-(\d+)-\w+$/u.exec(name)?.[1])) await remove(folder);
    }),
  );
}

/**
 * Call at startup: removes the folders of processes that were killed, now and every hour. At a reload the old process
 * ends after the new one has started.
 */
export async function sweepPrivateFolders(
  prefixes: readonly string[] = [DEFAULT_PREFIX],
): Promise<void> {
  setInterval(() => void sweep(prefixes), SWEEP_MS).unref();
  await sweep(prefixes);
}
