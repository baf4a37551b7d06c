/**
 * Runs work in a child process with a memory limit and a timeout, for files that are large or hostile. The
 * process manager's memory limit counts a worker thread with its process, but not a child.
 */
import { type ChildProcess, fork, type ForkOptions } from "node:child_process";
import { once } from "node:events";
import { extname } from "node:path";
import { fileURLToPath } from "node:url";
import { Worker } from "node:worker_threads";

/** Time for the child to load its modules, before its timeout starts. */
const START_TIMEOUT_MS = 60_000;
/** Buffers don't count as heap, and a small file can unpack to gigabytes of them. */
const BUFFERS_MB = 1_024;

export interface ChildLimits {
  heapMb: number;
  timeoutMs: number;
}

export class ChildFailure extends Error {
  readonly reason: "timeout" | "memory" | "exit";
  readonly exitCode: number | null;

  constructor(reason: ChildFailure["reason"], exitCode: number | null = null) {
    super(`child process: ${reason}${exitCode === null ? "" : ` ${exitCode}`}`);
    this.reason = reason;
    this.exitCode = exitCode;
  }
}

/** Running from source needs tsx, and the shared packages' sources. */
export function startChild(
  name: string,
  from: string,
  heapMb: number,
  options: Pick<ForkOptions, "env" | "serialization"> = {},
): ChildProcess {
  const ending = extname(from);
  const fromSource = ending === ".ts" ? ["--conditions=quorvex", "--import", "tsx"] : [];
  const watched = [process.pid, heapMb + BUFFERS_MB].map(String);
  return fork(fileURLToPath(new URL(name + ending, from)), watched, {
    cwd: fileURLToPath(new URL(".", from)),
    // No secrets.
    env: {},
    execArgv: [`--max-old-space-size=${heapMb}`, ...fromSource],
    // Its own faults belong in the log.
    stdio: ["ignore", "ignore", "inherit", "ipc"],
    ...options,
  });
}

async function nextMessage(child: ChildProcess, timeoutMs: number): Promise<unknown> {
  const signal = AbortSignal.timeout(timeoutMs);
  const ended = async (): Promise<never> => {
    const [code, killedBy] = (await once(child, "exit", { signal })) as [number | null, unknown];
    // The engine ends itself when its heap is full, as `WATCH` does. The kernel does it when the machine's memory is.
    throw new ChildFailure(killedBy === null ? "exit" : "memory", code);
  };
  try {
    const [message] = (await Promise.race([once(child, "message", { signal }), ended()])) as [
      unknown,
    ];
    return message;
  } catch (error) {
    throw signal.aborted ? new ChildFailure("timeout") : error;
  }
}

/**
 * `name` is the child's module relative to the caller, such as "./parseProcess"; `from` is
 * `import.meta.url`. Questions and answers are JSON, so hand over a file by its path. Throws a
 * `ChildFailure`. Resolves once the child is gone, so that its memory is free again.
 */
export async function askChild<Answer>(
  name: string,
  from: string,
  question: object,
  { heapMb, timeoutMs }: ChildLimits,
): Promise<Answer> {
  const child = startChild(name, from, heapMb);
  const gone = new Promise((resolve) => {
    child.once("exit", resolve).once("error", resolve);
  });
  try {
    await nextMessage(child, START_TIMEOUT_MS);
    // If it has just ended, its exit says more than the failure to send.
    child.send(question, () => {});
    return (await nextMessage(child, timeoutMs)) as Answer;
  } finally {
    child.kill("SIGKILL");
    await gone;
  }
}

/**
 * Ends the child when it takes too much memory, and when its parent was killed. Runs in a second thread, because a
 * hostile file can block the first.
 */
const WATCH = `
  const [parentId, mostMb] = require("node:worker_threads").workerData.map(Number);
  setInterval(() => {
    const isTooLarge = process.memoryUsage.rss() > mostMb * 1024 ** 2;
    if (isTooLarge || process.ppid !== parentId) process.kill(process.pid, "SIGKILL");
  }, 100);`;

/** Call this in the child. A throw from `answer` ends it, so return expected failures as values. */
export function answerParent(answer: (question: never) => Promise<object>): void {
  new Worker(WATCH, { eval: true, execArgv: [], workerData: process.argv.slice(2) }).unref();
  // Ctrl-C and some process managers signal children too. The parent still waits for the answer.
  for (const signal of ["SIGINT", "SIGTERM"] as const) process.on(signal, () => {});
  process.on("message", (question) => {
    void answer(question as never).then((result) => process.send?.(result));
  });
  process.send?.({ isReady: true });
}
