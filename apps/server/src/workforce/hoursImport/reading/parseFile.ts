/**
 * Parses hours files in worker threads, two at a time. A file that hangs or runs out of memory kills only its
 * own thread.
 */
import type { CodedError } from "../../../platform/codedError.ts";
import { settings } from "../../../platform/settings.ts";
import { TaskLimit } from "../../../platform/taskLimit.ts";
import { WORKER_TIMEOUT, WorkerThread } from "../../../platform/workerThread.ts";
import { TimesheetError } from "../refusals.ts";
import { readingLimits, WORKERS } from "./limits.ts";
import type { ParseAnswer, ParsedTable, ParseQuestion } from "./parseWorker.ts";
import { checkSize, type FileToRead } from "./readTable.ts";

/** Time for the thread to load its modules, before the parse timeout starts. */
const START_MS = 15_000;
const YOUNG_HEAP_MB = 32;
/** Each waiting task holds its file in memory. */
const MAX_WAITING = 20;

const slots = new TaskLimit({ atOnce: WORKERS, maxWaiting: MAX_WAITING });

/** `cause` is an engine error, or text such as "exit code 1". */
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
    // Wait for the thread to exit, so that its memory is free before the next file starts.
    await thread.end().catch(() => {});
  }
}

/** Doesn't modify or detach `bytes`. Throws a `TimesheetError`. */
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
