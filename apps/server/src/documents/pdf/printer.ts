/**
 * Prints in a child process. The browser's driver takes 80 MB and holds several copies of each page, which would bring
 * the process that answers requests to its memory limit.
 */
import type { ChildProcess } from "node:child_process";
import { once } from "node:events";
import { startChild } from "../../platform/childTask.ts";
import { CodedError } from "../../platform/codedError.ts";
import { settings } from "../../platform/settings.ts";
import type { PrinterSettings } from "./chromium.ts";
import type { Cookies, Layout, UrlOptions } from "./printPages.ts";

/** For as many of the largest letters as are printed at once. */
const HEAP_MB = 768;
/** A little longer than the child keeps an idle browser. */
const IDLE_MS = 70_000;
/** For the start of the child and of the browser. After that, the child is stuck. */
const START_MS = 120_000;

export type PrintJob =
  | { html: string; options: Layout }
  | { url: string; cookies: Cookies; options: UrlOptions };

export interface PrintQuestion {
  id: number;
  job: PrintJob;
  current: PrinterSettings;
}

export type PrintAnswer = { id: number } & (
  | { pdf: Buffer }
  | { fault: { code: string; message: string } }
);

interface Waiting {
  resolve(pdf: Buffer): void;
  reject(error: Error): void;
}

/** What a browser needs of the environment, and no secrets. */
function environment(): NodeJS.ProcessEnv {
  const { PATH, HOME, TMPDIR, TZ, LANG } = process.env;
  return { PATH, HOME, TMPDIR, TZ, LANG };
}

class Printer {
  readonly #waiting = new Map<number, Waiting>();
  #child: ChildProcess | undefined;
  #lastId = 0;
  #idleTimer: NodeJS.Timeout | undefined;

  async print(job: PrintJob): Promise<Buffer> {
    const { CHROMIUM_PATH, PDF_PRINT_TIMEOUT_MS } = settings();
    this.#lastId += 1;
    const id = this.#lastId;
    const question: PrintQuestion = { id, job, current: { CHROMIUM_PATH, PDF_PRINT_TIMEOUT_MS } };
    clearTimeout(this.#idleTimer);
    this.#child ??= this.#start();
    const child = this.#child;
    const stuck = setTimeout(() => child.kill("SIGKILL"), START_MS + PDF_PRINT_TIMEOUT_MS);
    try {
      return await new Promise((resolve, reject) => {
        this.#waiting.set(id, { resolve, reject });
        // If the child has just ended, its exit says more than the failure to send.
        child.send(question, () => {});
      });
    } finally {
      clearTimeout(stuck);
      this.#waiting.delete(id);
      if (this.#waiting.size === 0) {
        this.#idleTimer = setTimeout(() => void this.close(), IDLE_MS).unref();
      }
    }
  }

  async close(): Promise<void> {
    clearTimeout(this.#idleTimer);
    const child = this.#child;
    if (!child?.connected) return;
    child.ref();
    const ended = once(child, "exit");
    child.disconnect();
    await ended;
  }

  #start(): ChildProcess {
    const child = startChild("./printProcess", import.meta.url, HEAP_MB, {
      env: environment(),
      // For the PDF's bytes.
      serialization: "advanced",
    });
    child.on("message", (answer: PrintAnswer | { isReady: true }) => {
      if ("isReady" in answer) return;
      const waiting = this.#waiting.get(answer.id);
      if ("pdf" in answer) waiting?.resolve(answer.pdf);
      else waiting?.reject(new CodedError(answer.fault.code, answer.fault.message));
    });
    const end = (): void => {
      if (this.#child !== child) return;
      this.#child = undefined;
      const error = new CodedError("PRINTER_ENDED", "the printer's process has ended");
      for (const waiting of this.#waiting.values()) waiting.reject(error);
    };
    child.once("error", end).once("exit", end).once("disconnect", end);
    // An idle printer keeps no process running.
    child.unref();
    child.channel?.unref();
    return child;
  }
}

export const printer = new Printer();
