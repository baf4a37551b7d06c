/**
 * Work that would hold up the requests, or that a hostile input could make endless, runs in a thread
 * of its own: with so much memory, for so long, and no longer.
 */
import { extname } from "node:path";
import { parentPort, type Transferable, Worker, type WorkerOptions } from "node:worker_threads";
import { CodedError } from "./codedError.ts";
import { messageOf } from "./log.ts";

/** The answer didn't come in time. */
export const WORKER_TIMEOUT = "WORKER_TIMEOUT";
/** The thread ended under the question, out of memory for instance; `cause` tells more. */
export const WORKER_DIED = "WORKER_DIED";

export interface WorkerLimits {
  heapMb: number;
  /** The part of the heap for short-lived values; the engine's choice when left out. */
  youngHeapMb?: number;
  /** What the first question gets on top of its time, for the thread to load its modules. */
  startMs?: number;
}

/** Node 20 takes no TypeScript for a worker, so from the source the worker fetches the loader first. */
function startThread(module: URL, options: WorkerOptions): Worker {
  if (extname(module.pathname) !== ".ts") return new Worker(module, options);
  const file = JSON.stringify(module.href);
  return new Worker(`import("tsx/esm/api").then((tsx) => tsx.tsImport(${file}, ${file}))`, {
    ...options,
    eval: true,
    execArgv: ["--conditions=quorvex"],
  });
}

type Message<Answer> = { isReady: true } | { answer: Answer };

interface Waiting<Answer> {
  timeoutMs: number;
  timer: NodeJS.Timeout;
  resolve(answer: Answer): void;
  reject(error: Error): void;
}

/** Answers one question at a time, and keeps the process alive only while it has one. */
export class WorkerThread<Question, Answer> {
  /** Resolves once the thread is gone, whatever ended it. */
  readonly ended: Promise<void>;
  readonly #thread: Worker;
  #startMs: number;
  #waiting: Waiting<Answer> | undefined;
  #hasEnded = false;

  /** `name` is the worker's module beside the calling one, "./parseWorker"; `from` is `import.meta.url`. */
  constructor(name: string, from: string, { heapMb, youngHeapMb, startMs = 0 }: WorkerLimits) {
    this.#startMs = startMs;
    this.#thread = startThread(new URL(name + extname(from), from), {
      resourceLimits: { maxOldGenerationSizeMb: heapMb, maxYoungGenerationSizeMb: youngHeapMb },
    });
    this.#thread.unref();
    this.#thread.on("message", (message: Message<Answer>) => this.#hear(message));
    this.#thread.on("error", (error) => this.#fail(WORKER_DIED, error));
    this.ended = new Promise((resolve) => {
      this.#thread.once("exit", (code) => {
        this.#hasEnded = true;
        this.#fail(WORKER_DIED, `exit code ${code}`);
        resolve();
      });
    });
  }

  /**
   * Fails with `WORKER_TIMEOUT` or `WORKER_DIED`, and the thread ends with it.
   * What is in `transfer` moves to the thread instead of being copied.
   */
  ask(
    question: Question,
    timeoutMs: number,
    transfer: readonly Transferable[] = [],
  ): Promise<Answer> {
    return new Promise((resolve, reject) => {
      if (this.#waiting) throw new Error("the worker thread is busy");
      this.#thread.postMessage(question, transfer);
      const timer = this.#startTimer(timeoutMs + this.#startMs);
      this.#waiting = { timeoutMs, timer, resolve, reject };
      this.#thread.ref();
      if (this.#hasEnded) this.#fail(WORKER_DIED, "it had ended before");
    });
  }

  async end(): Promise<void> {
    await this.#thread.terminate();
  }

  #startTimer(limitMs: number): NodeJS.Timeout {
    return setTimeout(() => {
      this.#fail(WORKER_TIMEOUT, `no answer within ${limitMs} ms`);
      void this.end();
    }, limitMs);
  }

  #hear(message: Message<Answer>): void {
    if ("answer" in message) {
      this.#settle()?.resolve(message.answer);
      return;
    }
    this.#startMs = 0;
    if (!this.#waiting) return;
    clearTimeout(this.#waiting.timer);
    this.#waiting.timer = this.#startTimer(this.#waiting.timeoutMs);
  }

  #fail(code: string, cause: unknown): void {
    const error = new CodedError(code, `worker thread: ${messageOf(cause)}`);
    this.#settle()?.reject(Object.assign(error, { cause }));
  }

  #settle(): Waiting<Answer> | undefined {
    const waiting = this.#waiting;
    this.#waiting = undefined;
    clearTimeout(waiting?.timer);
    this.#thread.unref();
    return waiting;
  }
}

/** The worker's own side. What `answer` throws ends the thread, so foreseen failures are answers too. */
export function answerQuestions(answer: (question: never) => unknown): void {
  if (!parentPort) throw new Error("this module runs in a worker thread only");
  const port = parentPort;
  const reply = async (question: unknown): Promise<void> => {
    port.postMessage({ answer: await answer(question as never) });
  };
  port.on("message", (question) => void reply(question));
  port.postMessage({ isReady: true });
}
