/** Spawns the real server processes, for tests that kill them and benchmarks that measure their memory. */
import { type ChildProcessWithoutNullStreams, spawn } from "node:child_process";
import { setTimeout as delay } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { testEnvironment } from "./settings.ts";
import { tiedToParent } from "./tiedToParent.ts";

export interface ServerProcess {
  child: ChildProcessWithoutNullStreams;
  /** The process's output so far. */
  printed: () => string;
}

/**
 * Saves a tenth of a start's processor time. Tests of the memory limits pass production's value, which overrides it.
 * With many other flags of the engine, Node.js can't use what it has compiled before (`scripts/dev/compileCache.ts`).
 */
const SMALL_YOUNG_GENERATION = "--max-semi-space-size=4";

/** `program` is a file relative to this one, with its arguments. */
export function spawnProgram(
  [file = "", ...parameters]: readonly string[],
  settings: Readonly<Record<string, string>>,
  nodeFlags: readonly string[] = [],
): ServerProcess {
  const path = fileURLToPath(new URL(file, import.meta.url));
  const flags = [SMALL_YOUNG_GENERATION, ...nodeFlags, "--conditions=quorvex"];
  const program = ["node", ...flags, path, ...parameters];
  const { PATH, NODE_COMPILE_CACHE } = process.env;
  const env = { PATH, NODE_COMPILE_CACHE, TZ: "Europe/London", ...testEnvironment(settings) };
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

const POLL_MS = 20;
const NOTICE_MS = 60_000;

/**
 * Resolves with what `look` finds, however long that takes on a busy machine. Fails only if the process ends first. If it
 * hangs, Vitest ends the test and shows the last notice.
 */
export async function untilReady<Found>(
  { child, printed }: ServerProcess,
  look: () => Found | Promise<Found>,
): Promise<NonNullable<Found>> {
  const name = child.spawnargs.findLast((part) => /\.[jt]s$/u.test(part));
  const notice = setInterval(() => {
    console.warn(`${name} is still starting. It printed: ${printed() || "nothing"}`);
  }, NOTICE_MS);
  try {
    for (;;) {
      const found = await look();
      if (found) return found;
      const end = child.signalCode ?? child.exitCode;
      // Its last words can arrive after its exit.
      if (end !== null && child.stdout.closed && child.stderr.closed) {
        throw new Error(`${name} ended (${end}) before it was ready: ${printed() || "no output"}`);
      }
      await delay(POLL_MS);
    }
  } finally {
    clearInterval(notice);
  }
}

/** Starts `src/processes/<name>.ts`. `settings` must include the database and Redis addresses. */
export function spawnServer(
  name: string,
  settings: Readonly<Record<string, string>>,
  nodeFlags: readonly string[] = [],
): ServerProcess {
  return spawnProgram([`../src/processes/${name}.ts`], settings, nodeFlags);
}
