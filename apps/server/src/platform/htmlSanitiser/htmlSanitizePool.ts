/** Cleans HTML in a few worker threads, each input within a time limit. */
import { createHash } from "node:crypto";
import { CodedError } from "../codedError.ts";
import { logFor } from "../log.ts";
import { settings } from "../settings.ts";
import { WORKER_TIMEOUT, WorkerThread } from "../workerThread.ts";
import { tooComplex } from "./complexity.ts";
import type { SanitizeKind, SanitizeOptions } from "./htmlSanitize.ts";
import { recall, rememberRefusal, rememberResult } from "./resultMemory.ts";
import type { SanitizeQuestion } from "./sanitizeWorker.ts";

const START_MS = 10_000;
const IDLE_MS = 60_000;
const HEAP_MB = 256;
const REMEMBERED_FROM = 2_048;

type Thread = WorkerThread<SanitizeQuestion, string | null>;

interface Job {
  question: SanitizeQuestion;
  /** It has brought down a worker. */
  hasFailed: boolean;
  resolve(html: string | null): void;
  reject(error: Error): void;
}

const log = logFor("htmlSanitizePool");
const waiting: Job[] = [];
const threads = new Set<Thread>();
/** The threads without a job, and the timer that ends each. */
const idle = new Map<Thread, NodeJS.Timeout>();
let hasReported = false;

function busy(): CodedError {
  return new CodedError("HTML_SANITIZE_BUSY", "no worker thread is free to clean HTML", 503);
}

function report(error: unknown): void {
  if (!hasReported) log.error("worker failure:", error);
  hasReported = true;
}

function forget(thread: Thread): void {
  threads.delete(thread);
  clearTimeout(idle.get(thread));
  idle.delete(thread);
}

async function replaceWhenEnded(thread: Thread): Promise<void> {
  await thread.ended;
  forget(thread);
  dispatch();
}

function startThread(): Thread | undefined {
  if (threads.size >= settings().HTML_SANITIZE_WORKERS) return undefined;
  try {
    const limits = { heapMb: HEAP_MB, startMs: START_MS };
    const thread: Thread = new WorkerThread("./sanitizeWorker", import.meta.url, limits);
    threads.add(thread);
    void replaceWhenEnded(thread);
    return thread;
  } catch (error) {
    report(error);
    return undefined;
  }
}

function takeIdle(): Thread | undefined {
  const [thread] = idle.keys();
  if (!thread) return undefined;
  clearTimeout(idle.get(thread));
  idle.delete(thread);
  return thread;
}

function rest(thread: Thread): void {
  const end = (): void => {
    forget(thread);
    void thread.end();
  };
  idle.set(thread, setTimeout(end, IDLE_MS).unref());
}

async function run(thread: Thread, job: Job): Promise<void> {
  try {
    job.resolve(await thread.ask(job.question, settings().HTML_SANITIZE_TIMEOUT_MS));
    rest(thread);
  } catch (error) {
    const isTooSlow = (error as CodedError).code === WORKER_TIMEOUT;
    if (!isTooSlow) report(error);
    if (isTooSlow || job.hasFailed) {
      job.resolve(null);
    } else {
      // The thread may have been at its end for another reason.
      waiting.unshift({ ...job, hasFailed: true });
    }
  }
  dispatch();
}

function dispatch(): void {
  while (waiting.length > 0) {
    const thread = takeIdle() ?? startThread();
    const job = thread && waiting.shift();
    if (!job) break;
    void run(thread, job);
  }
  // Nothing runs and nothing can be started: no use in waiting.
  if (threads.size === 0) for (const job of waiting.splice(0)) job.reject(busy());
}

function keyOf(kind: SanitizeKind, html: string, options: SanitizeOptions): string {
  return createHash("sha256")
    .update(`${kind}\n${JSON.stringify(options)}\n`)
    .update(html)
    .digest("hex");
}

/**
 * The clean HTML, or null when the input is too large, too deep or too slow to clean: whoever stores it
 * refuses it then, whoever shows it shows nothing. Fails with `HTML_SANITIZE_BUSY` when too many wait.
 */
export async function sanitizeHtml(
  kind: SanitizeKind,
  html: string | null | undefined,
  options: SanitizeOptions = {},
): Promise<string | null> {
  if (!html) return "";
  if (tooComplex(html)) return null;
  const key = html.length < REMEMBERED_FROM ? undefined : keyOf(kind, html, options);
  const known = key && recall(key);
  if (known !== undefined) return known;
  if (waiting.length >= settings().HTML_SANITIZE_MAX_QUEUE) throw busy();
  const result = await new Promise<string | null>((resolve, reject) => {
    waiting.push({ question: { kind, html, options }, hasFailed: false, resolve, reject });
    dispatch();
  });
  if (key && result === null) rememberRefusal(key);
  if (key && result !== null) rememberResult(key, result);
  return result;
}
