/** Sanitises HTML in a small pool of worker processes, with a timeout for each input. Accounts take turns. */
import { createHash } from "node:crypto";
import { AccountTaskLimit } from "../accountTaskLimit.ts";
import { CodedError } from "../codedError.ts";
import { codeOf, logFor } from "../log.ts";
import type { AnyId } from "../recordId.ts";
import { type Settings, settings } from "../settings.ts";
import { WORKER_TIMEOUT, WorkerProcess } from "../workerProcess.ts";
import { tooComplex } from "@quorvex/rules/html/complexity";
import type { SanitizeKind, SanitizeOptions } from "./htmlSanitize.ts";
import { recall, rememberRefusal, rememberResult } from "./resultMemory.ts";
import type { SanitizeAnswer, SanitizeQuestion } from "./sanitizeWorker.ts";

/** Long, because a worker that starts too late makes sound HTML count as too complex. */
const START_MS = 60_000;
const IDLE_MS = 60_000;
const HEAP_MB = 256;
const REMEMBERED_FROM = 2_048;

type SanitizeWorker = WorkerProcess<SanitizeQuestion, SanitizeAnswer>;

interface Job {
  question: SanitizeQuestion;
  /** A worker has already died on this job. */
  hasFailed: boolean;
  resolve(html: string | null): void;
  reject(error: Error): void;
}

const log = logFor("htmlSanitizePool");
const queues = new WeakMap<Settings, AccountTaskLimit>();
const waiting: Job[] = [];
const workers = new Set<SanitizeWorker>();
/** Idle workers, each with the timer that will terminate it. */
const idle = new Map<SanitizeWorker, NodeJS.Timeout>();
let hasReported = false;

function busy(): CodedError {
  return new CodedError("HTML_SANITIZE_BUSY", "no worker is free to clean HTML", 503);
}

function report(error: unknown): void {
  if (!hasReported) log.error("worker failure:", error);
  hasReported = true;
}

function forget(worker: SanitizeWorker): void {
  workers.delete(worker);
  clearTimeout(idle.get(worker));
  idle.delete(worker);
}

async function replaceWhenEnded(worker: SanitizeWorker): Promise<void> {
  await worker.ended;
  forget(worker);
  dispatch();
}

function startWorker(): SanitizeWorker | undefined {
  if (workers.size >= settings().HTML_SANITIZE_WORKERS) return undefined;
  try {
    const limits = { heapMb: HEAP_MB, startMs: START_MS };
    const worker: SanitizeWorker = new WorkerProcess("./sanitizeWorker", import.meta.url, limits);
    workers.add(worker);
    void replaceWhenEnded(worker);
    return worker;
  } catch (error) {
    report(error);
    return undefined;
  }
}

function takeIdle(): SanitizeWorker | undefined {
  const [worker] = idle.keys();
  if (!worker) return undefined;
  clearTimeout(idle.get(worker));
  idle.delete(worker);
  return worker;
}

function rest(worker: SanitizeWorker): void {
  const end = (): void => {
    forget(worker);
    void worker.end();
  };
  idle.set(worker, setTimeout(end, IDLE_MS).unref());
}

async function run(worker: SanitizeWorker, job: Job): Promise<void> {
  try {
    const { html } = await worker.ask(job.question, settings().HTML_SANITIZE_TIMEOUT_MS);
    job.resolve(html);
    rest(worker);
  } catch (error) {
    const isTooSlow = (error as CodedError).code === WORKER_TIMEOUT;
    if (!isTooSlow) report(error);
    if (isTooSlow || job.hasFailed) {
      job.resolve(null);
    } else {
      // Retry once: the worker may have died for an unrelated reason.
      waiting.unshift({ ...job, hasFailed: true });
    }
  }
  dispatch();
}

function dispatch(): void {
  while (waiting.length > 0) {
    const worker = takeIdle() ?? startWorker();
    const job = worker && waiting.shift();
    if (!job) break;
    void run(worker, job);
  }
  // No worker is running and none can be started, so waiting is pointless.
  if (workers.size === 0) for (const job of waiting.splice(0)) job.reject(busy());
}

async function inTurn<Result>(account: AnyId, clean: () => Promise<Result>): Promise<Result> {
  const current = settings();
  const limits = {
    atOnce: current.HTML_SANITIZE_WORKERS,
    maxWaiting: current.HTML_SANITIZE_MAX_QUEUE,
  };
  const queue = queues.get(current) ?? new AccountTaskLimit(limits);
  queues.set(current, queue);
  try {
    return await queue.run(account, clean);
  } catch (error) {
    throw codeOf(error) === "TOO_MANY_TASKS" ? busy() : error;
  }
}

function keyOf(kind: SanitizeKind, html: string, options: SanitizeOptions): string {
  return createHash("sha256")
    .update(`${kind}\n${JSON.stringify(options)}\n`)
    .update(html)
    .digest("hex");
}

/**
 * The sanitised HTML, or null when the input is too large, too deep or too slow. On null, refuse to
 * store it, or show nothing. Throws `HTML_SANITIZE_BUSY` when the queue is full. `account` is the owner whose turn
 * it takes: for a visitor, that of the company.
 */
export async function sanitizeHtml(
  kind: SanitizeKind,
  html: string | null | undefined,
  account: AnyId,
  options: SanitizeOptions = {},
): Promise<string | null> {
  if (!html) return "";
  if (tooComplex(html)) return null;
  const key = html.length < REMEMBERED_FROM ? undefined : keyOf(kind, html, options);
  const known = key && recall(key);
  if (known !== undefined) return known;
  const clean = () =>
    new Promise<string | null>((resolve, reject) => {
      waiting.push({ question: { kind, html, options }, hasFailed: false, resolve, reject });
      dispatch();
    });
  const result = await inTurn(account, clean);
  if (key && result === null) rememberRefusal(key);
  if (key && result !== null) rememberResult(key, result);
  return result;
}
