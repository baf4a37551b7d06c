/**
 * Reads hours files in threads of their own, two at a time. One that hangs or takes all memory ends its thread and
 * nothing else.
 */
import type { CodedError } from "../../../platform/codedError.ts";
import { settings } from "../../../platform/settings.ts";
import { TaskLimit } from "../../../platform/taskLimit.ts";
import { WORKER_TIMEOUT, WorkerThread } from "../../../platform/workerThread.ts";
import { TimesheetError } from "../refusals.ts";
import { readingLimits, WORKERS } from "./limits.ts";
import type { ParseAnswer, ParsedTable, ParseQuestion } from "./parseWorker.ts";
import { checkSize, type FileToRead } from "./readTable.ts";

/** For the thread to load its modules, before the time of the file begins. */
const START_MS = 15_000;
const YOUNG_HEAP_MB = 32;
/** Each holds its file in memory while it waits. */
const MAX_WAITING = 20;

const slots = new TaskLimit({ atOnce: WORKERS, maxWaiting: MAX_WAITING });

/** What ended the thread: an error of the engine, or "exit code 1". */
function endedBy({ cause }: Error): TimesheetError {
  if (!(cause instanceof Error)) {
    const exit = Number(String(cause).replace(/\D+/gu, ""));
    return new TimesheetError("TIMESHEET_PARSE", { exit });
  }
  const isOutOfMemory = (cause as CodedError).code === "ERR_WORKER_OUT_OF_MEMORY";
  const code = isOutOfMemory ? "TIMESHEET_LIMIT" : "TIMESHEET_PARSE";
  return new TimesheetError(code, { what: "memory" });
}

async function ask(question: ParseQuestion, timeoutMs: number): Promise<ParseAnswer> {
  const thread = new WorkerThread<ParseQuestion, ParseAnswer>("./parseWorker", import.meta.url, {
    heapMb: settings().TIMESHEET_WORKER_HEAP_MB,
    youngHeapMb: YOUNG_HEAP_MB,
    startMs: START_MS,
  });
  try {
    return await thread.ask(question, timeoutMs, [question.bytes.buffer as ArrayBuffer]);
  } catch (error) {
    if ((error as CodedError).code !== WORKER_TIMEOUT) throw endedBy(error as Error);
    const seconds = Math.round(timeoutMs / 1_000);
    throw new TimesheetError("TIMESHEET_PARSE_TIMEOUT", { seconds });
  } finally {
    // The next file gets its memory only when this one's is free.
    await thread.end().catch(() => {});
  }
}

/** Leaves the caller's bytes as they are. Fails with a `TimesheetError`. */
export async function parseFile(
  bytes: Uint8Array,
  { name, sheet = null }: Pick<FileToRead, "name"> & Partial<FileToRead>,
  timeoutMs: number = settings().TIMESHEET_PARSE_TIMEOUT_MS,
): Promise<ParsedTable> {
  const limits = readingLimits();
  checkSize(bytes, limits);
  const answer = await slots.run(() =>
    ask({ bytes: new Uint8Array(bytes), name, sheet, limits }, timeoutMs),
  );
  if (!answer.ok) throw new TimesheetError(answer.code, answer.params);
  return answer.table;
}
