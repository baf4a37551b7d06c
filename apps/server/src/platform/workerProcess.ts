/**
 * A child process that answers one question after another, with a memory limit and a timeout: for work that would
 * block requests, or that hostile input could make endless. A worker thread that runs out of memory can end its whole
 * process, and the process manager counts its memory.
 */
import type { ChildProcess } from "node:child_process";
import { startChild } from "./childTask.ts";
import { CodedError } from "./codedError.ts";
import { messageOf } from "./log.ts";

/** The answer didn't come in time. */
export const WORKER_TIMEOUT = "WORKER_TIMEOUT";
/** The process ended before answering, for example out of memory. See the error's `cause`. */
const WORKER_DIED = "WORKER_DIED";

export interface WorkerLimits {
  heapMb: number;
  /** Extra time for the first question, while the process loads its modules. */
  startMs?: number;
}

interface Waiting<Answer> {
  timeoutMs: number;
  timer: NodeJS.Timeout;
  resolve(answer: Answer): void;
  reject(error: Error): void;
}

/** Handles one question at a time, and keeps its parent alive only while one is pending. */
export class WorkerProcess<Question extends object, Answer extends object> {
  /** Resolves once the process is gone, whatever ended it. */
  readonly ended: Promise<void>;
  readonly #child: ChildProcess;
  #startMs: number;
  #waiting: Waiting<Answer> | undefined;
  #hasEnded = false;

  /**
   * `name` is the worker's module relative to the caller, such as "./sanitizeWorker"; `from` is `import.meta.url`.
   * The module calls `answerParent`.
   */
  constructor(name: string, from: string, { heapMb, startMs = 0 }: WorkerLimits) {
    this.#startMs = startMs;
    this.#child = startChild(name, from, heapMb);
    this.#keepParentAlive(false);
    this.#child.on("message", (message: { isReady: true } | Answer) => this.#hear(message));
    this.ended = new Promise((resolve) => {
      const end = (cause: unknown): void => {
        this.#hasEnded = true;
        this.#fail(WORKER_DIED, cause);
        resolve();
      };
      this.#child.once("error", end);
      this.#child.once("exit", (code, signal) => end(`exit code ${code ?? signal}`));
    });
  }

  /** Rejects with `WORKER_TIMEOUT` or `WORKER_DIED`; the process is then gone. */
  ask(question: Question, timeoutMs: number): Promise<Answer> {
    return new Promise((resolve, reject) => {
      if (this.#waiting) throw new Error("the worker process is busy");
      const timer = this.#startTimer(timeoutMs + this.#startMs);
      this.#waiting = { timeoutMs, timer, resolve, reject };
      if (this.#hasEnded) return this.#fail(WORKER_DIED, "it had ended before");
      this.#keepParentAlive(true);
      // If it has just ended, its exit says more than the failure to send.
      this.#child.send(question, () => {});
    });
  }

  async end(): Promise<void> {
    this.#child.kill("SIGKILL");
    await this.ended;
  }

  #keepParentAlive(isNeeded: boolean): void {
    const change = isNeeded ? "ref" : "unref";
    this.#child[change]();
    this.#child.channel?.[change]();
  }

  #startTimer(limitMs: number): NodeJS.Timeout {
    return setTimeout(() => {
      this.#fail(WORKER_TIMEOUT, `no answer within ${limitMs} ms`);
      void this.end();
    }, limitMs);
  }

  #hear(message: { isReady: true } | Answer): void {
    if (!("isReady" in message)) {
      this.#settle()?.resolve(message);
      return;
    }
    this.#startMs = 0;
    if (!this.#waiting) return;
    clearTimeout(this.#waiting.timer);
    this.#waiting.timer = this.#startTimer(this.#waiting.timeoutMs);
  }

  #fail(code: string, cause: unknown): void {
    const error = new CodedError(code, `worker process: ${messageOf(cause)}`);
    this.#settle()?.reject(Object.assign(error, { cause }));
  }

  #settle(): Waiting<Answer> | undefined {
    const waiting = this.#waiting;
    this.#waiting = undefined;
    clearTimeout(waiting?.timer);
    this.#keepParentAlive(false);
    return waiting;
  }
}
