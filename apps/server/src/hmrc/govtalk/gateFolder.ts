/** The private temporary folder of one validation. It holds payroll data, so it must always be removed. */
import { mkdtemp, readdir, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { logFor } from "../../platform/log.ts";

const log = logFor("gate");
const PREFIX = { FPS: "fpsgate-", EPS: "epsgate-", validator: "rtival-" };
/** Longer than any validation, so an older folder is abandoned. */
const LEFT_BEHIND_MS = 10 * 60_000;

async function remove(folder: string): Promise<void> {
  await rm(folder, { recursive: true, force: true }).catch((error: unknown) =>
    log.error("a folder was not removed:", error),
  );
}

/** Only this user may read what is written there. */
export async function inGateFolder<T>(
  kind: keyof typeof PREFIX,
  work: (folder: string) => Promise<T>,
): Promise<T> {
  const folder = await mkdtemp(join(tmpdir(), PREFIX[kind]));
  try {
    return await work(folder);
  } finally {
    await remove(folder);
  }
}

export async function writePrivate(folder: string, name: string, text: string): Promise<void> {
  await writeFile(join(folder, name), text, { mode: 0o600 });
}

async function isLeftBehind(folder: string): Promise<boolean> {
  try {
    const { mtimeMs } = await stat(folder);
    return Date.now() - mtimeMs > LEFT_BEHIND_MS;
  } catch {
    // Another process has removed it meanwhile.
    return false;
  }
}

/** Call at startup: removes folders left by a process that was killed during validation. */
export async function sweepGateFolders(): Promise<void> {
  const prefixes = Object.values(PREFIX);
  const names = await readdir(tmpdir()).catch(() => []);
  const folders = names
    .filter((name) => prefixes.some((prefix) => name.startsWith(prefix)))
    .map((name) => join(tmpdir(), name));
  await Promise.all(
    folders.map(async (folder) => {
      if (await isLeftBehind(folder)) await remove(folder);
    }),
  );
}
