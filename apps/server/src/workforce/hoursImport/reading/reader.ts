/**
 * Reads the texts of hours files in child processes, two at a time, in which accounts take turns. A text that takes minutes to read stops
 * only its own process.
 */
import type { AnyId } from "../../../platform/database/recordId.ts";
import { AccountTaskLimit } from "../../../platform/limits/accountTaskLimit.ts";
import { ChildFailure, WorkerProcess } from "../../../platform/childProcesses/workerProcess.ts";
import { logFor } from "../../../platform/log.ts";
import { settings } from "../../../platform/settings.ts";
import { TimesheetError } from "../refusals.ts";
import { PROCESSES } from "./limits.ts";
import type { Answer, Answers } from "./readerProcess.ts";

/** Each waiting file has its rows on the disk. */
const MAX_WAITING = 20;

const log = logFor("hoursImport");
const slots = new AccountTaskLimit({ atOnce: PROCESSES, maxWaiting: MAX_WAITING });

function refusalFor({ reason, exitCode }: ChildFailure, timeoutMs: number): TimesheetError {
  if (reason === "timeout") {
    const seconds = Math.round(timeoutMs / 1_000);
    return new TimesheetError("TIMESHEET_PARSE_TIMEOUT", { seconds });
  }
  if (reason === "memory") return new TimesheetError("TIMESHEET_LIMIT", { what: "memory" });
  // Not the file's fault: what is wrong with a file comes as an answer.
  log.error(`the process that reads files ended with exit code ${exitCode}`);
  return new TimesheetError("TIMESHEET_PARSE", { exit: exitCode });
}

type Reader = WorkerProcess<object, Answer>;

/** Those that have answered, for the next file. One has only one file at a time, and an idle one ends by itself. */
const idle: Reader[] = [];

export type AskReader = <About extends keyof Answers>(
  about: About,
  sent: Parameters<Answers[About]>[0],
) => ReturnType<Answers[About]>;

/** One process for all questions about a file. Throws a `TimesheetError`, and the reason of `gone` if that was aborted before the file's turn. */
export function withReader<Result>(
  { account, gone }: { account: AnyId; gone?: AbortSignal },
  work: (ask: AskReader) => Promise<Result>,
): Promise<Result> {
  const { TIMESHEET_PARSE_TIMEOUT_MS: timeoutMs, TIMESHEET_WORKER_HEAP_MB: heapMb } = settings();
  return slots.run(account, async () => {
    gone?.throwIfAborted();
    const reader: Reader =
      idle.pop() ??
      new WorkerProcess("./readerProcess", import.meta.url, {
        heapMb,
        // Facts have maps and dates.
        serialization: "advanced",
      });
    const ask = async (about: keyof Answers, sent: object) => {
      const answer = await reader.ask({ about, sent }, timeoutMs).catch((error: unknown) => {
        throw error instanceof ChildFailure ? refusalFor(error, timeoutMs) : error;
      });
      if (answer.ok) return answer.found;
      throw answer.code === null
        ? new Error(answer.fault)
        : new TimesheetError(answer.code, answer.params);
    };
    try {
      return await work(ask as AskReader);
    } finally {
      // After a failure, it starts again.
      idle.push(reader);
    }
  });
}
