/**
 * Work in a child process, with a memory limit and a timeout: for what would block requests, and for files that are
 * large or hostile. A worker thread that runs out of memory can end its whole process, and the process manager counts
 * its memory.
 */
import { type ChildProcess, fork, type ForkOptions } from "node:child_process";
import { extname } from "node:path";
import { fileURLToPath } from "node:url";
import { CodedError } from "../codedError.ts";

/** Time for the child to load its modules, before its first timeout starts. */
const START_MS = 60_000;
/** Longer than the printer's child keeps its idle browser. */
const IDLE_MS = 70_000;
/** Time for the child to clean up. */
const END_MS = 10_000;
/** Buffers don't count as heap, and a small file can unpack to gigabytes of them. */
const BUFFERS_MB = 1_024;

export interface WorkerOptions extends Pick<ForkOptions, "env" | "serialization"> {
  heapMb: number;
}

export class ChildFailure extends CodedError {
  /** The child was too slow, needed too much memory (or was killed), or ended by itself. */
  readonly reason: "timeout" | "memory" | "exit";
  readonly exitCode: number | null;

  constructor(reason: ChildFailure["reason"], exitCode: number | null = null) {
    super("CHILD_FAILED", `child process: ${reason}${exitCode === null ? "" : ` ${exitCode}`}`);
    this.reason = reason;
    this.exitCode = exitCode;
  }
}

interface Waiting<Answer> {
  child: ChildProcess;
  timeoutMs: number;
  timer?: NodeJS.Timeout;
  resolve(answer: Answer): void;
  reject(error: Error): void;
}

/** A child that runs from source also needs the shared packages' sources. */
function startChild(name: string, from: string, { heapMb, ...options }: WorkerOptions) {
  const ending = extname(from);
  const fromSource = ending === ".ts" ? ["--conditions=quorvex"] : [];
  const watched = [process.pid, heapMb + BUFFERS_MB].map(String);
  return fork(fileURLToPath(new URL(name + ending, from)), watched, {
    cwd: fileURLToPath(new URL(".", from)),
    // No secrets. The dates of records are days in London there, too.
    env: { TZ: "Europe/London" },
    execArgv: [`--max-old-space-size=${heapMb}`, ...fromSource],
    // Its own faults belong in the log.
    stdio: ["ignore", "ignore", "inherit", "ipc"],
    ...options,
  });
}

/**
 * Starts its child for the first question, and again after a failure. An idle child ends after a while, and doesn't keep
 * its parent running.
 */
export class WorkerProcess<Question extends object, Answer extends object> {
  readonly #fork: () => ChildProcess;
  readonly #waiting = new Map<number, Waiting<Answer>>();
  readonly #ready = new WeakSet<ChildProcess>();
  #child: ChildProcess | undefined;
  #lastId = 0;
  #idleTimer: NodeJS.Timeout | undefined;

  /**
   * `name` is the child's module relative to the caller, such as "./sanitizeWorker"; `from` is `import.meta.url`. The
   * module calls `answerParent`.
   */
  constructor(name: string, from: string, options: WorkerOptions) {
    this.#fork = () => startChild(name, from, options);
  }

  /**
   * Several questions can be asked at once. Rejects with a `ChildFailure` once the child is gone; the other questions
   * that it had then fail too.
   */
  async ask(question: Question, timeoutMs: number): Promise<Answer> {
    clearTimeout(this.#idleTimer);
    this.#child ??= this.#start();
    const child = this.#child;
    child.ref();
    this.#lastId += 1;
    const id = this.#lastId;
    try {
      return await new Promise((resolve, reject) => {
        const waiting = { child, timeoutMs, resolve, reject };
        this.#waiting.set(id, waiting);
        this.#startTimer(waiting);
        // If it has just ended, its exit says more than the failure to send.
        child.send({ id, question }, () => {});
      });
    } finally {
      clearTimeout(this.#waiting.get(id)?.timer);
      this.#waiting.delete(id);
      if (this.#waiting.size === 0) {
        this.#child?.unref();
        this.#idleTimer = setTimeout(() => void this.end(), IDLE_MS).unref();
      }
    }
  }

  /** Lets the child clean up, and resolves once it is gone. */
  async end(): Promise<void> {
    clearTimeout(this.#idleTimer);
    const child = this.#child;
    if (!child) return;
    this.#child = undefined;
    child.ref();
    const timer = setTimeout(() => child.kill("SIGKILL"), END_MS);
    await new Promise((resolve) => {
      child.once("exit", resolve).once("error", resolve);
      child.disconnect();
    });
    clearTimeout(timer);
  }

  #start(): ChildProcess {
    const child = this.#fork();
    const forget = (): void => {
      if (this.#child === child) this.#child = undefined;
    };
    const fail = (failure: Error): void => {
      forget();
      for (const waiting of this.#ofChild(child)) waiting.reject(failure);
    };
    child.on("message", (message: { isReady: true } | { id: number; answer: Answer }) => {
      if ("id" in message) return this.#waiting.get(message.id)?.resolve(message.answer);
      this.#ready.add(child);
      return this.#ofChild(child).forEach((waiting) => this.#startTimer(waiting));
    });
    child.once("disconnect", forget).on("error", fail);
    // The engine ends itself when its heap is full, as `answerParent` does. The kernel does it when the machine's is.
    child.once("exit", (code, killedBy) => {
      fail(new ChildFailure(killedBy === null ? "exit" : "memory", code));
    });
    child.channel?.unref();
    return child;
  }

  #ofChild(child: ChildProcess): Waiting<Answer>[] {
    return [...this.#waiting.values()].filter((waiting) => waiting.child === child);
  }

  #startTimer(waiting: Waiting<Answer>): void {
    const { child, timeoutMs } = waiting;
    clearTimeout(waiting.timer);
    const end = (): void => {
      if (this.#child === child) this.#child = undefined;
      child.prependOnceListener("exit", () => waiting.reject(new ChildFailure("timeout")));
      child.kill("SIGKILL");
    };
    waiting.timer = setTimeout(end, timeoutMs + (this.#ready.has(child) ? 0 : START_MS));
  }
}

/** Asks a child that has only this question. Resolves once the child is gone, so that its memory is free again. */
export async function askChild<Answer extends object>(
  name: string,
  from: string,
  question: object,
  { heapMb, timeoutMs }: { heapMb: number; timeoutMs: number },
): Promise<Answer> {
  const worker = new WorkerProcess<object, Answer>(name, from, { heapMb });
  try {
    return await worker.ask(question, timeoutMs);
  } finally {
    await worker.end();
  }
}
