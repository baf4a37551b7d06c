/** Sanitises HTML in a small pool of worker processes, with a timeout for each input. Accounts take turns. */
import { createHash } from "node:crypto";
import { limitFromSettings } from "../limits/accountTaskLimit.ts";
import { CodedError } from "../codedError.ts";
import { logFor } from "../log.ts";
import type { AnyId } from "../database/recordId.ts";
import { settings } from "../settings.ts";
import { ChildFailure, WorkerProcess } from "../childProcesses/workerProcess.ts";
import { tooComplex } from "@quorvex/rules/html/complexity";
import type { SanitizeKind, SanitizeOptions } from "./htmlSanitize.ts";
import { recall, rememberRefusal, rememberResult } from "./resultMemory.ts";
import type { SanitizeAnswer, SanitizeQuestion } from "./sanitizeWorker.ts";

const HEAP_MB = 256;
const REMEMBERED_FROM = 2_048;

type SanitizeWorker = WorkerProcess<SanitizeQuestion, SanitizeAnswer>;

const log = logFor("htmlSanitizePool");
const inTurn = limitFromSettings((current) => ({
  atOnce: current.HTML_SANITIZE_WORKERS,
  maxWaiting: current.HTML_SANITIZE_MAX_QUEUE,
}));
const unused: SanitizeWorker[] = [];
let hasReported = false;

function busy(): CodedError {
  return new CodedError("HTML_SANITIZE_BUSY", "no worker can be started to clean HTML", 503);
}

function report(error: unknown): void {
  if (!hasReported) log.error("worker failure:", error);
  hasReported = true;
}

async function cleanWith(
  worker: SanitizeWorker,
  question: SanitizeQuestion,
): Promise<string | null> {
  // The worker may die for an unrelated reason, so it has two tries.
  for (let tries = 0; tries < 2; tries += 1) {
    try {
      return (await worker.ask(question, settings().HTML_SANITIZE_TIMEOUT_MS)).html;
    } catch (error) {
      const failure = error instanceof ChildFailure ? error.reason : "not started";
      if (failure === "timeout") return null;
      report(error);
      if (failure === "not started") throw busy();
    }
  }
  return null;
}

async function clean(question: SanitizeQuestion): Promise<string | null> {
  const worker =
    unused.pop() ?? new WorkerProcess("./sanitizeWorker", import.meta.url, { heapMb: HEAP_MB });
  try {
    return await cleanWith(worker, question);
  } finally {
    unused.push(worker);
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
  const result = await inTurn(account, () => clean({ kind, html, options }));
  if (key && result === null) rememberRefusal(key);
  if (key && result !== null) rememberResult(key, result);
  return result;
}
