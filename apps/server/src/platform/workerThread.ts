/**
 * Runs work in a worker thread with a memory limit and a timeout: for work that would block requests,
 * or that hostile input could make endless. Large files belong in a child process: see `childTask.ts`.
 */
import { extname } from "node:path";
import { parentPort, Worker, type WorkerOptions } from "node:worker_threads";
import { CodedError } from "./codedError.ts";
import { messageOf } from "./log.ts";

/** The answer didn't come in time. */
export const WORKER_TIMEOUT = "WORKER_TIMEOUT";
/** The thread exited before answering, for example out of memory. See the error's `cause`. */
const WORKER_DIED = "WORKER_DIED";

export interface WorkerLimits {
  heapMb: number;
  /** Extra time for the first question, while the thread loads its modules. */
  startMs?: number;
}

/** Node 20 can't run TypeScript in a worker, so when running from source the worker imports tsx first. */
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

/** Handles one question at a time, and keeps the process alive only while one is pending. */
export class WorkerThread<Question, Answer> {
  /** Resolves once the thread is gone, whatever ended it. */
  readonly ended: Promise<void>;
  readonly #thread: Worker;
  #startMs: number;
  #waiting: Waiting<Answer> | undefined;
  #hasEnded = false;

  /**
   * `name` is the worker module relative to the caller, such as "./parseWorker"; `from` is
   * `import.meta.url`.
   */
  constructor(name: string, from: string, { heapMb, startMs = 0 }: WorkerLimits) {
    this.#startMs = startMs;
    this.#thread = startThread(new URL(name + extname(from), from), {
      resourceLimits: { maxOldGenerationSizeMb: heapMb },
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

  /** Rejects with `WORKER_TIMEOUT` or `WORKER_DIED`; the thread is then gone. */
  ask(question: Question, timeoutMs: number): Promise<Answer> {
    return new Promise((resolve, reject) => {
      if (this.#waiting) throw new Error("the worker thread is busy");
      this.#thread.postMessage(question, []);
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

/** Call this in the worker. A throw from `answer` ends the thread, so return expected failures as values. */
export function answerQuestions(answer: (question: never) => unknown): void {
  if (!parentPort) throw new Error("this module runs in a worker thread only");
  const port = parentPort;
  const reply = async (question: unknown): Promise<void> => {
    port.postMessage({ answer: await answer(question as never) });
  };
  port.on("message", (question) => void reply(question));
  port.postMessage({ isReady: true });
}
